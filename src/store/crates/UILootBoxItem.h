#pragma once

#include "core/UseEngine.h"
#include "player/record/PlayerWalletManager.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

class NotificationIndicator;

// A place for crates of one kind on the race page. It shows how many crates can be opened, and what the next one needs:
// time for the free crate, points for the others.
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
    // Shows what the player has now.
    void UpdateUI();
    // Shows a number of points that the caller chooses, so that the counter can climb while new points arrive. The
    // last call passes NothingArrives: from then on, the place shows again what the player has.
    void UpdateUI(int climbingTotal);
    static constexpr int NothingArrives = -1;
    void OnLootBoxItemClicked();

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
    void OpenFreeCrate();
    void ShowFreeCrate();
    void ShowPoints();  // for silver and gold crates
    // Shows how many crates can be opened.
    void ShowWaiting(int crates);

    // The number of points that the climbing counter has reached, including the points of full crates that wait to be
    // opened. NothingArrives while the counter is at rest.
    int _climbingTotal = NothingArrives;
    bool _wasReady = false;  // the last call of ShowWaiting has shown that a crate can be opened
};

}  // namespace vexa
