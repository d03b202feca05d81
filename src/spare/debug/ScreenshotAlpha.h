#pragma once

#include <memory>

#include "core/UseEngine.h"

namespace engine {
class Texture;
}

namespace vexa {

// Saves what the main camera sees, without the interface and with see-through parts, when space is pressed.
class ScreenshotAlpha : public Component {
public:
    void OnFrame() override;

private:
    Routine TakeScreenShot();
    void SaveScreenShot(Texture& picture);
};

}  // namespace vexa
