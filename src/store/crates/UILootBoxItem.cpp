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

// A place for crates of one kind. A free crate can be opened every few hours. Points from races fill silver crates.
// Each silver crate that is opened fills a part of a gold crate. While new points arrive, a counter climbs.
namespace vexa {

static const RegisterComponent<UILootBoxItem> registered("UILootBoxItem");

void UILootBoxItem::OnCreated() {
    Owner().Get<Button>()->Clicked.Add(this, [this] { OnLootBoxItemClicked(); });
}

void UILootBoxItem::OnEnabled() {
    _climbingTotal = NothingArrives;
    Start(Refresh());
}

Routine UILootBoxItem::Refresh() {
    for (;;) {  // until this object is switched off, which stops its routines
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
    if (lootBoxType == LootBoxType::Free) return OpenFreeCrate();
    if (Waiting() > 0) return OnOpen(lootBoxType);
    const bool isSilver = lootBoxType == LootBoxType::Silver;
    const std::string howItFills =
        Localization::Translate(isSilver ? "Menu/Crates/Fills/Silver" : "Menu/Crates/Fills/Gold");
    constexpr float shakenDegrees = 6;
    Deny(inspBox->Owner(), howItFills, shakenDegrees);
}

// VIP players open the free crate without an advertisement, and so does everybody when none is available.
static bool CostsAnAdvertisement() {
    return !PlayerData::Self->Profile.IsVIP && Ask<Ads>().IsVideoAvailable(AdPlacement::LootBoxOpening);
}

void UILootBoxItem::OpenFreeCrate() {
    if (Waiting() == 0) return;
    if (!CostsAnAdvertisement()) return OnOpen(lootBoxType);
    Ask<Ads>().ShowAd(AdPlacement::LootBoxOpening, [self = Ref<UILootBoxItem>(this)](ShowResult result) {
        // A player who breaks off the advertisement gets nothing yet. The crate stays ready, so he can try again.
        if (!self || result != ShowResult::Finished) return;
        StatsManager::Instance().Count(StatIds::CHEST_AD_OPEN);
        self->OnOpen(LootBoxType::Free);
    });
}

void UILootBoxItem::UpdateUI(int climbingTotal) {
    _climbingTotal = climbingTotal;
    UpdateUI();
}

void UILootBoxItem::UpdateUI() {
    if (!PlayerData::Self) return;
    if (lootBoxType == LootBoxType::Free)
        ShowFreeCrate();
    else
        ShowPoints();
}

void UILootBoxItem::ShowFreeCrate() {
    const int waiting = Waiting();
    Owner().Get<Button>()->Interactable = waiting > 0;
    const auto secondsLeft = PlayerData::Self->Wallet.FreeLootBox.OpensAt() - TimeUtils::CurrentTime();
    const float shareLeft = static_cast<float>(secondsLeft) / static_cast<float>(PlayerWalletManager::FreeChestWait());
    unlockFillImage->FillAmount = waiting > 0 ? 1 : 1 - Clamp01(shareLeft);
    if (waiting == 0)
        unlockText->Value = TimeUtils::GetDuration(secondsLeft);
    else if (PlayerData::Self->Profile.IsVIP)
        unlockText->Value = Localization::Translate("General/Buttons/VIP Free");
    else if (CostsAnAdvertisement())
        unlockText->Value = Localization::Translate("General/Buttons/Free") + " " + TextIcons::Film;
    else
        unlockText->Value = Localization::Translate("Menu/Crates/Ready");
    ShowWaiting(waiting);
}

void UILootBoxItem::ShowPoints() {
    const bool isSilver = lootBoxType == LootBoxType::Silver;
    const int perCrate = isSilver ? Gval::chestPointsPerSilverChest : Gval::silverChestOpensPerGoldChest;
    // These values can lag behind the real ones: they get new points only when the player watches the points arrive.
    const LootBoxData& shown = PlayerData::Self->Wallet.LootBoxDataDisplayValues;
    int waiting = isSilver ? shown.SilverChestsUnlocked : shown.GoldChestsUnlocked;
    int points = isSilver ? shown.SilverChestPoints : shown.GoldChestPoints;
    // `_climbingTotal` is the number of points that the climbing counter has reached, including the points of full
    // crates that wait to be opened.
    const bool isClimbing = _climbingTotal != NothingArrives;
    if (isClimbing) {
        waiting = _climbingTotal / perCrate;
        points = _climbingTotal % perCrate;
    }
    // A climbing counter stays in sight, even if a crate is ready.
    if (waiting > 0 && !isClimbing) {
        unlockFillImage->FillAmount = 1;
        unlockText->Value = Localization::Translate("Menu/Crates/Ready");
    } else {
        unlockFillImage->FillAmount = static_cast<float>(points) / static_cast<float>(perCrate);
        unlockText->Value = std::to_string(points) + " / " + std::to_string(perCrate);
    }
    ShowWaiting(waiting);
}

void UILootBoxItem::ShowWaiting(int crates) {
    notificationIndicator->Initialize(crates);
    const bool isReady = crates > 0;
    inspSpriteHalo->SetActive(isReady);
    if (isReady == _wasReady) return;
    _wasReady = isReady;
    Object& crate = inspBox->Owner();
    Tween::KillAll(&crate, Tween::ToTheEnd);
    crate.SetLocalScale(Vector3::One);
    if (!isReady) return;
    // The crate swells and shrinks until it is opened.
    constexpr int ForEver = -1;
    constexpr bool ThereAndBack = true;
    Scale(crate, 1.08f, 0.6f).SetEase(Ease::InOutSine).SetLoops(ForEver, ThereAndBack).SetTarget(&crate);
}

}  // namespace vexa
