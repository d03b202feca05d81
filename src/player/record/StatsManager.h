#pragma once

#include <map>

#include "engine/scene/Signal.h"
#include "player/record/Statistics.h"

namespace vexa {

class DailyObjectives;

// The hub to which the game reports what the player does. It applies each update to the player's statistics and tells
// their listeners.
class StatsManager : public Component {
public:
    // Made on first use; it outlives scenes.
    static StatsManager& Instance();

    // Reads the stored text; an empty one gives a fresh record.
    std::shared_ptr<Statistics> Initialize(const std::string& text, std::shared_ptr<DailyObjectives> dailyObjectives);
    std::shared_ptr<Statistics> Initialize(const Statistics& record, std::shared_ptr<DailyObjectives> dailyObjectives);
    // Sent after each login. Managers in the folders above `player` begin anew then.
    static inline Signal<StatsManager&, const std::shared_ptr<DailyObjectives>&> OnInitialized;

    // An update with an unknown id is ignored. An update for one car also counts for the total of all cars, and one for
    // a league for the total of all leagues. This changes `update`: afterwards it has the total's id.
    void UpdateStat(Stat&& update) { UpdateStat(update); }
    void UpdateStat(Stat& update);
    // Short forms of the most frequent updates.
    void Count(const char* id, float amount = 1) { UpdateStat(CumulativeStat(id, amount)); }
    void Complete(const char* id) { UpdateStat(CompletableStat(id)); }
    bool IsCompleted(const char* id) const;

    // Coming back to the game counts as a new start: GAMES_PLAYED begins at 0 again. Advertisements depend on it.
    void OnPaused(bool paused) override;

    // Null before the first login.
    const std::shared_ptr<Statistics>& Record() const { return _statistics; }
    std::map<std::string, Stat*> StatDictionary;  // the record's statistics by their ids

    // The text that is stored with the player.
    std::string SerializeJSON() const;
    static std::string SerializeJSON(const Statistics& record);

private:
    std::shared_ptr<Statistics> _statistics;
};

}  // namespace vexa
