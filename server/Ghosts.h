#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/base/text/Json.h"
#include "protocol/EventRecords.h"
#include "server/Database.h"
#include "server/Roads.h"

namespace server {

using engine::Json;

// Everybody's best lap in each pool. A pool is the board of an event, or a track's own board, which bears the track's
// name. Some laps come with the game, so that no track is empty.
class Ghosts {
public:
    explicit Ghosts(Database& database);

    // Keeps the player's lap if it is his best in its pool; else nothing changes. False only when the lap is refused:
    // it is broken, no car can have driven it, or it is a copy of somebody else's lap that was made quicker. The board
    // shows the name and the team that stand in `shown`, not those that the game has sent.
    bool Keep(const std::string& player, const engine::Json& shown, const vexa::GhostDTO& sent,
              const std::string& track);
    // The laps of a pool, the fastest first, without the recordings. Far from the top and from that player, where
    // nobody looks, an entry is only an id and a time.
    Json::List Leaderboard(const std::string& pool, const std::string& player);
    // The laps of these drivers, with the recordings.
    Json::List WithIds(const std::string& pool, const Json& ids);

private:
    // The time that counts for a lap; `told` is the time that the game has sent. None when the lap's recording is
    // broken, or when no car can have driven it.
    std::optional<double> TimeOf(const std::string& track, const std::string& lap, double told) const;
    // Seconds of the player's kept lap in the pool; none when he has none there.
    std::optional<double> BestOf(const std::string& player, const std::string& pool) const;
    // True when `lap` is a copy of somebody else's kept lap that was made quicker.
    bool IsCopied(const std::string& player, const std::string& pool, const std::string& track,
                  const std::vector<vexa::DataPoint>& lap, double time);
    // The places along the lap that a player has in a pool. They stay in memory, since each new lap is compared with a
    // hundred kept ones, and unpacking a hundred laps takes a second. `time` is the lap's time. It keeps the lap apart
    // from an earlier, slower one of the same player.
    using Way = std::vector<engine::Vector3>;
    std::shared_ptr<const Way> WayOf(const std::string& pool, const std::string& player, const std::string& time);
    void DropRefused();  // laps that an earlier version has kept, but this one refuses
    void Write(const std::string& pool, const std::string& player, Json ghost);

    Database& _database;
    const Roads& _roads = Roads::Shared();
    std::mutex _reading;
    std::unordered_map<std::string, std::shared_ptr<const Way>> _ways;  // by pool, player and time
    std::size_t _points = 0;                                            // in all `_ways`
};

}  // namespace server
