#pragma once

#include "core/UseEngine.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// The developer's way to coins, cards and other days. Everything goes through the managers that the game uses.
class DebugPanel : public Component {
public:
    std::string DefaultNewPlayer;  // content/<name>: the record that a reset starts from
    Ref<Text> TimeOffsetDisplay;

    void OnAddSoftCurrencyClicked(int amount);
    void OnAddHardCurrencyClicked(int amount);
    void OnAddTrophiesClick(int amount);
    void OnAddMedalsClicked(int amount);
    void OnAddAllPartsClicked();
    void OnAddAllCarsClicked();
    void OnAddAllColorsClicked();
    void OnAddAllSplatMapsClicked();
    void OnTimeOffsetAdded(int amount);  // minutes
    void OnTimeOffsetReset();
    void OnCurrenciesReset();
    void OnCareerPathReset();
    void OnLoginTrackReset();
    void OnDailyTrackReset();
    void OnResetAll();
    void OnResetVip();
    // Of the panel itself; what the menu shows is made anew when it closes.
    void Toggle();

    void OnEnabled() override { UpdateTimeOffsetDisplay(); }

    static void Describe(auto& type) {
        type.Field("DefaultNewPlayer", &DebugPanel::DefaultNewPlayer);
        type.Field("TimeOffsetDisplay", &DebugPanel::TimeOffsetDisplay);
    }

private:
    void UpdateTimeOffsetDisplay();

    int _currentTimeOffsetMin = 0;
};

}  // namespace vexa
