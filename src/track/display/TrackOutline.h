#pragma once

#include "engine/ui/Graphic.h"
#include "gamedata/tracks/TrackData.h"

namespace vexa {

// A track's course from above, as a line that fills its rectangle.
class TrackOutline : public Graphic {
public:
    float Thickness = 7;

    void SetTrack(const TrackData& track);
    float Length() const { return _length; }  // of the course, in metres

    static void Describe(auto& type) {
        Graphic::Describe(type);
        type.Field("Thickness", &TrackOutline::Thickness);
    }

protected:
    void Paint(Painter& painter, Vector2 size) override;

private:
    std::vector<Vector2> _course;  // within a square of 1 about the middle
    float _length = 0;
};

}  // namespace vexa
