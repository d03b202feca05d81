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

// The tank beside the race button: the points that the next races can bring for crates, when more come, and how to fill
// it now.
class CupPanel : public Component {
public:
    Ref<Object> chestTokenIcon;
    Ref<Image> TankFill;
    Ref<Text> unclaimedChestTokensText;
    Ref<Text> unclaimedChestTokensTimerText;
    Ref<Object> NextRefill;  // the words above the time to the next points
    Ref<LocalizedButton> inspChestPointsWithAdsButton;
    Ref<LocalizedButton> inspChestPointsWithDiamondsButton;
    Ref<Rect> Bar;
    // The bar's width beside the time to the next points, and while the tank is full.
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
    void ShowTank();
    void ShowLevel(std::int64_t points);
    void ShowRefuelButtons();
    void CelebrateRefuel(int pointsBefore);

    ChestPointTank _tank;
    double _buttonsComeBack = 0;  // game time at which the refuel buttons are back: a refuel hides them for a moment
};

}  // namespace vexa
