#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Shows the splash picture, then loads the main scene.
class SplashController : public Component {
public:
    Ref<Object> inspSplashImage;

    void OnStart() override;

    static void Describe(auto& type) { type.Field("inspSplashImage", &SplashController::inspSplashImage); }

private:
    void StartGame();
};

}  // namespace vexa
