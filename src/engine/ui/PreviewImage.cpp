#include "engine/ui/PreviewImage.h"

#include <cmath>

#include "engine/graphics/Window.h"
#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<PreviewImage> registered("PreviewImage");

void PreviewImage::OnLateFrame() {
    if (!Eye || !Window::IsOpen()) return;
    const Rectangle pixels = GetRect().ScreenRectangle();
    const int width = static_cast<int>(std::lround(pixels.Width)),
              height = static_cast<int>(std::lround(pixels.Height));
    if (width < 1 || height < 1) return;
    // While it swells or shrinks, the picture is stretched; a new one for each frame would cost more than it gives.
    const bool fits =
        Source && std::abs(Source->Width() - width) <= width / 4 && std::abs(Source->Height() - height) <= height / 4;
    if (!fits) Source = Texture::CreateTarget(width, height);
    Eye->Target = Source;
    Eye->SetEnabled(true);
}

void PreviewImage::OnDisabled() {
    // Nobody looks: the camera rests.
    if (Eye) Eye->SetEnabled(false);
}

}  // namespace engine
