/*
 * Saves a PNG of the main camera's view when space is pressed. A routine points the camera at a
 * texture, waits until the frame has been drawn, and puts the old target back. Only then does it
 * read the pixels and write the file, which is named after the local date and time.
 */
#include "spare/debug/ScreenshotAlpha.h"

#include <ctime>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Texture.h"
#include "engine/input/Input.h"

namespace vexa {

static RegisterComponent<ScreenshotAlpha> registered("ScreenshotAlpha");

void ScreenshotAlpha::OnFrame() {
    if (Input::WentDown(Key::Space)) Start(TakeScreenShot());
}

Routine ScreenshotAlpha::TakeScreenShot() {
    const Ref<Camera> camera = Camera::Main();
    if (!camera) co_return;
    const Rectangle area = camera->PixelArea();
    const auto before = camera->Target;
    const auto picture = Texture::CreateTarget(static_cast<int>(area.Width), static_cast<int>(area.Height));
    camera->Target = picture;
    co_await EndOfFrame();
    // The camera may be destroyed during the wait. The routine owns the picture itself, so it goes
    // on to save it even then.
    if (camera) camera->Target = before;
    picture->ReadBack();
    SaveScreenShot(*picture);
}

void ScreenshotAlpha::SaveScreenShot(Texture& picture) {
    const auto now = static_cast<std::time_t>(Time::UnixNow());
    std::tm local{};
    localtime_r(&now, &local);
    char date[16], time[16];
    std::strftime(date, sizeof date, "%Y-%m-%d", &local);
    // The hours go from 1 to 12. So a photo replaces one that was taken exactly twelve hours earlier on the same day.
    std::strftime(time, sizeof time, "%I.%M.%S", &local);
    picture.SavePng("Photo " + std::string(date) + " at " + time + ".png");
    Log("Photo taken " + std::string(date) + " at " + time + ", Size: " + std::to_string(picture.Width()) + "x" +
        std::to_string(picture.Height()));
}

}  // namespace vexa
