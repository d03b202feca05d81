#include "menu/career/CarHint.h"

#include "career/Leagues.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "engine/base/Localization.h"
#include "gamedata/MasterCatalog.h"
#include "garage/CardUpgrade.h"
#include "garage/Fitting.h"
#include "garage/RacePower.h"
#include "garage/StateCardInfo.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"

namespace vexa {

static std::shared_ptr<InventoryCarData> OwnCar() { return PlayerData::Self->PlayerBuilds.ActiveBuild()->Car; }

static std::string WithPrice(const std::string& hint, int coins) {
    return coins > 0 ? hint + "  ·  " + ToMoneyFormat(coins, Gval::CURRENCY_SOFT) : hint;
}

// The text of a hint: what the player can do, the power that it leads to, and its price.
static std::string HintText(const char* term, const std::string& name, const std::string& power, int coins) {
    return Localization::Translate(term, name) + "\n<size=85%>" + WithPrice("→ " + power, coins);
}

// Tells of an open league whose first crate, the kit, still waits for the player. The league is only news until he has
// won `trophies` trophies since it opened.
static CarHint NewLeague(int trophies) {
    for (const RacingLeague& league : MasterCatalog::AllLeagues()) {
        const int wonSinceOpening = PlayerData::Self->Progression.CareerTrophies - league.UnlockTrophyRequirement;
        if (Leagues::HasKit(league) && wonSinceOpening < trophies)
            return {.Text = Localization::Translate("Menu/New League", league.Name())};
    }
    return {};
}

// A league that opened in the player's last race, or in the one before.
static CarHint LeagueThatJustOpened() { return NewLeague(60); }
// A league that opened in the last day or two. Later, only the badge on the leagues still tells it.
static CarHint LeagueThatWaits() { return NewLeague(400); }

static CarHint NextLevel() {
    const auto car = OwnCar();
    if (!car) return {};
    const CardUpgrade step = CardUpgrade::Of(*car);
    if (!step.CanAfford) return {};
    return {.Text = WithPrice(Localization::Translate("Menu/Upgrade Ready"), step.Price), .Card = car};
}

// The first upgrade of a car. A new player learns from it what upgrades do.
static CarHint FirstUpgrade() { return OwnCar() && OwnCar()->StatLevel == 1 ? NextLevel() : CarHint(); }

static CarHint PartToFit() {
    if (!OwnCar() || NoticeableParts().empty()) return {};
    return {.Text = Localization::Translate("Menu/Part Ready"), .Card = OwnCar(), .Tab = CardInfoTab::Build};
}

static CarHint PartToUpgrade() {
    const auto parts = PartsToUpgrade();
    if (parts.empty()) return {};
    const UpgradesInReach upgrades = UpgradesInReach::Of(*parts.front());
    CarPartBuild upgradedBuild = *PlayerData::Self->PlayerBuilds.ActiveBuild();
    upgradedBuild.Fit(AtLevel(*parts.front(), upgrades.Level));
    return {.Text = HintText("Menu/Part Upgrade Ready", parts.front()->BaseData()->TypeName(),
                             PowerText(upgradedBuild.GetBuildSpecValue()), upgrades.Coins),
            .Card = parts.front()};
}

static CarHint AnotherCar() {
    const auto car = StrongerCar();
    if (!car) return {};
    const UpgradesInReach upgrades = UpgradesInReach::Of(*car);
    const char* what = CardUpgrade::Of(*car).CanAfford ? "Menu/Other Upgrade Ready" : "Menu/Other Car Stronger";
    const int power = PlayerData::Self->PlayerBuilds.PowerOf(AtLevel(*car, upgrades.Level));
    return {.Text = HintText(what, car->BaseData()->Name(), PowerText(*car, power), upgrades.Coins), .Card = car};
}

static CarHint WhatIsMissing() {
    const auto car = OwnCar();
    if (!car) return {};
    const CardUpgrade step = CardUpgrade::Of(*car);
    if (step.IsMaxed) return {};
    const int missingCoins = step.Price - PlayerWalletManager::Instance().GetCurrencyById(Gval::CURRENCY_SOFT).Amount;
    const int missingCards = step.RequiredAmount - car->Amount;
    const std::string missing = step.HasCards ? ToMoneyFormat(missingCoins, Gval::CURRENCY_SOFT)
                                              : ToCountFormat(missingCards, "Menu/Shop/Cards");
    return {.Text = Localization::Translate("Menu/Next Level", missing), .Card = car, .IsReady = false};
}

CarHint CarHint::Now() {
    // The first that has something to say counts. A part that lies ready comes before a level of the car, because it
    // costs nothing. A level of the car comes before one of a part, because it adds about ten times as much power.
    for (const auto find : {LeagueThatJustOpened, FirstUpgrade, PartToFit, NextLevel, PartToUpgrade, AnotherCar,
                            LeagueThatWaits, WhatIsMissing})
        if (CarHint hint = find(); !hint.Text.empty()) return hint;
    return {.Card = OwnCar()};
}

}  // namespace vexa
