#include "player/record/StatsManager.h"

#include "core/values/TheOne.h"
#include "gamedata/MasterCatalog.h"
#include "protocol/CompressData.h"
#include "protocol/SavedRecord.h"

namespace vexa {

StatsManager& StatsManager::Instance() { return TheOne<StatsManager>("StatsManager"); }

std::shared_ptr<Statistics> StatsManager::Initialize(const std::string& text,
                                                     std::shared_ptr<DailyObjectives> dailyObjectives) {
    Statistics record;
    if (!text.empty()) {
        const Json json = ReadStatistics(text);
        if (!json.IsObject()) throw std::runtime_error("The player's statistics are damaged");
        FromJson(json, record);
    }
    return Initialize(record, std::move(dailyObjectives));
}

std::shared_ptr<Statistics> StatsManager::Initialize(const Statistics& record,
                                                     std::shared_ptr<DailyObjectives> dailyObjectives) {
    _statistics = std::make_shared<Statistics>();
    StatDictionary.clear();
    // A plain copy would also have the listeners of `record`. The stored form has only the values.
    FromJson(ToJson(record), *_statistics);
    _statistics->GamesPlayed.Amount = 0;  // it counts only the races since the game was opened
#define STATISTIC(Kind, Name, Constant) \
    if (!_statistics->Name.Id.empty()) StatDictionary[_statistics->Name.Id] = &_statistics->Name;
#include "player/record/StatisticList.inc"
    // Each car and league of the catalog has a statistic, also when no field was made for it.
    const auto addMissing = [this](const std::string& id, auto& stats) {
        if (StatDictionary.contains(id)) return;
        auto& stat = stats[id];
        stat.Id = id;
        StatDictionary[id] = &stat;
    };
    for (const CarValues* car : MasterCatalog::AllCars()) addMissing(car->StatId, _statistics->Cars);
    for (const RacingLeague& league : MasterCatalog::AllLeagues()) addMissing(league.StatId, _statistics->Leagues);

    // What is counted for one car or league also counts for all cars or leagues together.
    const auto forwardTo = [this](const char* overall) {
        return [this, overall](Stat& update) {
            update.Id = overall;
            UpdateStat(update);
        };
    };
    for (const auto& [id, stat] : StatDictionary) {
        if (auto* car = dynamic_cast<CarStat*>(stat); car && id != StatIds::OVERALL_CAR_STATS)
            car->OverallUpdateAction = forwardTo(StatIds::OVERALL_CAR_STATS);
        if (auto* league = dynamic_cast<LeagueStat*>(stat); league && id != StatIds::OVERALL_LEAGUE_STATS)
            league->OverallUpdateAction = forwardTo(StatIds::OVERALL_LEAGUE_STATS);
    }
    OnInitialized(*this, dailyObjectives);
    return _statistics;
}

void StatsManager::UpdateStat(Stat& update) {
    if (const auto found = StatDictionary.find(update.Id); found != StatDictionary.end())
        found->second->UpdateStat(update);
}

bool StatsManager::IsCompleted(const char* id) const {
    const auto found = StatDictionary.find(id);
    const auto* stat = found == StatDictionary.end() ? nullptr : dynamic_cast<CompletableStat*>(found->second);
    return stat && stat->Completed;
}

void StatsManager::OnPaused(bool paused) {
    if (paused || !_statistics) return;
    _statistics->GamesPlayed.Amount = 0;  // coming back to the game counts as a new start
    Count(StatIds::GAMES_PLAYED, 0);      // tells the listeners
}

std::string StatsManager::SerializeJSON() const { return _statistics ? SerializeJSON(*_statistics) : ""; }

std::string StatsManager::SerializeJSON(const Statistics& record) {
    return CompressData::CompressAndEncode(ToJson(record).Text());
}

}  // namespace vexa
