/*
 * Makes a button for each league in the catalog and animates the choice between them. A press
 * reports the league's index to the owner's callback and then starts a routine that resizes all
 * buttons over about a second and finally shows the chosen name.
 */
#include "spare/menu/ChangeLeaguePanel.h"

#include "engine/scene/Make.h"
#include "engine/ui/Rect.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "spare/menu/LeagueChangeButton.h"

namespace vexa {

static const RegisterComponent<ChangeLeaguePanel> registered("ChangeLeaguePanel");

static constexpr float Width = 160, Height = 100, ChosenHeight = 200;

void ChangeLeaguePanel::Initialize() {
    // Removes the buttons of an earlier call, so that Initialize can be repeated.
    for (const auto& button : Buttons)
        if (button) button->Owner().DestroyNow();
    Buttons.clear();
    for (const RacingLeague& league : MasterCatalog::AllLeagues()) {
        auto& button = Make<LeagueChangeButton>(LeagueButton, inspLeagueButtonsParent);
        const auto index = static_cast<int>(Buttons.size());
        button.Initialize(league, [this, index] { OnChangeLeaguePressed(index); });
        Buttons.push_back(button.Owner().Get<Rect>());
    }
    // Chooses the first league without calling OnSetLeaguePressed.
    Choose(0);
}

void ChangeLeaguePanel::OnChangeLeaguePressed(int league) {
    if (OnSetLeaguePressed) OnSetLeaguePressed(league);
    Choose(league);
}

void ChangeLeaguePanel::Choose(int league) {
    // Two running animations would pull the same buttons towards different heights.
    Stop(_growth);
    _growth = Start(SizeAnimation(league));
}

Routine ChangeLeaguePanel::SizeAnimation(int league) {
    const auto nameOf = [this](std::size_t button) -> Object& {
        return Buttons[button]->Owner().Get<LeagueChangeButton>()->LeagueNameText->Owner();
    };
    const auto chosen = static_cast<std::size_t>(league);
    for (std::size_t i = 0; i < Buttons.size(); ++i) nameOf(i).SetActive(false);
    // In the last round passed is at least 1, so Clamp01 gives 1 and the heights end exactly at
    // 200 and 100.
    for (float passed = 0; passed < 1;) {
        passed += Time::Delta();
        // Each frame goes on from the heights of the last frame, so the buttons slow down towards the end.
        for (std::size_t i = 0; i < Buttons.size(); ++i)
            Buttons[i]->Size = {Width, Lerp(Buttons[i]->Size.Y, i == chosen ? ChosenHeight : Height, Clamp01(passed))};
        co_await NextFrame();
    }
    // The check covers an empty catalog, where even index 0 has no button.
    if (chosen < Buttons.size()) nameOf(chosen).SetActive(true);
}

}  // namespace vexa
