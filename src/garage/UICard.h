#pragma once

#include "core/widgets/UICollectionItem.h"
#include "gamedata/InventoryCardData.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

class CarRank;
class CurrencyDrop;
class OrvelButton;
class ProgressBar;

// How the player stands with a card, as its view shows it.
enum class CardStatus {
    Owned,
    Unlocked,           // not owned, but can be found
    Locked,             // can't be found before its league opens
    New,                // just won, the first one of its kind
    Gained,             // just won, and the player had some before
    Preview,            // only to look at
    PreviewWithAmount,  // with the bar that counts its cards
    CurrencyGained,
    Cosmetic  // a paint or a skin
};

// Shows a card: one that the player owns, one that he doesn't own yet, or one that he has just won. Coins and gems that
// he has won are shown as a card, too. The same view is used for one card after another, so each OnCreation function
// sets everything that the view shows.
class UICard : public UICollectionItem {
public:
    Ref<Text> inspNameText;
    Ref<Text> inspCardSpecText;  // the card's power
    Ref<Text> inspLevelText;
    Ref<Text> inspAmountText;
    Ref<Text> inspUnlockReq;  // on a card that the player doesn't own: "Not Owned", or how its league opens
    Ref<Image> inspRarityFrame;
    Ref<Image> inspRarityStars;
    Ref<Image> inspItemIcon;
    Ref<Image> inspItemBackground;
    Ref<Image> inspLeagueIcon;
    Ref<Object> inspNewTag;
    Ref<Object> BetterMark;  // on a part that is better than the one in the car
    Ref<Object> inspDisabledMask;
    Ref<ProgressBar> inspProgression;
    Ref<CarRank> Rank;  // of an owned car that can be driven
    // The height of the picture on a part's card, and on the card of a paint or a skin. 0 means as high as on a car's
    // card.
    float PartHeight = 0, SwatchHeight = 0;
    bool SaysUpgrade = true;  // on the bar, instead of the number of cards, when the player can pay for the next level
    Ref<Object> inspSubMenu, inspUpgradeButton, inspEquipButton;

    // Called once, when the view is made. The other OnCreation functions fill the view, each time that it is to show
    // another card.
    void OnCreation() override;
    // A card that the player doesn't own, or that is only previewed.
    void OnCreation(const CardAssetData& asset, CardStatus status, std::function<void()> onClick = {});
    // A card that the player owns. With the status New or Gained, `data` holds only the cards that he has just won.
    virtual void OnCreation(const std::shared_ptr<InventoryCardData>& data, CardStatus status,
                            std::function<void()> onClick = {});
    // A card that can be chosen among others: its buttons appear while it is chosen.
    void OnCreation(const std::shared_ptr<InventoryCardData>& data, std::function<void()> onSelect,
                    std::function<void()> onUpgradeClick, std::function<void()> onEquipClick);
    void OnCreation(const CurrencyDrop& currency);  // coins or gems that were won
    void OnCreation(const Sprite& image);           // a picture without any text

    void SelectCard(bool selected);
    bool Selected() const { return _selected; }
    void OnUpgradeButtonClicked();
    void OnEquipButtonClicked();

    // The power that a card shows: the car's own, or what the part adds to its car. A stack that was just won holds
    // only the new cards, so the player's whole stack of that card is looked up.
    static int PowerOf(const std::shared_ptr<InventoryCardData>& stack);

    // Lets the bar of a gained card grow by the gain.
    void UpdateCardAmount();

    const std::shared_ptr<InventoryCardData>& StackData() const { return _stackData; }
    const CardAssetData* AssetData() const { return _assetData; }
    CardStatus Status() const { return _status; }

    static void Describe(auto& type) {
        type.Field("inspNameText", &UICard::inspNameText);
        type.Field("inspCardSpecText", &UICard::inspCardSpecText);
        type.Field("inspLevelText", &UICard::inspLevelText);
        type.Field("inspAmountText", &UICard::inspAmountText);
        type.Field("inspUnlockReq", &UICard::inspUnlockReq);
        type.Field("inspRarityFrame", &UICard::inspRarityFrame);
        type.Field("inspRarityStars", &UICard::inspRarityStars);
        type.Field("inspItemIcon", &UICard::inspItemIcon);
        type.Field("inspItemBackground", &UICard::inspItemBackground);
        type.Field("inspLeagueIcon", &UICard::inspLeagueIcon);
        type.Field("inspNewTag", &UICard::inspNewTag);
        type.Field("BetterMark", &UICard::BetterMark);
        type.Field("inspDisabledMask", &UICard::inspDisabledMask);
        type.Field("inspProgression", &UICard::inspProgression);
        type.Field("Rank", &UICard::Rank);
        type.Field("PartHeight", &UICard::PartHeight);
        type.Field("SwatchHeight", &UICard::SwatchHeight);
        type.Field("SaysUpgrade", &UICard::SaysUpgrade);
        type.Field("inspSubMenu", &UICard::inspSubMenu);
        type.Field("inspUpgradeButton", &UICard::inspUpgradeButton);
        type.Field("inspEquipButton", &UICard::inspEquipButton);
    }

private:
    void SetCardInformation(const CardAssetData& asset);
    void SetPictureHeight(CarPartType type);
    void SetCardStatus(CardStatus status);
    // Shows the card's level, and how many cards the player has towards the next level. On a view of cards that were
    // just won, the bar starts without these `stackAmount` cards, and UpdateCardAmount adds them.
    void SetCardExperience(const std::string& cardId, int stackAmount);
    void ShowOnlyPicture(const Sprite& picture);

    std::shared_ptr<InventoryCardData> _stackData;
    const CardAssetData* _assetData = nullptr;
    CardStatus _status = CardStatus::Preview;
    Ref<OrvelButton> _button;
    std::function<void()> _onSelect, _onUpgrade, _onEquip;
    bool _selected = false;
    float _carHeight = 0;  // of a car's picture, as the template has it
};

}  // namespace vexa
