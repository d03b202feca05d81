#include "player/record/UIUpdateManager.h"

#include <algorithm>
#include <cstdlib>

#include "core/values/Gval.h"
#include "core/values/TheOne.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"

namespace vexa {

// Each gain is sent as an event, by which a counter on the screen counts up. While no counter listens, or after
// HoldCurrencies, gains wait. Later they are sent together, as one event for each currency.

CurrencyIncreasedEvent::CurrencyIncreasedEvent(std::string id, int currentAmount, int newAmount, bool explosion)
    : Id(std::move(id)),
      NewTrueAmount(newAmount),
      ChangedAmount(newAmount - currentAmount),
      CurrentDisplayedAmount(currentAmount),
      Explosion(explosion) {}

CurrencyDecreasedEvent::CurrencyDecreasedEvent(std::string id, int currentAmount, int newAmount)
    : Id(std::move(id)),
      NewTrueAmount(newAmount),
      ChangedAmount(std::abs(newAmount - currentAmount)),
      CurrentDisplayedAmount(currentAmount) {}

CareerTrophyUpdateEvent::CareerTrophyUpdateEvent(int currentAmount, int newAmount)
    : NewTrueAmount(newAmount), CurrentAmount(currentAmount), ChangedAmount(newAmount - currentAmount) {}

ExperienceUpdateEvent::ExperienceUpdateEvent(int exp, int level, float progress, bool leveledUp, int levelsGained)
    : CurrentExp(exp),
      ProgressToNextLvl(progress),
      CurrentLvl(level),
      PreviousLvl(level - levelsGained),
      LeveledUp(leveledUp) {}

UIUpdateManager& UIUpdateManager::Instance() { return TheOne<UIUpdateManager>("UIUpdateManager"); }

EventManager& UIUpdateManager::UpdateEvents() { return Owner().GetOrAdd<EventManager>(); }

static int BalanceOf(std::string_view id) { return PlayerWalletManager::Instance().GetCurrencyById(id).Amount; }
static int CareerTrophies() { return PlayerData::Self ? PlayerData::Self->Progression.CareerTrophies : 0; }

static std::optional<PlayerExpData> TrueExperience() {
    if (!PlayerData::Self) return {};
    const PlayerProgression& record = PlayerData::Self->Progression;
    return PlayerExpData{record.Experience, record.Level, record.ProgressToNextLevel()};
}

UIUpdateManager::Shown* UIUpdateManager::Find(std::string_view id) {
    if (id == Gval::CURRENCY_SOFT) return &_softCurrency;
    if (id == Gval::CURRENCY_HARD) return &_hardCurrency;
    return id == Gval::CURRENCY_TICKET ? &_eventTickets : nullptr;
}

int UIUpdateManager::ShownAmount(std::string_view id) {
    std::optional<int>& amount = Find(id)->Amount;
    if (!amount) amount = BalanceOf(id);
    return *amount;
}

int UIUpdateManager::CurrentDisplayedSoftCurrency() { return ShownAmount(Gval::CURRENCY_SOFT); }
int UIUpdateManager::CurrentDisplayedHardCurrency() { return ShownAmount(Gval::CURRENCY_HARD); }
int UIUpdateManager::CurrentDisplayedEventTicketCurrency() { return ShownAmount(Gval::CURRENCY_TICKET); }

int UIUpdateManager::CurrentDisplayedTrophies() {
    if (!_trophies.Amount) _trophies.Amount = CareerTrophies();
    return *_trophies.Amount;
}

std::vector<LootChestData>& UIUpdateManager::CurrentDisplayedChests() { return PlayerData::Self->Wallet.LootChests; }

PlayerExpData UIUpdateManager::CurrentDisplayedExp() {
    if (!_exp) _exp = TrueExperience();
    return _exp.value_or(PlayerExpData{});
}

void UIUpdateManager::Initialize() {
    for (const std::string_view id : {Gval::CURRENCY_SOFT, Gval::CURRENCY_HARD, Gval::CURRENCY_TICKET})
        *Find(id) = {BalanceOf(id), 0};
    _trophies = {CareerTrophies(), 0};
    _holdsCurrencies = false;
    _exp = TrueExperience();
    _expWaiting.reset();
}

void UIUpdateManager::ClearListerners() { UpdateEvents().RemoveAll(); }

void UIUpdateManager::AddCurrencyIncreaseUpdate(std::string_view id, int amount, bool explosion) {
    Shown* shown = Find(id);
    if (!shown) return;
    const bool mustWait = _holdsCurrencies || !UpdateEvents().HasListeners<CurrencyIncreasedEvent>();
    if (mustWait) {
        shown->Waiting += amount;  // `explosion` isn't kept: HoldCurrencies sets it for all waiting gains
        return;
    }
    const int before = ShownAmount(id);
    shown->Amount = before + amount;
    UpdateEvents().QueueEvent(CurrencyIncreasedEvent(std::string(id), before, before + amount, explosion));
}

void UIUpdateManager::AddCurrencyDecreaseUpdate(std::string_view id, int amount) {
    Shown* shown = Find(id);
    if (!shown) return;
    const int before = ShownAmount(id);
    if (UpdateEvents().HasListeners<CurrencyDecreasedEvent>())
        UpdateEvents().QueueEvent(CurrencyDecreasedEvent(std::string(id), before, before - amount));
    // The event takes off only what was spent. The balance also contains the waiting gains: a screen shows them when it
    // next asks for the amount, and TellWaitingGains sends no event for them any more.
    shown->Amount = BalanceOf(id);
}

void UIUpdateManager::AddTrophiesUpdate(int gained) {
    if (!UpdateEvents().HasListeners<CareerTrophyUpdateEvent>()) {
        _trophies.Waiting += gained;
        // Only gains wait. After a loss, the next screen begins with the true number.
        const bool isLoss = _trophies.Waiting < 0;
        if (isLoss) _trophies = {CareerTrophies(), 0};
        return;
    }
    const int before = CurrentDisplayedTrophies();
    UpdateEvents().QueueEvent(CareerTrophyUpdateEvent(before, before + gained));
    _trophies.Amount = CareerTrophies();
}

void UIUpdateManager::AddExperienceUpdate(int newExp, int level, float progress, bool leveled, int levelsGained) {
    if (!UpdateEvents().HasListeners<ExperienceUpdateEvent>()) {
        // Only the newest gain waits. That is enough: players gain experience in the menu, and there a counter listens.
        _expWaiting = {newExp, level, progress, leveled};
        return;
    }
    UpdateEvents().QueueEvent(ExperienceUpdateEvent(newExp, level, progress, leveled, levelsGained));
    _exp = {newExp, level, progress};
}

void UIUpdateManager::TellWaitingGains(std::string_view id) {
    Shown& shown = *Find(id);
    if (shown.Waiting <= 0 || !UpdateEvents().HasListeners<CurrencyIncreasedEvent>()) return;
    const int before = ShownAmount(id);
    // After a purchase, the waiting gains count as shown already. So the counter never goes beyond the balance.
    const int after = std::min(before + shown.Waiting, BalanceOf(id));
    shown.Waiting = 0;
    if (after <= before) return;
    shown.Amount = after;
    UpdateEvents().QueueEvent(CurrencyIncreasedEvent(std::string(id), before, after, _heldGainsExplode));
}

void UIUpdateManager::TellWaitingTrophies() {
    if (_trophies.Waiting <= 0 || !UpdateEvents().HasListeners<CareerTrophyUpdateEvent>()) return;
    const int before = CurrentDisplayedTrophies();
    UpdateEvents().QueueEvent(CareerTrophyUpdateEvent(before, before + _trophies.Waiting));
    _trophies = {CareerTrophies(), 0};
}

void UIUpdateManager::CheckForAllUpdates() {
    _holdsCurrencies = false;
    for (const std::string_view id : {Gval::CURRENCY_SOFT, Gval::CURRENCY_HARD, Gval::CURRENCY_TICKET})
        TellWaitingGains(id);
    _heldGainsExplode = false;
    TellWaitingTrophies();
}

void UIUpdateManager::CheckExperienceUpdates() {
    if (!_expWaiting || !UpdateEvents().HasListeners<ExperienceUpdateEvent>()) return;
    const PlayerExpData now = *_expWaiting;
    const int gained = now.Level - CurrentDisplayedExp().Level;
    UpdateEvents().QueueEvent(ExperienceUpdateEvent(now.Exp, now.Level, now.LvlProgress, now.LeveledUp, gained));
    _exp = {now.Exp, now.Level, now.LvlProgress};
    _expWaiting.reset();
}

}  // namespace vexa
