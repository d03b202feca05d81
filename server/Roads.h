#pragma once

#include <limits>
#include <map>
#include <string>
#include <vector>

#include "protocol/GhostData.h"

namespace server {

// Where the road of each track runs, known from the laps that come with the game.
class Roads {
public:
    // The first call reads them all. That takes longer than a race can wait, so a relay calls this as it starts.
    static const Roads& Shared();

    bool Has(const std::string& track) const { return _roads.contains(track); }
    // The track, or another when there is none of that name.
    std::string Known(const std::string& track) const {
        return Has(track) || _roads.empty() ? track : _roads.begin()->first;
    }
    // False for a lap that no car can have driven there.
    bool CanBeLap(const std::string& track, const std::vector<vexa::DataPoint>& lap, double seconds) const;
    // The time that counts for a lap: what its driver tells, or a longer time if the lap shows that.
    double TimeOf(const std::string& track, const std::vector<vexa::DataPoint>& lap, double told) const;
    // How far a car has come in a race. Marks are places along the road that each lap passes.
    struct Drive {
        std::size_t Passed = 0;  // marks, in all laps
        double Earliest = 0;     // the first moment at which it can have passed the last of them
        float ToNext = std::numeric_limits<float>::max();  // metres to the next mark
    };
    // Notes that the car is at `place` at the moment `now`, in seconds. It may have come past several marks since the
    // last call, for links stall: all of them count.
    void Follow(const std::string& track, Drive& drive, engine::Vector3 place, double now) const;
    int LapsOf(const std::string& track) const { return Find(track).Laps; }  // of a race there
    // Seconds of the best lap that comes with the game; 0 for an unknown track.
    double UsualLap(const std::string& track) const { return Find(track).UsualLap; }
    // False when no car can drive so many laps in so many seconds, or when this car has passed too few marks for them.
    bool CanBeRace(const std::string& track, int laps, double seconds, std::size_t passed) const;

private:
    Roads();

    // A place on the road; where the road parts, a place on each of its branches.
    using Mark = std::vector<engine::Vector3>;
    struct Road {
        std::vector<Mark> Marks;                         // a lap passes them in this order, one every few seconds
        std::vector<std::vector<vexa::DataPoint>> Ways;  // the recorded laps that come with the game
        engine::Vector3 Line;                            // where a lap begins and ends
        // A vector along the road at the line. Its dot product with a short way there is the time that a car needs for
        // that way, in seconds.
        engine::Vector3 Pace;
        // Seconds. QuickestLap is the least that the strongest car may need when it crosses the line at full speed.
        double QuickestLap = 0, UsualLap = 0;
        int Laps = 1;  // of a race
    };
    // Metres from the place to the nearest one of the mark; the largest number when the place isn't finite.
    static float ToMark(engine::Vector3 place, const Mark& mark);
    // Metres from the road up to a place; where roads cross, from the upper one.
    static float HeightOver(const Road& road, engine::Vector3 place);
    // Metres to the road, as seen on a map.
    static float ToRoad(const Road& road, engine::Vector3 place);
    // Without marks for an unknown track.
    const Road& Find(const std::string& track) const;

    std::map<std::string, Road> _roads;
};

}  // namespace server
