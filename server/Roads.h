#pragma once

#include <map>
#include <string>
#include <vector>

#include "protocol/GhostData.h"

namespace server {

// Where the road of each track runs, known from the laps that come with the game.
class Roads {
public:
    // Read at the first call, which takes longer than a race can wait.
    static const Roads& Shared();

    bool Has(const std::string& track) const { return _roads.contains(track); }
    // The track, or another when there is none of that name.
    std::string Known(const std::string& track) const {
        return Has(track) || _roads.empty() ? track : _roads.begin()->first;
    }
    // False for a lap that no car can have driven there.
    bool CanBe(const std::string& track, const std::vector<vexa::DataPoint>& lap, double seconds) const;
    // How many marks of a race a car has passed that comes to this place. Links stall, so it may miss some.
    std::size_t Pass(const std::string& track, std::size_t passed, engine::Vector3 place) const;
    int LapsOf(const std::string& track) const { return Find(track).Laps; }
    // False for so many laps, in seconds, that no car drives so fast, or that has passed so few marks.
    bool CanBe(const std::string& track, int laps, double seconds, std::size_t passed) const;

private:
    Roads();

    struct Road {
        std::vector<vexa::DataPoint> Marks;  // a lap passes them in this order
        double QuickestLap = 0;              // seconds
        int Laps = 1;                        // of a race
    };
    // Without marks for an unknown track.
    const Road& Find(const std::string& track) const;

    std::map<std::string, Road> _roads;
};

}  // namespace server
