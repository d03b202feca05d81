#pragma once

#include "core/UseEngine.h"

namespace engine {
class Rect;
}

namespace vexa {

// A strip of leagues in which the chosen one grows and shows its name.
class ChangeLeaguePanel : public Component {
public:
    std::string LeagueButton;  // a template
    Ref<Object> inspLeagueButtonsParent;
    std::function<void(int league)> OnSetLeaguePressed;  // from 0, as the catalog lists them
    std::vector<Ref<Rect>> Buttons;

    void Initialize();
    void OnChangeLeaguePressed(int league);  // calls OnSetLeaguePressed and chooses this league

    static void Describe(auto& type) {
        type.Field("LeagueButton", &ChangeLeaguePanel::LeagueButton);
        type.Field("inspLeagueButtonsParent", &ChangeLeaguePanel::inspLeagueButtonsParent);
    }

private:
    void Choose(int league);
    Routine SizeAnimation(int league);

    RoutineHandle _growth;
};

}  // namespace vexa
