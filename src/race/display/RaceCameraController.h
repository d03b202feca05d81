#pragma once

#include <functional>

#include "engine/graphics/Camera.h"
#include "engine/ui/RawImage.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

// Switches between the camera that follows the player's car and the cinematic camera, which shows the grid. With a
// fade, a picture that is out of focus hides the change. Also widens the race camera's view with the speed.
class RaceCameraController : public Component {
public:
    using Action = std::function<void()>;

    Ref<Camera> RaceCamera;
    Ref<Camera> CinematicCamera;
    Ref<Drv_CarControllerV3> RaceCameraTarget;
    Ref<RawImage> FadeImage;  // in a fade it shows what the camera sees, out of focus
    float FadeSpeed = 6;      // fading in takes 1 / FadeSpeed seconds, and so does fading out
    bool Initialized = false;

    void Initialize(Drv_CarControllerV3& car, Vector3 cinematicPosition);
    // Moves the object on which the cinematic camera stands.
    void SetCinematicContainerPosition(Vector3 position);
    // `whileFaded` runs while everything is out of focus, `whenClear` when the picture is clear again. Without a fade,
    // both run at once.
    void ShowRaceCamera(Action whenClear, Action whileFaded, bool isFade = true);
    void ShowCinematicCamera(Action whenClear = {}, bool isFade = true);
    void ChangeCamera(Camera& camera);

    void OnFrame() override;

    static void Describe(auto& type) {
        using R = RaceCameraController;
        type.Field("RaceCamera", &R::RaceCamera);
        type.Field("CinematicCamera", &R::CinematicCamera);
        type.Field("FadeImage", &R::FadeImage);
        type.Field("FadeSpeed", &R::FadeSpeed);
    }

private:
    Routine FadeIn(Action whileFaded, Action whenClear);
    Routine FadeOut(Action whenClear);
    void SetFade(float alpha);
};

}  // namespace vexa
