#include "career/events/EventTickets.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "core/values/Constants.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"

namespace vexa {

static constexpr std::string_view ItemType = Constants::RESOURCE_ITEM_TYPE_EVENTRACE;
// The name of a modifier that the player's record has while a ticket is paid, but its race hasn't begun. If the game is
// killed in that time, GiveBack finds the modifier at the next start and returns the ticket.
static constexpr std::string_view Unused = "Unused Ticket";

// When the next free ticket is due, as the player's record keeps it.
static double& KeptDueTime() {
    PlayerProgression& progression = PlayerData::Self->Progression;
    constexpr auto id = Constants::MODIFIER_EVENT_TICKET_GAIN_MODIFIER_ID;
    if (!progression.HasModifier(id))
        progression.AddModifier(
            id, static_cast<double>(TimeUtils::CalculateTargetTime(GameConfig::Economy.TicketGainTime)));
    return progression.GetModifier(id)->Value;
}

// When the next free ticket is due. If the kept time lies further ahead than TicketGainTime, a wrong clock has written
// it. Then the ticket comes TicketGainTime seconds after this was first noticed.
static std::int64_t DueTime() {
    return TimeUtils::EndOfWait(GameConfig::Economy.TicketGainTime, static_cast<std::int64_t>(KeptDueTime()));
}

int EventTickets::Count() { return PlayerWalletManager::Instance().GetCurrencyById(Gval::CURRENCY_TICKET).Amount; }

static bool TakeTicket() {
    if (EventTickets::Count() < 1) return false;
    PlayerWalletManager::Instance().DecrementBy(Gval::CURRENCY_TICKET, 1, SaveLater, ItemType, "entry");
    PlayerProgression& progression = PlayerData::Self->Progression;
    if (!progression.HasModifier(Unused)) progression.AddModifier(Unused, 1);
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    return true;
}

bool EventTickets::Pay() {
    if (Count() == GameConfig::Economy.MaxFreeTicketsAmount)  // none was missing: the wait for the next begins
        KeptDueTime() = static_cast<double>(TimeUtils::CalculateTargetTime(GameConfig::Economy.TicketGainTime));
    return TakeTicket();
}

// On purpose, this begins no new wait: if the last wait is over, the next free ticket comes at once.
bool EventTickets::PayAgain() { return TakeTicket(); }

void EventTickets::Use() {
    PlayerData::Self->Progression.RemoveModifier(Unused);
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
}

void EventTickets::GiveBack() {
    PlayerProgression& progression = PlayerData::Self->Progression;
    if (!progression.HasModifier(Unused)) return;
    progression.RemoveModifier(Unused);
    PlayerWalletManager::Instance().IncrementBy(Gval::CURRENCY_TICKET, 1, SaveLater, ItemType, "entry");
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
}

int EventTickets::CalculateGainedTicketAmount(int gainedTickets, int stillMissing) {
    const int interval = std::max(1, GameConfig::Economy.TicketGainTime);
    // The ticket that was due at DueTime is already among the `gainedTickets`. The next one comes an interval later.
    std::int64_t nextDue = DueTime() + interval;
    int alsoGained = 0;
    while (alsoGained < stillMissing && nextDue < TimeUtils::CurrentTime()) {
        ++alsoGained;
        nextDue += interval;
    }
    const bool isOneStillMissing = alsoGained < stillMissing;
    if (isOneStillMissing) KeptDueTime() = static_cast<double>(nextDue);  // otherwise Pay begins the next wait
    return gainedTickets + alsoGained;
}

void EventTickets::Refresh() {
    const int held = Count(), most = GameConfig::Economy.MaxFreeTicketsAmount;
    if (held >= most || DueTime() >= TimeUtils::CurrentTime()) return;
    constexpr int FirstDue = 1;  // the ticket of DueTime
    const int gained = CalculateGainedTicketAmount(FirstDue, most - held - FirstDue);
    PlayerWalletManager::Instance().IncrementBy(Gval::CURRENCY_TICKET, gained, SaveLater, ItemType, "ticketRegen");
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
}

void EventTickets::GiveForAd() {
    StatsManager::Instance().Count(StatIds::DAILY_RACE_EVENT_TICKET_ADS_WATCHED);
    PlayerWalletManager::Instance().IncrementBy(Gval::CURRENCY_TICKET, GameConfig::Economy.TicketsPerAd, SaveNow,
                                                ItemType, "ticketAd");
}

double EventTickets::NextIn() {
    if (Count() >= GameConfig::Economy.MaxFreeTicketsAmount) return 0;
    return std::max(1.0, TimeUtils::RemainingTime(DueTime()));  // 0 would say that none is missing
}

}  // namespace vexa
