#pragma once

#include <memory>

#include "core/flow/StateWithView.h"
#include "gamedata/InventoryCardData.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

class BuildManager;
class CarRank;
class CardInfoPanelBodySkin;
class LocalizedButton;
class MakerEmblem;
class ProgressBar;
class StatItem;
struct CardUpgrade;

enum class CardInfoTab { Upgrade, Customization, Build };
inline constexpr std::string_view CardInfoTabNames[] = {"Upgrade", "Customization", "Build"};
constexpr std::span<const std::string_view> NamesOf(CardInfoTab) { return CardInfoTabNames; }

// Opens one of the page's tabs.
class CardInfoTabButton : public Component {
public:
    CardInfoTab Tab = CardInfoTab::Upgrade;
    Ref<Object> Panel;  // what the tab holds; shown only while the tab is open
    Ref<Image> Mark;    // lies on the button while the tab is open

    static void Describe(auto& type) {
        type.Field("Tab", &CardInfoTabButton::Tab);
        type.Field("Panel", &CardInfoTabButton::Panel);
        type.Field("Mark", &CardInfoTabButton::Mark);
    }
};

// The page of one car or part, shown in 3D. Cards and coins raise its level. A car can also be painted and chosen to
// race. A part can be fitted into the car with which the player races in the part's league.
class StateCardInfo : public StateFullView {
public:
    Ref<Text> inspItemNameLabel, inspItemDescLabel;
    Ref<Text> inspLevelLabel;
    Ref<Text> inspSpecLabel;  // the power
    Ref<Text> Challenge;      // how much stronger a running challenge makes the car, and for how long
    Ref<Image> inspRarityIcon, inspLeagueIcon;
    Ref<MakerEmblem> inspManufacturerIcon;
    Ref<Text> inspRarityLabel, LeagueName;
    Ref<Text> CardsLabel;                    // the title of inspCardAmountProgress
    Ref<Text> Gain;                          // the power that a new level has brought; shown for a moment
    Ref<Text> inspPlayerExpGainAmountLabel;  // the experience that the player gets for the next level
    Ref<CarRank> Rank;
    Ref<ProgressBar> inspCardAmountProgress;
    Ref<LocalizedButton> inspStatUpgradeButton;
    Ref<LocalizedButton> FindButton;  // shown while the card can't be used yet; see OnFind
    Ref<LocalizedButton> selectButton;
    Ref<Text> Chosen;  // in place of selectButton on a card that is chosen already
    Ref<StatItem> inspSpeedStatItem, inspAccelerationStatItem, inspHandlingStatItem, inspBoostStatItem;
    Ref<CardInfoPanelBodySkin> inspCustomizationPanel;
    Ref<BuildManager> BuildPanel;
    // True when the player goes on to the races from here: then the page that opened this one closes, too.
    bool returnStraightToHomeScreen = false;

    // Called before the page becomes active.
    void Initialize(std::shared_ptr<InventoryCardData> cardItem, CardInfoTab paramTab = CardInfoTab::Upgrade);
    void OnCreated() override;
    void OnStateActivated() override;
    // Shows the card anew: a crate that was bought here may have brought the cards that were missing.
    void OnChildStateEnded(StateBase& childState) override;
    // Closes what lies open on the page, or the page when nothing does.
    void OnBackPressed() override;
    void EndState() override;
    // Shows the level, and what it takes to raise it.
    void UpdateCardInformation();
    void SetTab(CardInfoTab paramTab);
    // Buys the card's next level. When cards or coins are missing, the shop offers them.
    void OnBuyButtonPressed();
    // For a card that can't be used yet: leads to the races if the card WaitsForLeague, else to the shop.
    void OnFind();
    // Chooses the car to race, and closes the page. A part is fitted into its car, and the page stays open.
    void OnSelect();

    static void Describe(auto& type) {
        using T = StateCardInfo;
        StateFullView::Describe(type);
        type.Field("inspItemNameLabel", &T::inspItemNameLabel);
        type.Field("inspItemDescLabel", &T::inspItemDescLabel);
        type.Field("inspLevelLabel", &T::inspLevelLabel);
        type.Field("inspSpecLabel", &T::inspSpecLabel);
        type.Field("Challenge", &T::Challenge);
        type.Field("inspRarityIcon", &T::inspRarityIcon);
        type.Field("inspManufacturerIcon", &T::inspManufacturerIcon);
        type.Field("inspRarityLabel", &T::inspRarityLabel);
        type.Field("inspLeagueIcon", &T::inspLeagueIcon);
        type.Field("LeagueName", &T::LeagueName);
        type.Field("CardsLabel", &T::CardsLabel);
        type.Field("Gain", &T::Gain);
        type.Field("inspPlayerExpGainAmountLabel", &T::inspPlayerExpGainAmountLabel);
        type.Field("Rank", &T::Rank);
        type.Field("inspCardAmountProgress", &T::inspCardAmountProgress);
        type.Field("inspStatUpgradeButton", &T::inspStatUpgradeButton);
        type.Field("FindButton", &T::FindButton);
        type.Field("selectButton", &T::selectButton);
        type.Field("Chosen", &T::Chosen);
        type.Field("inspSpeedStatItem", &T::inspSpeedStatItem);
        type.Field("inspAccelerationStatItem", &T::inspAccelerationStatItem);
        type.Field("inspHandlingStatItem", &T::inspHandlingStatItem);
        type.Field("inspBoostStatItem", &T::inspBoostStatItem);
        type.Field("inspCustomizationPanel", &T::inspCustomizationPanel);
        type.Field("BuildPanel", &T::BuildPanel);
    }

private:
    // Null for a part.
    std::shared_ptr<InventoryCarData> Car() const { return std::dynamic_pointer_cast<InventoryCarData>(_card); }
    bool IsSelected() const;  // the car races, or the part is fitted
    // False for a card that the player doesn't have. He can look at it here all the same.
    bool IsFound() const;
    bool IsLocked() const { return Car() && !Car()->IsUnlocked(); }  // a car with too few cards to be driven
    bool IsUsable() const { return IsFound() && !IsLocked(); }
    bool WaitsForLeague() const;  // locked, and its league opens only with more trophies

    void ShowCard();
    void ShowDescription();
    void ShowChallenge();
    void ShowRarityAndRank();

    // The power of a car, or the power that a part adds to its car.
    int PowerAt(int level) const;
    // The card's attributes at that level. For a car, its fitted parts are counted in.
    AttributeData AttributesAt(int level) const;
    int LevelInReach() const;  // the next level when the player can pay for it, else the present one
    // Writes `power`, and beside it what the LevelInReach would add.
    void ShowPower(std::int64_t power);
    void ShowAttributes();
    void ShowProgress(const CardUpgrade& step);
    std::string TitleOfProgress() const;  // says what the bar counts, and in which crates missing cards are found
    void ShowButtons(const CardUpgrade& step);

    void OfferMissing();  // lets the shop offer the coins or cards that the next level still needs
    void CelebrateLevel(int powerBefore);
    void SelectCar(const std::shared_ptr<InventoryCarData>& car);
    void SelectPart(const std::shared_ptr<InventoryPartData>& part);

    std::shared_ptr<InventoryCardData> _card;
    std::shared_ptr<InventoryCardData> _openedFrom;  // the car from whose page this part was opened, if any
    double _shownSince = 0;  // when the present level appeared; a tap right after that buys nothing
    CardInfoTab _tab = CardInfoTab::Upgrade;
};

}  // namespace vexa
