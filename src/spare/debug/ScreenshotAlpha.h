#pragma once

#include <memory>

#include "core/UseEngine.h"

namespace engine {
class Texture;
}

namespace vexa {

// The space key saves a picture of what the main camera sees, without the interface. It keeps the transparency.
class ScreenshotAlpha : public Component {
public:
    void OnFrame() override;

private:
    Routine TakeScreenShot();
    void SaveScreenShot(Texture& picture);
};

}  // namespace vexa
