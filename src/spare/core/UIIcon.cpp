#include "spare/core/UIIcon.h"

#include "engine/ui/Image.h"

namespace vexa {

static RegisterComponent<UIIcon> iconRegistered("UIIcon");
static RegisterComponent<UIIconCarPart> partRegistered("UIIconCarPart");

void UIIcon::SetIcon(std::string_view sprite) {
    if (!dynamicOn) return;  // the picture stays as it was laid out
    if (!inspIconImage) inspIconImage = Owner().Get<Image>();
    if (inspIconImage) inspIconImage->Sprite = sprite;
}

}  // namespace vexa
