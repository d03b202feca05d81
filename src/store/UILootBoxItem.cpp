/*
 * Shows one kind of crate with its progress and the number that wait to be opened, and passes taps
 * on. Once enabled, Refresh calls UpdateUI every second, which reads the player's wallet afresh,
 * so nothing has to tell the item of a change. Waiting decides both what is shown and whether a
 * tap reaches OnOpen or is denied.
 */
#include "store/UILootBoxItem.h"

#include "core/sound/SoundManager.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "core/widgets/NotificationIndicator.h"
#include "engine/base/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "player/record/PlayerData.h"

namespace vexa {

static const RegisterComponent<UILootBoxItem> registered("UILootBoxItem");

void UILootBoxItem::OnCreated() {
    Owner().Get<Button>()->Clicked.Add(this, [this] {
        if (Waiting() > 0 && OnOpen) return OnOpen(lootBoxType);
        SoundManager::PlayUISound("UI_main_btn_denied");
        PunchRotation(inspBox->Owner(), {0, 0, 6}, 0.4f, 6, 1);
    });
}

void UILootBoxItem::OnEnabled() { Start(Refresh()); }

Routine UILootBoxItem::Refresh() {
    for (;;) {
        UpdateUI();
        co_await Seconds(1);
    }
}

// The free crate counts as 1 or 0; the other kinds return the number unlocked. Without player data
// nothing waits, so a tap is denied.
int UILootBoxItem::Waiting() const {
    if (!PlayerData::Self) return 0;
    const LootBoxData& box = PlayerData::Self->Wallet.LootBoxData;
    if (lootBoxType == LootBoxType::Silver) return box.SilverChestsUnlocked;
    if (lootBoxType == LootBoxType::Gold) return box.GoldChestsUnlocked;
    return PlayerWalletManager::Instance().FreeChestIsReady() ? 1 : 0;
}

void UILootBoxItem::UpdateUI() {
    if (!PlayerData::Self) return;
    const Wallet& wallet = PlayerData::Self->Wallet;
    const int waiting = Waiting();
    const bool isFree = lootBoxType == LootBoxType::Free;
    const bool isSilver = lootBoxType == LootBoxType::Silver;
    float fill = 1;
    std::string text;
    if (isFree) {
        const auto left = wallet.FreeLootBox.ReadyTime - TimeUtils::CurrentTime();
        // The time left shrinks, so its share is taken from 1: with 900 of 3600 left, the bar is
        // filled to 0.75.
        fill = waiting > 0 ? 1
                           : 1 - Clamp01(static_cast<float>(left) /
                                         static_cast<float>(wallet.FreeLootBox.BaseData().BoxUnlockTime));
        text = waiting > 0 ? Localization::Translate("Menu/Crates/Ready") : TimeUtils::GetTimeHHMMSS(left);
    } else {
        const int points = isSilver ? wallet.LootBoxData.SilverChestPoints : wallet.LootBoxData.GoldChestPoints;
        const int price = isSilver ? Gval::chestPointsPerSilverChest : Gval::silverChestOpensPerGoldChest;
        // The casts keep the fraction: 3 points of 10 give 0.3, where whole numbers would give 0.
        fill = static_cast<float>(points) / static_cast<float>(price);
        text = std::to_string(points) + " / " + std::to_string(price);
    }
    unlockFillImage->FillAmount = fill;
    unlockText->Value = text;
    notificationIndicator->Initialize(waiting);
    inspSpriteHalo->SetActive(waiting > 0);

    Object& crate = inspBox->Owner();
    // UpdateUI runs every second, so the pulse is touched only when readiness changes; otherwise
    // it would start over each time.
    if (const bool isReady = waiting > 0; isReady != _wasReady) {
        _wasReady = isReady;
        Tween::KillAll(&crate, true);
        // A pulse that is stopped midway can leave the crate larger than normal.
        crate.SetLocalScale(Vector3::One);
        if (isReady) Scale(crate, 1.08f, 0.6f).SetEase(Ease::InOutSine).SetLoops(-1, true).SetTarget(&crate);
    }
}

}  // namespace vexa
