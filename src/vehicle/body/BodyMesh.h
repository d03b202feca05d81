#pragma once

#include "engine/shapes/Mesh.h"
#include "vehicle/body/BodySkin.h"
#include "vehicle/body/CarUse.h"

namespace vexa {

// In place of a point's Uv: the skin then finds the point's place in the texture.
inline constexpr Vector2 UvOfSkin{-1, -1};

struct BodyPoint {
    Vector3 At;
    Vector2 Uv = UvOfSkin;  // place in the texture
    float Shade = 1;        // brightness
};

// Values of `bothSides`: whether the same also stands on the left, as a mirror image.
inline constexpr bool BothSides = true, OneSide = false;

// Gathers a car's triangles by what they are made of. What stands on both sides is added on the right only, and
// mirrored in the end.
class BodyMesh {
public:
    BodyMesh(const BodySkin& skin, int detail) : Skin(skin), Detail(detail) {}

    const BodySkin& Skin;
    const int Detail;  // 0 is the finest

    // Adds a grid of points as seen from outside the car: columns go to the right, rows go up.
    template <class PointAt>
    void AddGrid(BodyLook look, bool bothSides, int rows, int columns, const PointAt& pointAt);
    // The piece takes the colour of `look`; its own colours only darken that.
    void AddMesh(BodyLook look, bool bothSides, const engine::Mesh& piece, const engine::Matrix4& place);

    // The whole car but the tail lamps and the helmet, whose colours change apart from the rest.
    engine::Mesh Body() const { return Finish(_body); }
    // The tail lamps, which brighten when the car brakes.
    engine::Mesh TailLamps() const { return Finish(_tailLamps); }
    // The helmet, in white for the driver's colours.
    engine::Mesh Helmet() const { return Finish(_helmet); }
    engine::Mesh HelmetStripe() const { return Finish(_helmetStripe); }

private:
    struct Piece {
        engine::Mesh Half, Whole;  // Half is mirrored in the end, Whole is not
    };

    Piece& PieceOf(BodyLook look);
    engine::Mesh& Begin(BodyLook look, bool bothSides);
    engine::Vertex Paint(BodyLook look, const BodyPoint& point) const;
    void AddQuad(engine::Mesh& mesh, std::uint32_t first, std::uint32_t columns);
    static engine::Mesh Finish(const Piece& piece);

    Piece _body, _tailLamps, _helmet, _helmetStripe;
};

template <class PointAt>
void BodyMesh::AddGrid(BodyLook look, bool bothSides, int rows, int columns, const PointAt& pointAt) {
    engine::Mesh& mesh = Begin(look, bothSides);
    const auto first = static_cast<std::uint32_t>(mesh.Vertices.size());
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            const BodyPoint point = pointAt(row, column);
            mesh.Add(Paint(look, point));
        }
    const auto wide = static_cast<std::uint32_t>(columns);
    for (std::uint32_t row = 0; row + 1 < static_cast<std::uint32_t>(rows); ++row)
        for (std::uint32_t column = 0; column + 1 < wide; ++column) AddQuad(mesh, first + row * wide + column, wide);
}

void AddShell(BodyMesh& body);
void AddArches(BodyMesh& body);
void AddCabin(BodyMesh& body);
void AddCrew(BodyMesh& body, CarUse use);  // the seats and the driver
// In a race the driver's helmet moves with the camera. For a view from behind it sits low and far back, or the roof
// would hide it. This is the way from there to its place for a view from the side.
Vector3 RiseOfDriver(const BodySkin& skin);
void AddPlate(BodyMesh& body, const BodyPlate& plate);
void AddBlock(BodyMesh& body, const BodyBlock& block);
void AddTube(BodyMesh& body, const BodyTube& tube);
void AddFittings(BodyMesh& body);                       // all plates, blocks and tubes of the design, doors, exhausts
void AddNumber(BodyMesh& body, std::string_view text);  // the letters on the number plates

}  // namespace vexa
