#pragma once

#include "engine/shapes/Mesh.h"
#include "vehicle/body/BodySkin.h"
#include "vehicle/body/CarUse.h"

namespace vexa {

// A car's paint is a picture that is wrapped round its body. The Uv of a point is the spot of the picture that paints
// it. UvOfSkin stands for the spot that BodySkin finds for the point.
inline constexpr Vector2 UvOfSkin{-1, -1};

struct BodyPoint {
    Vector3 At;
    Vector2 Uv = UvOfSkin;
    float Shade = 1;  // brightness
};

// Values of `bothSides` below. With BothSides a piece is added on the car's right, and its mirror image on the left.
inline constexpr bool BothSides = true, OneSide = false;

// Gathers the triangles of a car's body. The functions at the end of this file add its pieces one after the other. Each
// piece has a look, which says what it is made of.
class BodyMesh {
public:
    BodyMesh(const BodySkin& skin, int detail) : Skin(skin), Detail(detail) {}

    const BodySkin& Skin;  // the shape of the body
    const int Detail;      // 0 is the finest

    // Adds a piece that is a grid of points, as seen from outside the car: columns go to the right, rows go up.
    // `pointAt(row, column)` returns a BodyPoint.
    template <class PointAt>
    void AddGrid(BodyLook look, bool bothSides, int rows, int columns, const PointAt& pointAt);
    // Adds a piece that is a mesh already. It takes the colour of `look`; its own colours only darken that.
    void AddMesh(BodyLook look, bool bothSides, const engine::Mesh& piece, const engine::Matrix4& place);

    // The whole car but the tail lamps and the helmet, whose colours change apart from the rest.
    engine::Mesh Body() const { return Finish(_body); }
    // The tail lamps, which brighten when the car brakes.
    engine::Mesh TailLamps() const { return Finish(_tailLamps); }
    // The helmet and the stripe on it. Both are white here, and are later tinted in the driver's own colours.
    engine::Mesh Helmet() const { return Finish(_helmet); }
    engine::Mesh HelmetStripe() const { return Finish(_helmetStripe); }

private:
    // Pieces that end up in one mesh.
    struct Group {
        engine::Mesh BothSides;  // holds only the car's right side; Finish adds its mirror image on the left
        engine::Mesh OneSide;    // stays as it is
    };

    Group& GroupOf(BodyLook look);
    // Begins a new piece with this look. Returns the mesh to which its points and triangles are to be added.
    engine::Mesh& Begin(BodyLook look, bool bothSides);
    engine::Vertex Paint(BodyLook look, const BodyPoint& point) const;
    void AddQuad(engine::Mesh& mesh, std::uint32_t first, std::uint32_t columns);
    static engine::Mesh Finish(const Group& group);

    Group _body, _tailLamps, _helmet, _helmetStripe;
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
// In a race, the driver's helmet has two places. While the camera is behind the car, the helmet is low and far back, so
// that it shows in the rear window. While the camera is beside the car, the helmet is higher. This returns the way from
// the first place to the second.
Vector3 RiseOfDriver(const BodySkin& skin);
void AddPlate(BodyMesh& body, const BodyPlate& plate);
void AddBlock(BodyMesh& body, const BodyBlock& block);
void AddTube(BodyMesh& body, const BodyTube& tube);
// Adds the doors, the boot lid and the exhausts, and then all plates, blocks and tubes of the car's design.
void AddFittings(BodyMesh& body);
void AddNumber(BodyMesh& body, std::string_view text);  // the letters on the number plates

}  // namespace vexa
