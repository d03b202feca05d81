#pragma once

#include "core/UseEngine.h"
#include "player/record/PlayerWalletManager.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

class NotificationIndicator;

// A place for crates on the race page: how many can be opened, and how many points or how much time the next one needs.
class UILootBoxItem : public Component {
public:
    LootBoxType lootBoxType = LootBoxType::Silver;
    Ref<Image> inspBox;
    Ref<Object> inspSpriteHalo;
    Ref<Image> unlockFillImage;
    Ref<Text> unlockText;
    Ref<NotificationIndicator> notificationIndicator;
    // Opens the crate on the loot screen; set by the race page.
    std::function<void(LootBoxType)> OnOpen;

    void OnCreated() override;
    void OnEnabled() override;
    static constexpr int NothingArrives = -1;
    // Shows this amount of points while new ones arrive. When all have come, NothingArrives brings the usual counters
    // back.
    void UpdateUI(int overridePointsAmount);
    void UpdateUI();
    void OnLootBoxItemClicked();
    // The tutorial gives a first crate, and opens it. While that crate lies here, it is shown as ready, whatever the
    // points say.
    void SetGift(bool holdsGift);

    static void Describe(auto& type) {
        type.Field("lootBoxType", &UILootBoxItem::lootBoxType);
        type.Field("inspBox", &UILootBoxItem::inspBox);
        type.Field("inspSpriteHalo", &UILootBoxItem::inspSpriteHalo);
        type.Field("unlockFillImage", &UILootBoxItem::unlockFillImage);
        type.Field("unlockText", &UILootBoxItem::unlockText);
        type.Field("notificationIndicator", &UILootBoxItem::notificationIndicator);
    }

private:
    Routine Refresh();  // each second
    // Crates that can be opened now.
    int Waiting() const;
    void OpenFreeChest();
    void OfferFreeChestForGems();
    void ShowGift();
    void ShowFreeChest();
    void ShowPoints();
    // Shows how many crates can be opened.
    void ShowWaiting(int crates);

    // How many points to show while new ones arrive. This also counts the points that have already filled a crate, if
    // that crate isn't opened yet.
    int _arrivingPoints = NothingArrives;
    bool _holdsGift = false;  // the first crate, which the tutorial gives, lies here
    bool _wasReady = false;   // ShowWaiting has shown a crate last time
};

}  // namespace vexa
