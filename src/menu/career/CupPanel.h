#pragma once

#include "core/UseEngine.h"
#include "store/crates/ChestPointTank.h"

namespace engine {
class Image;
class Rect;
class Text;
}  // namespace engine

namespace vexa {

class LocalizedButton;

// Shows the tank beside the race button. The tank holds the crate points that the next races can still bring. The panel
// also shows when more points will flow into the tank, and it has refuel buttons, which add points at once.
class CupPanel : public Component {
public:
    Ref<Object> chestTokenIcon;
    Ref<Image> TankFill;
    Ref<Text> unclaimedChestTokensText;       // the points in the tank
    Ref<Text> unclaimedChestTokensTimerText;  // the time to the next points
    Ref<Object> NextRefill;                   // the words above the time to the next points
    Ref<LocalizedButton> inspChestPointsWithAdsButton;
    Ref<LocalizedButton> inspChestPointsWithDiamondsButton;
    Ref<Rect> Bar;
    // The width of the bar. BarBesideTime leaves room for the time to the next points. A full tank shows no time, and
    // its bar has the width BarWhenFull.
    float BarBesideTime = 0, BarWhenFull = 0;

    void OnEnabled() override;
    void AddChestPointsWithAd();
    void RefuelWithDiamondsClicked();

    static void Describe(auto& type) {
        type.Field("chestTokenIcon", &CupPanel::chestTokenIcon);
        type.Field("TankFill", &CupPanel::TankFill);
        type.Field("unclaimedChestTokensText", &CupPanel::unclaimedChestTokensText);
        type.Field("unclaimedChestTokensTimerText", &CupPanel::unclaimedChestTokensTimerText);
        type.Field("NextRefill", &CupPanel::NextRefill);
        type.Field("inspChestPointsWithAdsButton", &CupPanel::inspChestPointsWithAdsButton);
        type.Field("inspChestPointsWithDiamondsButton", &CupPanel::inspChestPointsWithDiamondsButton);
        type.Field("Bar", &CupPanel::Bar);
        type.Field("BarBesideTime", &CupPanel::BarBesideTime);
        type.Field("BarWhenFull", &CupPanel::BarWhenFull);
    }

private:
    Routine UpdateEachSecond();
    void Refresh();
    void ShowTank();                      // the points in the tank, and the time until more come
    void ShowLevel(std::int64_t points);  // only the points
    void ShowRefuelButtons();
    void CelebrateRefuel(int pointsBefore);

    ChestPointTank _tank;
    double _buttonsHiddenUntil = 0;  // in game time: after a refuel, the refuel buttons are hidden for a moment
};

}  // namespace vexa
