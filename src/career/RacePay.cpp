#include "career/RacePay.h"

#include "career/CupManager.h"
#include "career/CupStorage.h"
#include "core/ports/Teams.h"
#include "core/values/TimeUtils.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"
#include "progression/PlayerProgressionManager.h"
#include "protocol/Limits.h"
#include "services/Analytics.h"

namespace vexa {

// Under this name, the player's record says which online race was paid last: the value is the OwedRace::Ended of that
// race.
static constexpr std::string_view LastPaidRace = "Online Race";

// The name of the preference in which the device notes what a race owes to this player. CupStorage enciphers the note.
// Others who play here have notes of their own.
static std::string NameOfNote() { return "OwedRace " + PlayerData::Self->Profile.Id; }

struct OwedRace {
    // When the player finished the race, in seconds since 1970; 0 while there is no race. It tells races apart.
    std::int64_t Ended = 0;
    RacePay Pay;

    static void Describe(auto& type) {
        type.Field("Ended", &OwedRace::Ended);
        type.Field("Pay", &OwedRace::Pay);
    }
    static OwedRace Read() {
        const std::string name = NameOfNote();
        if (!Preferences::Has(name)) return {};
        try {
            return CupStorage::Read<OwedRace>(name.c_str());
        } catch (const std::exception& unreadable) {
            LogError(std::string("What a race still owes is lost: ") + unreadable.what());
            return {};
        }
    }
    // True when there is a race that still has to be paid.
    bool IsOpen() const {
        const PlayerModifier* paid = PlayerData::Self->Progression.GetModifier(LastPaidRace);
        const bool isPaid = paid && static_cast<std::int64_t>(paid->Value) == Ended;
        return Ended > 0 && !isPaid;
    }
    // Writes into the player's record that this race is paid.
    void MarkAsPaid() const {
        PlayerProgression& progression = PlayerData::Self->Progression;
        progression.RemoveModifier(LastPaidRace);
        progression.AddModifier(LastPaidRace, static_cast<double>(Ended));
    }
};

// Counts the first three races of a new player.
static void CountTutorialRace() {
    static constexpr const char* Finished[] = {StatIds::FIRST_TUTORIAL_RACE_FINISHED,
                                               StatIds::SECOND_TUTORIAL_RACE_FINISHED,
                                               StatIds::THIRD_TUTORIAL_RACE_FINISHED};
    StatsManager& stats = StatsManager::Instance();
    const int number = static_cast<int>(stats.StatDictionary.at(StatIds::TUTORIAL_RACES_FINISHED)->Amount) + 1;
    if (number < 1 || number > 3) return;
    stats.Count(StatIds::TUTORIAL_RACES_FINISHED);
    stats.Complete(Finished[number - 1]);
    // Only the first two races are reported as steps of the tutorial.
    if (number < 3) Analytics::LogEvent("TUTORIAL_STEP_COMPLETED", {{Finished[number - 1], true}});
}

void RacePay::Pay() const {
    CountTutorialRace();
    const RacingLeague& league = *CupManager::Instance().ActiveLeague;
    const CarValues& car = PlayerData::Self->PlayerBuilds.ActiveCar();
    const auto count = [&](auto stat) {
        stat.RacesFinished = 1;
        stat.RacesWon = HasWon();
        stat.TotalRaceTime = Time > 0 && Time <= Limits::RaceSeconds ? Time : 0;
        StatsManager::Instance().UpdateStat(stat);
    };
    count(LeagueStat(league.StatId));
    count(CarStat(car.StatId));
    PlayerProgressionManager::Instance().IncrementMedals(league.Id, CarsBehind, car.Id);
    constexpr std::string_view ItemType = "race", ItemId = "road";  // tell where the coins come from
    for (const Currency& picked : Coins)
        PlayerWalletManager::Instance().IncrementBy(picked.Id, picked.Amount, SaveNow, ItemType, ItemId);
}

void RacePay::Owe() const {
    OwedRace owed = OwedRace::Read();
    // Owe is called again and again for one race, while other cars are still driving. Only the first call sets Ended.
    const bool isFirstCall = !owed.IsOpen();
    if (isFirstCall) owed.Ended = TimeUtils::UnixTimeNow();
    owed.Pay = *this;
    CupStorage::Write(NameOfNote().c_str(), ToJson(owed));
}

void RacePay::PayOnline() const {
    // The mark is saved together with the pay. So the race is paid only once, even if the game is killed before PayOwed
    // has deleted the note on the device.
    if (const OwedRace owed = OwedRace::Read(); owed.IsOpen()) owed.MarkAsPaid();
    Pay();
    CupManager::Instance().PayOnlineRace(Place, HasWon(), Trophies);
}

void RacePay::PayOwed() {
    if (const OwedRace owed = OwedRace::Read(); owed.IsOpen()) {
        owed.Pay.PayOnline();
        Ask<Teams>().SendTeamBoardProgress();
        ServicesController::PlayerDataService().KeepNow();
    }
    Preferences::Delete(NameOfNote());
}

}  // namespace vexa
