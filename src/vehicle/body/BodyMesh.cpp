#include "vehicle/body/BodyMesh.h"

#include <algorithm>

namespace vexa {

using namespace engine;

namespace {

struct LookRow {
    const char* Material;
    Color Tone;  // {} is white. Rows with "paint" don't use it: a picture gives them their colour
};
// In the order of BodyLook.
const LookRow Looks[] = {
    {"paint", {}},                          // Paint
    {"paint", {}},                          // Second
    {"paint", {}},                          // Third
    {"surface", Color::Hex("#2A2B31")},     // Trim
    {"surface", Color::Hex("#121317")},     // Dark
    {"metal", Color::Hex("#D5D8DD")},       // Metal
    {"car-window", Color::Hex("#728192")},  // Glass
    {"car-lamp", Color::Hex("#FFF0CE")},    // Lamp
    {"car-lamp", Color::Hex("#FF9A2E")},    // Amber
    {"car-lamp", Color::Hex("#FF2A1C")},    // TailLamp
    {"surface", Color::Hex("#F1EFE8")},     // White
    {"paint", {}},                          // Gap
    {"car-driver", {}},                     // Helmet
    {"car-driver", {}},                     // HelmetStripe
    {"car-pane", Color::Hex("#728192")},    // Pane
    {"surface", Color::Hex("#F0DCBE")},     // Seat
    {"car-lamp", Color::Hex("#2FD6F2")},    // Neon
};

constexpr float SmoothBelow = 44;  // degrees: faces that meet at a smaller angle look round

// The gap between two panels is painted, too. It looks dark by the Shade of its points.
bool IsPainted(BodyLook look) { return look <= BodyLook::Third || look == BodyLook::Gap; }

// A car's paint is a picture that is wrapped round its body. Returns the spot of the picture that colours `point`.
Vector2 UvOf(BodyLook look, const BodyPoint& point, const BodySkin& skin) {
    const bool hasPlainPaint = look == BodyLook::Second || look == BodyLook::Third;
    if (hasPlainPaint) return BodySkin::PlainUv(look);
    const bool skinFindsSpot = point.Uv.X < 0;  // true for UvOfSkin, which is {-1, -1}
    return skinFindsSpot ? skin.UvAt(point.At) : point.Uv;
}

}  // namespace

BodyMesh::Group& BodyMesh::GroupOf(BodyLook look) {
    switch (look) {
        case BodyLook::TailLamp:
            return _tailLamps;
        case BodyLook::Helmet:
            return _helmet;
        case BodyLook::HelmetStripe:
            return _helmetStripe;
        default:
            return _body;
    }
}

Mesh& BodyMesh::Begin(BodyLook look, bool bothSides) {
    Group& group = GroupOf(look);
    Mesh& mesh = bothSides ? group.BothSides : group.OneSide;
    mesh.Begin(Looks[static_cast<std::size_t>(look)].Material);
    return mesh;
}

Vertex BodyMesh::Paint(BodyLook look, const BodyPoint& point) const {
    Vertex vertex{point.At, {}, 0xffffffff, point.Uv};
    Color tone = Looks[static_cast<std::size_t>(look)].Tone;
    if (IsPainted(look)) {
        vertex.Uv = UvOf(look, point, Skin);
        // Less sky reaches the lower parts.
        const float shade = MapToClamped(point.At.Y, Skin.Design().Floor, Skin.Design().Floor + 0.35f, 0.8f, 1);
        tone = {shade, shade, shade, 1};
    }
    const auto shaded = [&](float channel) { return std::min(channel * point.Shade, 1.0f); };
    vertex.Color = PackColor({shaded(tone.R), shaded(tone.G), shaded(tone.B), 1});
    return vertex;
}

// Fills one field of a grid of points with two triangles. `first` is the field's lower left corner, and `columns` the
// number of points in a row.
void BodyMesh::AddQuad(Mesh& mesh, std::uint32_t first, std::uint32_t columns) {
    const std::uint32_t upperLeft = first + columns, upperRight = first + columns + 1, lowerRight = first + 1;
    const auto add = [&](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        const Vector3 at = mesh.Vertices[a].Position;
        const Vector3 area = Cross(mesh.Vertices[b].Position - at, mesh.Vertices[c].Position - at);
        const bool isFlat = Dot(area, area) <= 1e-12f;  // two of its corners are one point
        if (!isFlat) mesh.Triangle(a, b, c);
    };
    add(first, upperLeft, upperRight);
    add(first, upperRight, lowerRight);
}

void BodyMesh::AddMesh(BodyLook look, bool bothSides, const Mesh& piece, const Matrix4& place) {
    Mesh& mesh = Begin(look, bothSides);
    const auto base = static_cast<std::uint32_t>(mesh.Vertices.size());
    for (const Vertex& vertex : piece.Vertices) {
        // The piece's own colours only darken the colour of the look. White leaves it as it is.
        const float shade = static_cast<float>(vertex.Color & 0xff) / 255;
        mesh.Add(Paint(look, {place.Point(vertex.Position), BodySkin::PlainUv(look), shade}));
    }
    for (std::size_t i = 0; i < piece.Indices.size(); i += 3)
        mesh.Triangle(base + piece.Indices[i], base + piece.Indices[i + 1], base + piece.Indices[i + 2]);
}

Mesh BodyMesh::Finish(const Group& group) {
    Mesh made = group.OneSide;
    made.Append(group.BothSides, {});
    // The pieces on both sides come once more, as their mirror image on the car's left.
    const std::size_t firstMirrored = made.Vertices.size();
    made.Append(group.BothSides, Matrix4::Transform({}, {}, {-1, 1, 1}));
    for (std::size_t i = firstMirrored; i < made.Vertices.size(); ++i)
        made.Vertices[i].Uv = BodySkin::MirroredUv(made.Vertices[i].Uv);
    made.MergeParts();
    made.RecomputeNormals(SmoothBelow);

    // Sheet metal is never quite flat: light runs over it instead of filling it at once. So the normals lean outwards.
    constexpr float Bulge = 0.16f;
    const Bounds size = made.GetBounds();
    const Vector3 middle = size.Center();
    const Vector3 reach = size.Size() * 0.5f + Vector3::One * 0.01f;  // above 0 even for a flat piece
    for (Vertex& vertex : made.Vertices) {
        const Vector3 off = vertex.Position - middle;
        vertex.Normal = Normalized(vertex.Normal + Vector3{off.X / reach.X, off.Y / reach.Y, off.Z / reach.Z} * Bulge);
    }
    return made;
}

}  // namespace vexa
