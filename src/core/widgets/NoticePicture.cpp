#include "core/UseEngine.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// Beside a text that only sometimes says something: its picture comes and goes with it.
class NoticePicture : public Component {
public:
    Ref<Object> Picture;

    void OnFrame() override { Picture->SetActive(!Owner().Get<Text>()->Value.empty()); }

    static void Describe(auto& type) { type.Field("Picture", &NoticePicture::Picture); }
};

static const RegisterComponent<NoticePicture> registered("NoticePicture");

}  // namespace vexa
