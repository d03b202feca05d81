#pragma once

#include <memory>

#include "core/UseEngine.h"

namespace engine {
class Texture;
}

namespace vexa {

// The space key saves what the main camera sees as a picture with transparency, without the interface.
class ScreenshotAlpha : public Component {
public:
    void OnFrame() override;

private:
    Routine TakeScreenShot();
    void SaveScreenShot(Texture& picture);
};

}  // namespace vexa
