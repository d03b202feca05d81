#pragma once

#include "debug/DeveloperPage.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// Here a developer gives himself coins and cards, and moves the game's clock to another day. Everything goes through
// the managers that the game uses.
class DebugPanel : public DeveloperPage {
public:
    std::string DefaultNewPlayer;  // content/<name>.json: the record that a reset starts from
    Ref<Text> TimeOffsetDisplay;

    void OnAddSoftCurrencyClicked(int amount);
    void OnAddHardCurrencyClicked(int amount);
    void OnAddTrophiesClick(int amount);
    void OnAddMedalsClicked(int amount);
    void OnAddAllPartsClicked();
    void OnAddAllCarsClicked();
    void OnAddAllColorsClicked();
    void OnAddAllSplatMapsClicked();  // skins
    void OnTimeOffsetAdded(int minutes);
    void OnTimeOffsetReset();
    void OnCurrenciesReset();
    void OnCareerPathReset();
    void OnLoginTrackReset();
    // Takes back today's medals in the league where the player first won medals. Those in other leagues stay.
    void OnDailyTrackReset();
    void OnResetAll();
    void OnResetVip();
    void OnToggleLines();     // lines in the world, which show what the game's drivers plan
    void OnToggleMessages();  // lines of text over the picture, in which states and tracks tell what they do
    void Toggle();            // opens or closes this panel
    // Also lets the menu behind the panel show the changed values.
    void Close() override;

    void OnEnabled() override;

    static void Describe(auto& type) {
        type.Field("DefaultNewPlayer", &DebugPanel::DefaultNewPlayer);
        type.Field("TimeOffsetDisplay", &DebugPanel::TimeOffsetDisplay);
    }

private:
    void UpdateTimeOffsetDisplay();
};

}  // namespace vexa
