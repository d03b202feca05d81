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

// A ghost is a recorded lap, against which others can race. The laps on one board are a pool: each event has a board,
// and so has each track. The name of a track's pool is the track's id. A pool keeps the best lap of each player. Some
// laps come with the game, so that no track's board is empty.
class Ghosts {
public:
    explicit Ghosts(Database& database);

    // Keeps the lap `sent` if it is the player's best in its pool, and otherwise changes nothing. `sent` names the
    // pool, which may be an event's. `track` is the track on which the lap was driven. Returns false only when the lap
    // is refused: when it is broken, when no car can have driven it, or when it is somebody else's lap, copied and made
    // quicker. The board shows the name and the team that stand in `shown`, not those that the game has sent.
    bool Keep(const std::string& player, const Json& shown, const vexa::GhostDTO& sent, const std::string& track);
    // The laps of a pool, the fastest first, without the recordings. Only the laps at the top and those around the
    // player's own tell everything about their drivers. All other laps have only an id and a time.
    Json::List Leaderboard(const std::string& pool, const std::string& player);
    // The laps of the drivers with these ids, with the recordings.
    Json::List WithIds(const std::string& pool, const Json& ids);

private:
    // The time that counts for a lap. `lap` is the recording as the game has sent it, and `told` the time that it has
    // sent. Returns nothing when the recording is broken, or when no car can have driven the lap.
    std::optional<double> TimeOf(const std::string& track, const std::string& lap, double told) const;
    // The time of the lap that the pool keeps of the player, in seconds. Nothing when it keeps none.
    std::optional<double> BestOf(const std::string& player, const std::string& pool) const;
    // True when `lap` is somebody else's kept lap, copied and made quicker. `time` is the time of `lap`.
    bool IsCopied(const std::string& player, const std::string& pool, const std::string& track,
                  const std::vector<vexa::DataPoint>& lap, double time);
    // The way that a car took in a lap, as a list of points.
    using Way = std::vector<engine::Vector3>;
    // Returns the way of the lap that the pool keeps of the player. `time` is the time of that lap. Ways stay in
    // memory, since each new lap is compared with a hundred kept ones, and unpacking a hundred laps takes a second.
    // The time is a part of the key in `_ways`, so the way of an earlier, slower lap is never taken for this one.
    std::shared_ptr<const Way> WayOf(const std::string& pool, const std::string& player, const std::string& time);
    // Deletes laps that an earlier version of the server has kept, but that this version refuses.
    void DropRefused();
    void Write(const std::string& pool, const std::string& player, Json ghost);

    Database& _database;
    const Roads& _roads = Roads::Shared();
    std::mutex _reading;                                                // held while `_ways` is read or changed
    std::unordered_map<std::string, std::shared_ptr<const Way>> _ways;  // by pool, player and time
    // The number of points in all `_ways` together. Before it grows too large, WayOf empties `_ways`.
    std::size_t _points = 0;
};

}  // namespace server
