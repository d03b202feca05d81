#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "core/UseEngine.h"
#include "engine/shapes/Spline.h"

namespace vexa {

class Track;

// Where the road of a built track runs, as the ground and the scenery beside it need to know it.
class RoadMap {
public:
    // A cross-section of a road. The road's next cut follows after 8 metres at most.
    struct Cut {
        SplineFrame Frame;
        float Distance = 0;  // metres along its road
        float Gap = 0;       // metres of air below a bridge; 0 where the road lies on the ground
    };
    // The part of a cut that At and DistanceAt read. It is kept small, since these two functions are called very often.
    struct CutSummary {
        Vector3 Position;
        Vector2 Along;  // the road's direction as seen from above: a unit vector
        float Slope;    // metres by which the road rises for each metre forward
        float Bank;     // metres by which the road rises for each metre to its right
        float Gap;      // as in Cut

        // The way to a place: metres across the road and along it.
        Vector2 WayTo(float x, float z) const;
    };
    struct Place {
        float Distance = 1e9f;        // to the nearest road's centre; large where none is within Reach
        float DistanceOnLand = 1e9f;  // the same, with bridges left out
        float Hold = 0;    // how closely the ground follows Height: 1 beside a road on land, 0 below a long bridge
        float Height = 0;  // the height that the roads around give the ground
        Vector3 Forward;   // of the nearest road
    };
    static constexpr float Reach = 96;       // metres from a road within which At knows it
    static constexpr float DeepestGap = 11;  // the largest Gap, in metres: only a long bridge has it

    RoadMap() = default;
    explicit RoadMap(const Track& track);

    const std::vector<Cut>& Cuts() const { return _cuts; }
    Place At(float x, float z) const;
    // The Distance that At gives, in a fraction of the time.
    float DistanceAt(float x, float z) const;
    // Roughly how far the nearest road is: 0 for near, 1 beyond some 100 to 200 metres, 2 beyond some 500 to 1000.
    int Remoteness(float x, float z) const;
    // The box around all roads.
    Bounds Area() const;

private:
    void AddRoad(const Spline& path, const std::vector<Vector2>& bridges);
    // The cuts within reach of that place, as indices into _cuts. Null when there are none.
    const std::vector<std::uint32_t>* CutsNear(float x, float z) const;

    std::vector<Cut> _cuts;
    std::vector<CutSummary> _summaries;  // one for each cut, in the order of _cuts
    // For each cell of the ground, the indices of the cuts within reach of it.
    std::unordered_map<std::int64_t, std::vector<std::uint32_t>> _near;
    // For Remoteness: the cells that have a road in them or in a cell next to them. _around[0] holds small cells: a
    // place in one of them has the remoteness 0. _around[1] holds large cells, for the remoteness 1.
    std::unordered_set<std::int64_t> _around[2];
    float _halfWidth = 7;  // metres from the middle of the road to its edge
};

// Spans of the road's length (as fractions) that its record marks as bridges.
std::vector<Vector2> BridgesOf(const Track& track);

// A place where another road joins the track's road, from the left or from the right. Fences and the like are left out
// on that side.
struct Mouth {
    float From = 0, To = 0;  // where the mouth begins and ends, as fractions of the track's length
    bool IsLeft = false;     // whether the other road comes from the left

    static void Describe(auto& type) {
        type.Field("From", &Mouth::From);
        type.Field("To", &Mouth::To);
        type.Field("IsLeft", &Mouth::IsLeft);
    }
};
// Reads the mouths from the track's record. There, each segment that belongs to a mouth has the property "openSide",
// with the value "left" or "right".
std::vector<Mouth> MouthsOf(const Track& track);

}  // namespace vexa
