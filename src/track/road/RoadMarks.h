#pragma once

#include <string>
#include <vector>

#include "engine/shapes/Mesh.h"
#include "engine/shapes/Spline.h"
#include "track/build/GeneratorBase.h"

namespace vexa {

struct RoadLayer;

// Paints the road: a box and a number for each car on the grid, an arrow before each corner, and the sponsors' names.
class RoadMarks : public GeneratorBase {
public:
    std::string Color = "line";
    std::string NameColor = "line";
    std::vector<std::string> Names;  // painted on long straights, one on each; after them come the theme's sponsors
    float NameLength = 5;            // metres along the road; the letters are stretched, so that a driver can read them
    float CornerRadius = 120;        // metres: the radius of the widest bend that arrows announce

    void Execute(Track& track) override;
    bool IsForEditor() const override { return false; }

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("Color", &RoadMarks::Color);
        type.Field("NameColor", &RoadMarks::NameColor);
        type.Field("Names", &RoadMarks::Names);
        type.Field("NameLength", &RoadMarks::NameLength);
        type.Field("CornerRadius", &RoadMarks::CornerRadius);
    }

private:
    // A cross-section of the road. The road is built of short straight pieces, each from one cut to the next.
    struct Cut {
        SplineFrame Frame;
        float Distance;  // along the road
    };
    void FindCuts(const Spline& center);
    // The middle of the road at this fraction of its length.
    SplineFrame FrameOnRoad(float fraction) const;
    // Lays a flat shape on the road, `along` metres from its beginning and `right` metres from its middle.
    void Paint(Track& track, const Mesh& shape, const std::string& color, float along, float right) const;
    void PaintGrid(Track& track) const;
    // One dash of the centre line. A gap of the same length follows it.
    struct Dash {
        float From, Length;  // metres along the road
    };
    // The dash at the place `along`. If there is a gap at this place, returns the dash before the gap.
    Dash DashAt(const Track& track, const RoadLayer& line, float along) const;
    // Whether an object lies flat on the road between these places, in metres along the road. Paint would show through
    // the object.
    bool IsCovered(const Track& track, float from, float to) const;
    // Hides the dash that begins at `from` under the colour of the road.
    void PaintOverDash(Track& track, const RoadLayer& line, float from) const;
    // Paints the name close to `wanted`, a place in metres along the road. The name lies in a gap of the centre line.
    // The dashes before and after the gap are hidden, so that they don't seem to touch the name. The closest gap where
    // nothing lies on the road is taken; without one, nothing is painted.
    void PaintName(Track& track, const std::string& name, float wanted) const;
    // Paints an arrow close to `wanted`. The arrow takes the place of a dash, which is hidden.
    void PaintArrow(Track& track, bool toLeft, float wanted) const;
    // Paints an arrow before each corner, and a name in the middle of each long straight.
    void PaintArrowsAndNames(Track& track) const;

    std::vector<Cut> _cuts;
    // The sum of the straight lines from cut to cut. It is a little less than the road's real length. The dashes of the
    // centre line are measured along these lines.
    float _dashedLength = 0;
};

}  // namespace vexa
