#pragma once

#include <functional>
#include <optional>

#include "core/UseEngine.h"
#include "gamedata/CarPartBuild.h"

namespace engine {
class RecyclingList;
class Rect;
class Text;
}  // namespace engine

namespace vexa {

class NotificationIndicator;
class StatItem;
class UICard;

// A slot of the build panel. It shows the fitted part of one kind. The slot with the Type CarPartType::Car only counts
// the car's cards and leads to its next level.
class BuildSlot : public Component {
public:
    CarPartType Type = CarPartType::Engine;
    Ref<UICard> Card;    // of the fitted part, or of the car
    Ref<Object> Empty;   // shown while no part is fitted
    Ref<Object> Chosen;  // marks the selected slot
    Ref<Object> Better;  // shown while the player has a better part

    static void Describe(auto& type) {
        type.Field("Type", &BuildSlot::Type);
        type.Field("Card", &BuildSlot::Card);
        type.Field("Empty", &BuildSlot::Empty);
        type.Field("Chosen", &BuildSlot::Chosen);
        type.Field("Better", &BuildSlot::Better);
    }
};

// The build panel: the slots of the car with which the player races, and the parts that fit into each slot. When the
// player chooses one of these parts, the panel shows at once what the part would change.
class BuildManager : public Component {
public:
    Ref<Text> inspBuildSpec;  // the build's power
    Ref<StatItem> inspBuildSpeed, inspBuildAcceleration, inspBuildHandling, inspBuildBoost;
    Ref<Rect> PartsCollection;  // slides in from below
    Ref<RecyclingList> PartScroller;
    Ref<Text> inspRPTipText;                      // what the offered kind of part does for a car
    Ref<NotificationIndicator> BetterPartsBadge;  // on the tab that opens this panel

    // Opens a card's own page. Set by StateCardInfo.
    std::function<void(const std::shared_ptr<InventoryCardData>&)> OnCardUpgradeClicked;

    // Marks the slots for which a better part lies ready, and counts these parts on the tab.
    void ShowBetterParts();
    // Called when the panel opens.
    void InitializeBuild();
    // False when the collection was hidden already.
    bool HidePartsCollection();
    void CloseCollection() { HidePartsCollection(); }  // for a button

    static void Describe(auto& type) {
        using T = BuildManager;
        type.Field("inspBuildSpec", &T::inspBuildSpec);
        type.Field("inspBuildSpeed", &T::inspBuildSpeed);
        type.Field("inspBuildAcceleration", &T::inspBuildAcceleration);
        type.Field("inspBuildHandling", &T::inspBuildHandling);
        type.Field("inspBuildBoost", &T::inspBuildBoost);
        type.Field("PartsCollection", &T::PartsCollection);
        type.Field("PartScroller", &T::PartScroller);
        type.Field("inspRPTipText", &T::inspRPTipText);
        type.Field("BetterPartsBadge", &T::BetterPartsBadge);
    }

private:
    // A card of the collection: owned, or still to be found.
    struct Item {
        const CardAssetData* Card;
        std::shared_ptr<InventoryPartData> Owned;
    };

    // The cards of this kind for the league of the player's car: those that he owns, and those that he has still to
    // find.
    std::vector<Item> OwnedItems(CarPartType type) const;
    std::vector<Item> MissingItems(CarPartType type) const;

    void OnSlotCardClicked(CarPartType type);
    void OfferParts(CarPartType type);
    void ShowPartsCollection();
    void ShowItem(Object& row, int index);
    void Choose(int index);
    void AddPartToBuild(const std::shared_ptr<InventoryPartData>& part);
    void ShowSlots();
    // Shows the build, and what `candidate` would change in it.
    void UpdateBuildInformation(const std::shared_ptr<InventoryPartData>& candidate = nullptr);

    std::shared_ptr<CarPartBuild> _currentBuild;
    std::vector<Item> _items;
    std::optional<CarPartType> _selectedSlot;
    int _chosen = -1;  // index in _items; -1 for none
    bool _partCollectionVisible = false;
    std::optional<float> _collectionBottom;  // the height at which the template puts PartsCollection
};

}  // namespace vexa
