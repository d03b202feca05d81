#include "core/UseEngine.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// For an object with a Text: shows `Picture` only while that text isn't empty.
class NoticePicture : public Component {
public:
    Ref<Object> Picture;

    void OnFrame() override { Picture->SetActive(!Owner().Get<Text>()->Value.empty()); }

    static void Describe(auto& type) { type.Field("Picture", &NoticePicture::Picture); }
};

static const RegisterComponent<NoticePicture> registered("NoticePicture");

}  // namespace vexa
