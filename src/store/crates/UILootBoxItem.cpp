#include "store/crates/UILootBoxItem.h"

#include "core/popups/Deny.h"
#include "core/ports/Ads.h"
#include "core/values/Gval.h"
#include "core/values/TextIcons.h"
#include "core/values/TimeUtils.h"
#include "core/widgets/NotificationIndicator.h"
#include "engine/base/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "store/crates/ChestBuyout.h"
#include "store/crates/PopupOpenLootBoxes.h"

namespace vexa {

static const RegisterComponent<UILootBoxItem> registered("UILootBoxItem");

void UILootBoxItem::OnCreated() {
    Owner().Get<Button>()->Clicked.Add(this, [this] { OnLootBoxItemClicked(); });
}

void UILootBoxItem::OnEnabled() {
    _arrivingPoints = NothingArrives;
    Start(Refresh());
}

// Ends when this object is switched off, as all its routines do.
Routine UILootBoxItem::Refresh() {
    for (;;) {
        UpdateUI();
        co_await Seconds(1);
    }
}

int UILootBoxItem::Waiting() const {
    if (!PlayerData::Self) return 0;
    const LootBoxData& box = PlayerData::Self->Wallet.LootBoxData;
    if (lootBoxType == LootBoxType::Silver) return box.SilverChestsUnlocked;
    if (lootBoxType == LootBoxType::Gold) return box.GoldChestsUnlocked;
    return PlayerWalletManager::Instance().FreeChestIsReady() ? 1 : 0;
}

void UILootBoxItem::OnLootBoxItemClicked() {
    if (!OnOpen) return;
    if (lootBoxType == LootBoxType::Free) return OpenFreeChest();
    if (Waiting() > 0) return OnOpen(lootBoxType);
    constexpr float shakenDegrees = 6;
    Deny(inspBox->Owner(),
         Localization::Translate(lootBoxType == LootBoxType::Silver ? "Menu/Crates/Fills/Silver"
                                                                    : "Menu/Crates/Fills/Gold"),
         shakenDegrees);
}

// VIP players open the free crate without an advertisement, and so does everybody when none is available.
static bool CostsAnAdvertisement() {
    return !PlayerData::Self->Profile.IsVIP && Ask<Ads>().IsVideoAvailable(AdPlacement::LootBoxOpening);
}

void UILootBoxItem::OpenFreeChest() {
    if (Waiting() == 0) {
        PopupOpenLootBoxesContent content;
        content.MaskClosesPopup = true;
        content.ChestId = PlayerData::Self->Wallet.FreeLootBox.Id;
        content.ReadyTime = PlayerData::Self->Wallet.FreeLootBox.OpensAt();
        const Ref<UILootBoxItem> self = this;
        content.PayWithCurrencyAction = [self] {
            if (self && self->OnOpen && BuyOutFreeChest()) self->OnOpen(LootBoxType::Free);
        };
        return ShowPopupOpenLootBox(std::move(content));
    }
    if (!CostsAnAdvertisement()) return OnOpen(lootBoxType);
    Ask<Ads>().ShowAd(AdPlacement::LootBoxOpening, [self = Ref<UILootBoxItem>(this)](ShowResult result) {
        // The crate stays ready until it is paid and opened.
        if (!self || result != ShowResult::Finished) return;
        StatsManager::Instance().Count(StatIds::CHEST_AD_OPEN);
        self->OnOpen(LootBoxType::Free);
    });
}

void UILootBoxItem::UpdateUI(int overridePointsAmount) {
    _arrivingPoints = overridePointsAmount;
    UpdateUI();
}

void UILootBoxItem::SetGift(bool holdsGift) {
    _holdsGift = holdsGift;
    UpdateUI();
}

void UILootBoxItem::UpdateUI() {
    if (!PlayerData::Self) return;
    if (_holdsGift) {  // the first crate, which the tutorial gives
        unlockFillImage->FillAmount = 1;
        unlockText->Value = Localization::Translate("Menu/Crates/Ready");
        notificationIndicator->Initialize(1);
        return ShowReady(true);
    }
    if (lootBoxType == LootBoxType::Free) return UpdateFreeChest();
    const bool isSilver = lootBoxType == LootBoxType::Silver;
    const LootBoxData& shown = PlayerData::Self->Wallet.LootBoxDataDisplayValues;
    const int perCrate = isSilver ? Gval::chestPointsPerSilverChest : Gval::silverChestOpensPerGoldChest;
    const int shownWaiting = isSilver ? shown.SilverChestsUnlocked : shown.GoldChestsUnlocked;
    const int shownPoints = isSilver ? shown.SilverChestPoints : shown.GoldChestPoints;
    const bool areArriving = _arrivingPoints != NothingArrives;
    const int waiting = areArriving ? _arrivingPoints / perCrate : shownWaiting;
    const int points = areArriving ? _arrivingPoints % perCrate : shownPoints;
    // While new points arrive, the player sees the counter climb, even if a crate is ready.
    const bool isOpenable = waiting > 0 && !areArriving;
    unlockFillImage->FillAmount = isOpenable ? 1 : static_cast<float>(points) / static_cast<float>(perCrate);
    unlockText->Value = isOpenable ? Localization::Translate("Menu/Crates/Ready")
                                   : std::to_string(points) + " / " + std::to_string(perCrate);
    notificationIndicator->Initialize(waiting);
    ShowReady(waiting > 0);
}

void UILootBoxItem::UpdateFreeChest() {
    const LootChestData& chest = PlayerData::Self->Wallet.FreeLootBox;
    const int waiting = Waiting();
    const auto left = chest.OpensAt() - TimeUtils::CurrentTime();
    unlockFillImage->FillAmount =
        waiting > 0 ? 1
                    : 1 - Clamp01(static_cast<float>(left) / static_cast<float>(PlayerWalletManager::FreeChestWait()));
    unlockText->Value = waiting == 0                      ? TimeUtils::GetDuration(left)
                        : PlayerData::Self->Profile.IsVIP ? Localization::Translate("General/Buttons/VIP Free")
                        : CostsAnAdvertisement()
                            ? Localization::Translate("General/Buttons/Free") + " " + TextIcons::Film
                            : Localization::Translate("Menu/Crates/Ready");
    notificationIndicator->Initialize(waiting);
    ShowReady(waiting > 0);
}

void UILootBoxItem::ShowReady(bool isReady) {
    inspSpriteHalo->SetActive(isReady);
    if (isReady == _wasReady) return;
    _wasReady = isReady;
    Object& crate = inspBox->Owner();
    Tween::KillAll(&crate, Tween::ToTheEnd);
    crate.SetLocalScale(Vector3::One);
    constexpr int ForEver = -1;
    constexpr bool ThereAndBack = true;
    if (isReady) Scale(crate, 1.08f, 0.6f).SetEase(Ease::InOutSine).SetLoops(ForEver, ThereAndBack).SetTarget(&crate);
}

}  // namespace vexa
