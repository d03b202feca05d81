#include "core/UseEngine.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// A picture beside a text that only sometimes says something: it comes and goes with the text.
class NoticePicture : public Component {
public:
    Ref<Object> Picture;

    void OnFrame() override { Picture->SetActive(!Owner().Get<Text>()->Value.empty()); }

    static void Describe(auto& type) { type.Field("Picture", &NoticePicture::Picture); }
};

static const RegisterComponent<NoticePicture> registered("NoticePicture");

}  // namespace vexa
