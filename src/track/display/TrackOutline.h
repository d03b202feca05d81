#pragma once

#include <memory>
#include <string>

#include "engine/shapes/Spline.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Sprite.h"
#include "gamedata/tracks/TrackData.h"

namespace vexa {

// A track's course from above, as a line that fills its rectangle, with the start across it. Where the road crosses
// itself, the lower part is interrupted. A loop too small to be read is drawn larger. Where the road forks, both ways
// are shown.
class TrackOutline : public Graphic {
public:
    float Thickness = 7;  // canvas units

    void SetTrack(const TrackData& track);
    float Length() const { return _length; }  // of the course, in metres

    static void Describe(auto& type) {
        Graphic::Describe(type);
        type.Field("Thickness", &TrackOutline::Thickness);
    }

protected:
    void Paint(Painter& painter, Vector2 size) override;

private:
    struct Point {
        Vector2 At;  // to the right and down from the outline's middle; the longer side goes from -0.5 to 0.5
        float Height = 0;
    };
    // Two points of the course, one right above the other.
    struct Crossing {
        std::size_t First = 0, Second = 0;
        bool IsFirstBelow = false;
    };
    using Line = std::vector<Vector2>;  // in canvas units, from the drawing's upper left corner
    // The index of the point of the course that lies `metres` after the first one.
    std::size_t PointAt(float metres) const;
    void PlaceStart(const TrackData& track);
    void FindCrossings();
    // The drawing is a square. `squareSide` is the length of its sides, in canvas units.
    Line DrawnCourse(float squareSide) const;
    // Each of these returns a line of the drawing, written as SpriteLayer::Path.
    std::string RoadPath(const Line& course) const;
    std::string OtherWayPath(const Line& course, float squareSide) const;
    std::string StartPath(const Line& course) const;

    std::vector<Point> _course;
    std::vector<Crossing> _crossings;
    std::size_t _start = 0;  // the point of the course at the start line
    // Where the road forks, a second way leaves the course at the first of these points, and joins it again at the
    // second one. When the road doesn't fork, both are equal.
    std::size_t _otherWayFrom = 0, _otherWayTo = 0;
    float _otherWayAside = 0;  // how far to the right of the course the second way runs, in the unit of Point::At
    std::unique_ptr<engine::Sprite> _drawing;  // made by Paint, and kept while the size stays the same
    float _length = 0;
};

}  // namespace vexa
