#pragma once

#include <memory>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace engine {

// A point that a spline goes through. Handles are positions, not offsets.
struct Knot {
    Vector3 Position, InHandle, OutHandle;
    float Twist = 0;  // bank in degrees; positive lowers the right side

    static void Describe(auto& type) {
        type.Field("Position", "P", &Knot::Position);
        type.Field("InHandle", "I", &Knot::InHandle);
        type.Field("OutHandle", "O", &Knot::OutHandle);
        type.Field("Twist", "T", &Knot::Twist);
    }
};

// A place on a spline, with the three directions of a cross-section there.
struct SplineFrame {
    Vector3 Position, Forward{0, 0, 1}, Right{1, 0, 0}, Up{0, 1, 0};
    float Twist = 0;
    float Radius = 0;  // of the curve seen from above, in metres; positive turns right, 0 is straight
};

struct SplinePoint {
    Vector3 Position;
    Vector3 Ahead;       // a metre further, in the spline's direction there
    float Fraction = 0;  // share of the spline's length up to here
    float Distance = 0;  // metres from the point that was asked for
};

// A cubic curve through knots. The curve from one knot to the next is called a piece. A knot may also belong to other
// things, such as the segments of a track: when they move the knot, the curve changes, too. Call ComputeLength after
// each change. The functions below it use what it has measured.
class Spline {
public:
    std::vector<std::shared_ptr<Knot>> Knots;
    bool Closed = false;

    Knot& Add(Vector3 position, Vector3 inHandle, Vector3 outHandle, float twist = 0);
    bool Has(const std::shared_ptr<Knot>& knot) const;

    float ComputeLength();
    float Length() const { return _length; }
    // The place at a fraction of the length. Closed splines go round: 1.25 is 0.25. Open ones stop at their ends.
    Vector3 At(float fraction) const;
    SplineFrame FrameAt(float fraction) const;
    // A piece's start, as a fraction of the length.
    float StartOf(std::size_t piece) const;
    // The place on the spline that is nearest to the point. Each refinement finds it 16 times more exactly.
    SplinePoint Nearest(Vector3 point, int refinements = 4) const;
    // A spline that runs beside this one: to the right for a positive distance, to the left for a negative one. With
    // `centred`, it runs only half as far away. Then the two outlines to the right and to the left lie `distance`
    // apart.
    Spline Outline(float distance, bool centred = false) const;

    static void Describe(auto& type) {
        type.Field("Knots", &Spline::Knots);
        type.Field("Closed", &Spline::Closed);
    }

private:
    struct Sample {
        Vector3 Position;
        float Distance;  // metres from the spline's start
    };
    // Which piece, and where in it (0..1).
    struct Place {
        std::size_t Piece = 0;
        float T = 0;
    };
    std::size_t Pieces() const;
    Place PlaceAt(float fraction) const;
    Vector3 Point(Place place) const;
    // The first and the second derivative of Point.
    Vector3 Slope(Place place) const;
    Vector3 Bend(Place place) const;

    // Points along the spline: first its start, then the same number of points for each piece.
    std::vector<Sample> _samples;
    float _length = 0;
};

// Splines that belong together, such as a road's centre line and its edges.
class SplineShape : public Component {
public:
    std::vector<Spline> Splines;

    // The length of the first spline.
    float Length() const { return Splines.empty() ? 0 : Splines.front().Length(); }

    void OnCreated() override;

    static void Describe(auto& type) { type.Field("Splines", &SplineShape::Splines); }
};

}  // namespace engine
