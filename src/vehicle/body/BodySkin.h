#pragma once

#include <array>
#include <vector>

#include "vehicle/body/CarBodyDesign.h"

namespace vexa {

// The number of meshes that a car has: a fine one for near, one for the middle distance, a coarse one for far.
inline constexpr int CarDetails = 3;

// The hollow below the windows, for the people's legs and seats.
struct BodyWell {
    float Back = 0, Front = 0;  // z
    float Half = 0, Floor = 0;  // half its width, and the height of its floor
};

// The outer skin of a car's body. It tells where its points are, so that lamps, door gaps and other things on the body
// can follow its shape.
class BodySkin {
public:
    explicit BodySkin(const CarValues& values);

    const CarBodyDesign& Design() const { return _design; }
    // The z of the body's ends and of its axles. A point of the line Shoulder holds z and height, as X and Y.
    float NoseEnd() const { return _design.Shoulder.back().X; }
    float TailEnd() const { return _design.Shoulder.front().X; }
    float FrontAxle() const { return _frontAxle; }
    float RearAxle() const { return _rearAxle; }

    float ArchRadius() const { return _archRadius; }
    float WheelRadius() const { return _wheelRadius; }

    // The heights of the skin's edges, from 0 at the sill to 1 at the shoulder.
    const std::vector<float>& Rows(int detail) const { return _rows[static_cast<std::size_t>(detail)]; }
    float HalfWidthAt(float z) const;
    // The body isn't equally wide at all heights. Returns its width at the height `y`, as a share of HalfWidthAt(z).
    float WidthShare(float z, float y) const;
    // These return heights above the ground. The shoulder is the edge between flank and deck. The deck is the body's
    // upper side, on which the cabin stands.
    float BottomAt(float z) const;
    float ShoulderAt(float z) const;
    float DeckAt(float x, float z) const;
    // The upper edge of the windows. It is an arch: higher in the car's middle than at its sides.
    float RoofEdgeAt(float x, float z) const;
    // The top of the roof, which lies on the windows' upper edge like a plate.
    float RoofAt(float x, float z) const;
    // The deck is nearly level in the middle, and falls from a fold on each side to the shoulder. This is how far the
    // fold is from the car's middle: 0 would be the middle, and 1 the shoulder.
    static constexpr float DeckFold = 0.55f;
    // The deck has a hole over the well. This is how far the hole reaches from the car's middle, measured like
    // DeckFold. Under a roof the hole is wide, so that the doors hide little of the driver. A roadster has a narrower
    // hole, since its hoops stand on the deck beside the hole.
    float HoleShare() const { return _design.Cabin.IsRoadster ? 0.55f : 0.8f; }
    const BodyWell& Well() const { return _well; }

    // Returns the point that lies `out` metres in front of the skin at the place `at`. What the two coordinates of `at`
    // mean depends on the side:
    // - nose and tail: the way along the skin from the car's middle, in metres, and the height. The way is negative on
    //   the left, and may lead on around the corner of the car.
    // - flank: z and height
    // - deck and roof: x and z
    Vector3 On(BodySide side, Vector2 at, float out) const;
    // Returns where a side of the skin has edges, as values of the first coordinate that `On` takes for this side.
    std::vector<float> EdgesAlong(BodySide side) const;
    // Returns where a side of the skin has edges, as values of the second coordinate that `On` takes for this side. On
    // a flank, the height of an edge changes along the car: the heights are those at the place `at`.
    std::vector<float> EdgesAcross(BodySide side, Vector2 at) const;

    // The body is first built as a block whose nose and tail are upright and flat. For a point of this block, returns
    // where it lies on the real body, whose nose and tail are raked and bowed.
    Vector3 Bend(Vector3 point) const;
    // A car's paint is a picture that is wrapped round its body. These return the spot of the picture that paints a
    // point of the real body, as Bend returns it.
    Vector2 UvAt(Vector3 point) const;      // for flanks and deck
    Vector2 FaceUvAt(Vector3 point) const;  // for nose and tail
    Vector2 RoofUvAt(Vector3 point) const;
    // The reverse of UvAt, for the flanks: z and height of the point that this spot of the picture paints.
    Vector2 FlankAt(Vector2 uv) const;
    // A spot of the picture that shows this paint, whatever pattern the player has chosen.
    static Vector2 PlainUv(BodyLook paint);
    // The spot that paints the same point of the car's other side.
    static Vector2 MirroredUv(Vector2 uv);

private:
    // A point on the way around nose or tail, from the middle past the corner.
    struct FaceStep {
        Vector2 At, Out;  // x and z, and the outward direction there
        float Along = 0;  // metres from the middle
    };
    std::vector<FaceStep> FacePath(float side) const;  // `side` is 1 for the nose and -1 for the tail
    std::vector<float> MakeRows(int detail) const;
    BodyWell MakeWell() const;
    // `aside` is measured along the path, negative on the left.
    Vector3 OnFace(const std::vector<FaceStep>& path, float aside, float height, float out) const;
    // The column of the picture that paints the skin at `z`.
    float PictureColumn(float z) const;
    // The row of the picture that paints a point of the deck, counted from the row of the deck's middle.
    float DeckRow(float x, float z) const;
    // How far `y` lies below the shoulder: 0 at the shoulder, 1 at the sill.
    float BelowShoulder(float y, float z) const;

    const CarBodyDesign& _design;
    float _frontAxle, _rearAxle, _wheelRadius, _archRadius, _widest;
    std::array<std::vector<float>, CarDetails> _rows;
    std::vector<FaceStep> _nosePath, _tailPath;
    BodyWell _well;
};

// The value at x of a line through points that are sorted by their first coordinate.
float LineAt(const std::vector<Vector2>& line, float x);

}  // namespace vexa
