#include "menu/career/CupPanel.h"

#include "core/ports/Ads.h"
#include "core/sound/SoundManager.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/TextIcons.h"
#include "core/values/TimeUtils.h"
#include "core/widgets/LocalizedButton.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"

namespace vexa {

static const RegisterComponent<CupPanel> registered("CupPanel");
static const RegisterCall<&CupPanel::AddChestPointsWithAd> watches("CupPanel.AddChestPointsWithAd");
static const RegisterCall<&CupPanel::RefuelWithDiamondsClicked> pays("CupPanel.RefuelWithDiamondsClicked");

static int PointsInTank() { return PlayerData::Self->Wallet.LootBoxData.UnclaimedChestPoints; }

void CupPanel::OnEnabled() {
    if (!PlayerData::Self) return;
    // A newcomer's tank is always full, so he doesn't see it. He first sees it when he has won enough trophies.
    // Trophies come from races, and after each race the menu is made anew and asks again.
    if (!PlayerWalletManager::CanTankRunEmpty()) return Owner().SetActive(false);
    Start(UpdateEachSecond());
}

Routine CupPanel::UpdateEachSecond() {
    for (;;) {
        _tank.Load();  // it may have been filled elsewhere
        Refresh();
        co_await Seconds(1);
    }
}

void CupPanel::Refresh() {
    ShowTank();
    ShowRefuelButtons();
}

void CupPanel::ShowTank() {
    const int points = PointsInTank();
    if (Tween::Of(this).empty()) ShowLevel(points);  // else the level is still counting up after a refuel
    const auto nextPointsAt = PlayerWalletManager::NextUnclaimedChestPoints(PlayerData::Self->Wallet.LootBoxData);
    const bool isFull = points >= Gval::maxChestPoints;
    unclaimedChestTokensTimerText->Owner().SetActive(!isFull);
    unclaimedChestTokensTimerText->Value = "+" + ToChestPointsFormat(Gval::chestPointsGeneratedPerInterval) + "  " +
                                           TimeUtils::GetDuration(TimeUtils::RemainingTime(nextPointsAt));
    Bar->Size.X = isFull ? BarWhenFull : BarBesideTime;
}

void CupPanel::ShowLevel(std::int64_t points) {
    TankFill->FillAmount = static_cast<float>(points) / static_cast<float>(Gval::maxChestPoints);
    unclaimedChestTokensText->Value = std::to_string(points) + " / " + std::to_string(Gval::maxChestPoints);
}

void CupPanel::ShowRefuelButtons() {
    using Refuel = ChestPointTank::Refuel;
    const Refuel offered = Time::Now() < _buttonsHiddenUntil
                               ? Refuel::None
                               : _tank.Offered(Ask<Ads>().IsVideoAvailable(AdPlacement::LootBoxOpening));
    const std::string gain = "+" + std::to_string(PlayerWalletManager::ChestPointsPerRefuel()) + TextIcons::ChestPoint;
    inspChestPointsWithAdsButton->Owner().SetActive(offered == Refuel::WithAd);
    const std::string adIcon = PlayerData::Self->Profile.IsVIP ? TextIcons::Vip : TextIcons::Film;
    inspChestPointsWithAdsButton->SetLocalizedText(adIcon + " " + gain);
    inspChestPointsWithDiamondsButton->Owner().SetActive(offered == Refuel::WithGems);
    const std::string price = std::to_string(_tank.NextPriceGems()) + TextIcons::Gem;
    inspChestPointsWithDiamondsButton->SetLocalizedText(price + " " + gain);
    // A refuel button covers the time to the next points.
    const bool isTimeCovered = offered != Refuel::None;
    NextRefill->SetActive(!isTimeCovered && PointsInTank() < Gval::maxChestPoints);  // the words above that time
    // While the tank is empty, a player who doesn't see the time could think that he has to pay to get any points. So
    // the time is shown in place of the tank's level.
    if (isTimeCovered && PointsInTank() == 0) unclaimedChestTokensText->Value = unclaimedChestTokensTimerText->Value;
}

void CupPanel::AddChestPointsWithAd() {
    Ask<Ads>().ShowAd(AdPlacement::LootBoxOpening, [self = Ref<CupPanel>(this)](ShowResult result) {
        if (!self || result != ShowResult::Finished) return;
        const int before = PointsInTank();
        self->_tank.RefuelWithAd();
        self->CelebrateRefuel(before);
    });
}

void CupPanel::RefuelWithDiamondsClicked() {
    const int before = PointsInTank();
    if (_tank.RefuelWithGems()) CelebrateRefuel(before);
}

void CupPanel::CelebrateRefuel(int pointsBefore) {
    _buttonsHiddenUntil = Time::Now() + 2;
    SoundManager::PlayUISound("UI_main_coins");
    constexpr float Duration = 0.8f, Elasticity = 0.5f;
    constexpr int Swings = 5;
    PunchScale(*chestTokenIcon, {0.3f, 0.3f, 0}, Duration, Swings, Elasticity);
    Tween::Count(pointsBefore, PointsInTank(), Duration, [this](std::int64_t points) {
        ShowLevel(points);
    }).SetTarget(this);
    Refresh();
}

}  // namespace vexa
