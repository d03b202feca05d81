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
    // A cross-section of the road. Between two cuts the road runs straight.
    struct Cut {
        SplineFrame Frame;
        float Distance;  // along the road
    };
    void FindCuts(const Spline& center);
    SplineFrame FrameOnRoad(float fraction) const;
    // Lays a flat shape on the road, `along` metres from its beginning and `right` metres from its middle.
    void Paint(Track& track, const Mesh& shape, const std::string& color, float along, float right) const;
    void PaintGrid(Track& track) const;
    // One dash of the centre line. A gap of the same length follows it.
    struct Dash {
        float From, Length;  // metres along the road
    };
    // The dash that the place lies on, or in whose gap it lies.
    Dash DashAt(const Track& track, const RoadLayer& line, float along) const;
    // Hides a dash under the colour of the road, to make room for a name or an arrow.
    void PaintOverDash(Track& track, const RoadLayer& line, float from) const;
    // `wanted` is in metres along the road. PaintName moves the name from there into a gap of the centre line close
    // by, and PaintArrow puts the arrow in the place of a dash close by.
    void PaintName(Track& track, const std::string& name, float wanted) const;
    void PaintArrow(Track& track, bool toLeft, float wanted) const;
    // Paints an arrow before each corner, and a name in the middle of each long straight.
    void PaintBeforeCorners(Track& track) const;

    std::vector<Cut> _cuts;
    // The length of the road in straight lines from cut to cut, which is a little less than its real length. The dashes
    // of the centre line are measured in this way.
    float _dashedLength = 0;
};

}  // namespace vexa
