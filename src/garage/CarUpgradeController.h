/*
 * Declares the screen for one owned car and the stat bar that it holds four of. A caller hands
 * over a car with SelectCar, then the state is activated, and the screen's methods share that car
 * through one pointer. Both classes list their widgets in Describe, which ties a name to each
 * member.
 */
#pragma once

#include <array>
#include <memory>

#include "core/flow/StateWithView.h"
#include "gamedata/InventoryCardData.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

class LocalizedButton;
class ProgressBar;

// One of a car's values as a bar, with what the next level adds.
class StatItem : public Component {
public:
    Ref<Text> Value;
    Ref<Text> Gain;
    Ref<Image> Fill;
    Ref<Image> GainFill;

    void Show(int value, int next);

    static void Describe(auto& type) {
        type.Field("Value", &StatItem::Value);
        type.Field("Gain", &StatItem::Gain);
        type.Field("Fill", &StatItem::Fill);
        type.Field("GainFill", &StatItem::GainFill);
    }

private:
    // Starts below zero, so a bar that has shown nothing yet differs from one that shows 0.
    int _shown = -1;
};

// The screen of one owned car: what it can do, the next level for cards and coins, and the choice to drive it.
class CarUpgradeController : public StateWithView {
public:
    Ref<Text> carNameText;
    Ref<Text> carDescriptionText;
    Ref<Text> levelText;
    Ref<Text> powerLevelText;
    Ref<Image> RarityImage;
    Ref<ProgressBar> cardAmountBar;
    Ref<LocalizedButton> upgradeButton;
    Ref<LocalizedButton> selectButton;
    Ref<StatItem> inspBuildSpeed, inspBuildAcceleration, inspBuildHandling, inspBuildBoost;

    // Before it becomes active.
    void SelectCar(std::shared_ptr<InventoryCarData> car) { selectedCar = std::move(car); }
    void OnStateActivated() override;
    void EndState() override;
    void UpdateUI();
    void OnCarUpgrade();
    void OnCarSelect();
    // Calls the virtual EndState, so closing takes the same path as any other end of the state.
    void Close() { EndState(); }

    static void Describe(auto& type) {
        using T = CarUpgradeController;
        // Adds the fields of the base class, which would otherwise be missing from this screen's
        // description.
        StateWithView::Describe(type);
        type.Field("carNameText", &T::carNameText);
        type.Field("carDescriptionText", &T::carDescriptionText);
        type.Field("levelText", &T::levelText);
        type.Field("powerLevelText", &T::powerLevelText);
        type.Field("RarityImage", &T::RarityImage);
        type.Field("cardAmountBar", &T::cardAmountBar);
        type.Field("upgradeButton", &T::upgradeButton);
        type.Field("selectButton", &T::selectButton);
        type.Field("inspBuildSpeed", &T::inspBuildSpeed);
        type.Field("inspBuildAcceleration", &T::inspBuildAcceleration);
        type.Field("inspBuildHandling", &T::inspBuildHandling);
        type.Field("inspBuildBoost", &T::inspBuildBoost);
    }

private:
    bool IsSelected() const;
    void Deny(Component& button, const std::string& reason);

    // Null until SelectCar is called. It is a shared pointer, not a copy, so a level gained here
    // shows wherever else the same car is held.
    std::shared_ptr<InventoryCarData> selectedCar;
};

}  // namespace vexa
