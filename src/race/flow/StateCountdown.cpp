/*
 * Runs the start of a race as one routine: three red lights at equal intervals, an optional wait,
 * then green. Activation drops the lights into view and starts Run, which changes the lights step
 * by step through SetProgress. At green the state ends and the callback fires, but the routine
 * goes on for one more interval, until the animations are over. InitializeState must come first,
 * since it supplies that callback.
 */
#include "race/flow/StateCountdown.h"

#include "core/sound/SoundManager.h"
#include "engine/ui/motion/Tween.h"
#include "race/display/StartLamps.h"

namespace vexa {

static RegisterComponent<StateCountdown> registered("StateCountdown");

static constexpr float HiddenHeight = 700;  // canvas units; at this height the lights are out of sight above the screen

void StateCountdown::OnCreated() {
    SetViewRootVisible(false);
    // Read before anything moves the lights, because each activation starts them elsewhere and
    // lets them come back to this place.
    _lightsPlace = inspStartingLight->Get<Rect>()->Position;
}

void StateCountdown::InitializeState(std::function<void()> onCountdownFinished) {
    _onCountdownFinished = std::move(onCountdownFinished);
    SetViewRootVisible(false);
    inspStartingLight->SetActive(false);
}

void StateCountdown::OnStateActivated() {
    SetViewRootVisible(true);
    inspStartingLight->SetActive(true);
    auto& lights = *inspStartingLight->Get<Rect>();
    lights.Position = {_lightsPlace.X, HiddenHeight};
    Move(lights, _lightsPlace, 0.35f).SetEase(Ease::OutBack);
    // Transparent, but still active: ShowGo fades it in at the green lights.
    if (CountDownText) CountDownText->Tint.A = 0;
    StartCountdown();
}

// The lights on the screen and the lamps above the starting line (StartLamps) change together.
void StateCountdown::SetProgress(CountdownProgress step) {
    const auto switchOn = [](Image& image, const std::string& sprite) {
        constexpr int Swings = 2;
        constexpr float Elasticity = 0.3f;
        image.Sprite = sprite;
        PunchScale(image.Owner(), {0.25f, 0.25f, 0}, 0.3f, Swings, Elasticity);
    };
    const Ref<Image> lights[] = {inspLightFirst, inspLightSecond, inspLightThird};
    if (step == CountdownProgress::Go) {
        StartLamps::ShowGreen();
        for (const Ref<Image>& image : lights) switchOn(*image, spriteStartingLightGreen);
    } else {
        // Steps count from 0, but ShowRed takes a number of lamps. Start is 0, so it asks for 1
        // lamp and lights the first image; GetSet is 2, so it asks for 3 and lights the third. Go
        // would be 3, past the end of the array, and has its own branch.
        StartLamps::ShowRed(static_cast<std::size_t>(step) + 1);
        switchOn(*lights[static_cast<int>(step)], spriteStartingLightRed);
    }
}

Routine StateCountdown::Run() {
    SoundManager::PlayUISound("GAME_RaceStart");
    for (const auto step : {CountdownProgress::Start, CountdownProgress::Ready, CountdownProgress::GetSet}) {
        SetProgress(step);
        co_await Seconds(TimeBetweenTicksInSeconds);
    }
    if (MayGo) co_await Until(MayGo);  // online, where all start at once
    SetProgress(CountdownProgress::Go);
    // The race is on, while the lights and "Go" are still seen for a moment.
    EndState();
    HideLights();
    ShowGo();
    _onCountdownFinished();
    co_await Seconds(TimeBetweenTicksInSeconds);
    SetViewRootVisible(false);
    inspStartingLight->SetActive(false);
    constexpr std::size_t None = 0;
    StartLamps::ShowRed(None);
}

void StateCountdown::HideLights() {
    // Begins after 0.5 seconds and takes 0.3, so the lights are gone at 0.8, before Run hides the
    // view after the default interval of 1 second.
    MoveY(*inspStartingLight->Get<Rect>(), HiddenHeight, 0.3f).SetDelay(0.5f).SetEase(Ease::InQuad);
}

void StateCountdown::ShowGo() {
    if (!CountDownText) return;
    Object& text = CountDownText->Owner();
    text.SetLocalScale(Vector3::One * 0.4f);
    Scale(text, 1, 0.25f).SetEase(Ease::OutBack);
    Fade(*CountDownText, 1, 0.1f);
    // Gone at 0.9 seconds, while the last growth ends at 0.95. Both fit into the default interval
    // of 1 second; a shorter one would cut them off.
    Fade(*CountDownText, 0, 0.2f).SetDelay(0.7f);
    Scale(text, 1.25f, 0.3f).SetDelay(0.65f).SetEase(Ease::InQuad);
}

}  // namespace vexa
