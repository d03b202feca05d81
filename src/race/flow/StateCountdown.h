#pragma once

#include "core/flow/StateBase.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"

namespace vexa {

enum class CountdownProgress { Start, Ready, GetSet, Go };

// Three lights turn red one after the other, then all green: at that moment the countdown is finished.
class StateCountdown : public StateBase {
public:
    Ref<Text> CountDownText;  // the word that appears at the green lights
    float TimeBetweenTicksInSeconds = 1;
    Ref<Object> inspStartingLight;
    Ref<Image> inspLightFirst, inspLightSecond, inspLightThird;
    std::string spriteStartingLightGreen, spriteStartingLightRed;

    // Only an online race sets this. There the lights stay red until it returns true, so that all players start at the
    // same moment.
    std::function<bool()> MayGo;

    void InitializeState(std::function<void()> onCountdownFinished);
    void StartCountdown() { Start(Run()); }
    void SetProgress(CountdownProgress step);

    void OnCreated() override;
    void OnStateActivated() override;
    void OnBackPressed() override {}

    static void Describe(auto& type) {
        using S = StateCountdown;
        StateBase::Describe(type);
        type.Field("CountDownText", &S::CountDownText);
        type.Field("TimeBetweenTicksInSeconds", &S::TimeBetweenTicksInSeconds);
        type.Field("inspStartingLight", &S::inspStartingLight);
        type.Field("inspLightFirst", &S::inspLightFirst);
        type.Field("inspLightSecond", &S::inspLightSecond);
        type.Field("inspLightThird", &S::inspLightThird);
        type.Field("spriteStartingLightGreen", &S::spriteStartingLightGreen);
        type.Field("spriteStartingLightRed", &S::spriteStartingLightRed);
    }

private:
    Routine Run();
    void HideLights();
    void ShowGo();

    std::function<void()> _onCountdownFinished;
    Vector2 _lightsPlace;  // where the lights hang during the countdown; they come down to it from above the screen
};

}  // namespace vexa
