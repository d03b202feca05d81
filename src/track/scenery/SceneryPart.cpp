#include "track/scenery/SceneryPart.h"

#include <algorithm>
#include <map>

#include "engine/graphics/Shapes.h"
#include "engine/shapes/Lettering.h"
#include "engine/shapes/Polygon.h"
#include "track/build/TrackBuilder.h"

namespace vexa {

namespace {

struct Paint {
    std::uint32_t Side, Top;
    std::uint32_t For(Vector3 normal) const { return normal.Y > 0.5f ? Top : Side; }
};

void AddFace(Mesh& mesh, Vector3 a, Vector3 b, Vector3 c, const Paint& paint) {
    const Vector3 normal = Cross(b - a, c - a);
    if (Dot(normal, normal) < 1e-10f) return;
    const Vector3 unit = Normalized(normal);
    const std::uint32_t color = paint.For(unit);
    const std::uint32_t first = mesh.Add({a, unit, color, {}});
    mesh.Add({b, unit, color, {}});
    mesh.Add({c, unit, color, {}});
    mesh.Triangle(first, first + 1, first + 2);
}

void AddQuad(Mesh& mesh, Vector3 a, Vector3 b, Vector3 c, Vector3 d, const Paint& paint) {
    const Vector3 normal = Cross(c - a, d - b);
    if (Dot(normal, normal) < 1e-10f) return;
    const bool isTriangle =
        Distance(a, b) < 1e-4f || Distance(b, c) < 1e-4f || Distance(c, d) < 1e-4f || Distance(d, a) < 1e-4f;
    if (!isTriangle) return mesh.Quad(a, b, c, d, paint.For(Normalized(normal)));
    // One of these two has no area, and AddFace leaves it out.
    AddFace(mesh, a, b, c, paint);
    AddFace(mesh, a, c, d, paint);
}

// The rings of the far shape, as indices into the profile: those that lie nearly in line with their neighbours are left
// out.
std::vector<std::size_t> FarRings(const SceneryPart& part) {
    const std::vector<Vector2>& profile = part.Profile;
    const float wide = std::max(part.Size.X, part.Size.Z);
    // Metres by which a ring may lie off the line between its neighbours. A slim part, such as a spectator's head, gets
    // less, or it would lose its form.
    const float unseen = std::min(0.12f, std::ranges::max(profile, {}, &Vector2::X).X * wide * 0.4f);
    const auto metres = [&](Vector2 way) { return Vector3{way.X * wide, way.Y * part.Size.Y, 0}; };
    std::vector<std::size_t> kept;
    for (std::size_t i = 0; i < profile.size(); ++i) {
        if (i > 0 && i + 1 < profile.size()) {
            const Vector2 before = profile[kept.back()];
            const Vector3 line = metres(profile[i + 1] - before), toRing = metres(profile[i] - before);
            if (Length(Cross(line, toRing)) < unseen * Length(line)) continue;
        }
        kept.push_back(i);
    }
    return kept;
}

// Adds a ring for each point of the profile, and the faces between the rings. A ring of the near shape has
// `part.Sides` corners. The far shape keeps only some of the rings, and `corners` of their corners, and so lies within
// the near shape.
void AddLathe(Mesh& mesh, const SceneryPart& part, bool far, std::size_t corners, const Paint& paint, Random& random) {
    const int sides = std::clamp(part.Sides, 3, 48);
    const std::vector<std::size_t> farRings = far ? FarRings(part) : std::vector<std::size_t>();
    std::vector<std::vector<Vector3>> rings;
    for (std::size_t level = 0; level < part.Profile.size(); ++level) {
        const Vector2 point = part.Profile[level];
        std::vector<Vector3> ring;
        for (int i = 0; i < sides; ++i) {
            const float angle = 2 * Pi * static_cast<float>(i) / static_cast<float>(sides);
            // A point on the axis doesn't stray: all its corners are one.
            const float radius = point.X > 0 ? point.X + random.Range(-part.Jitter, part.Jitter) : 0;
            const float height = point.Y + (point.X > 0 ? random.Range(-part.Jitter, part.Jitter) : 0);
            ring.push_back(Vector3{std::sin(angle) * radius, height, std::cos(angle) * radius} * part.Size);
        }
        // A ring that is left out has used up its random numbers all the same: so the next ones stray as in the near
        // shape.
        if (far && !std::ranges::binary_search(farRings, level)) continue;
        if (corners < ring.size()) {
            // Keeps `corners` of the ring's corners, evenly spread.
            for (std::size_t i = 0; i < corners; ++i) ring[i] = ring[(i * ring.size() + corners / 2) / corners];
            ring.resize(corners);
        }
        rings.push_back(std::move(ring));
    }
    for (std::size_t level = 0; level + 1 < rings.size(); ++level)
        for (std::size_t i = 0; i < rings[level].size(); ++i) {
            const std::size_t next = (i + 1) % rings[level].size();
            AddQuad(mesh, rings[level][next], rings[level + 1][next], rings[level + 1][i], rings[level][i], paint);
        }
}

// A ball of twenty faces with every corner pushed about. With six sides or more, each face is cut into four. The far
// shape may have fewer `sides` than the part, but its corners are some of the near shape's.
void AddBlob(Mesh& mesh, const SceneryPart& part, int sides, const Paint& paint, Random& random) {
    const bool isPlain = sides < 6, isPlainNearby = part.Sides < 6;
    const float g = 1.618034f;  // the golden ratio: by it, these corners make twenty equal faces
    std::vector<Vector3> corners{{-1, g, 0},  {1, g, 0},  {-1, -g, 0}, {1, -g, 0}, {0, -1, g},  {0, 1, g},
                                 {0, -1, -g}, {0, 1, -g}, {g, 0, -1},  {g, 0, 1},  {-g, 0, -1}, {-g, 0, 1}};
    constexpr int faces[20][3] = {{0, 11, 5},  {0, 5, 1},  {0, 1, 7},  {0, 7, 10}, {0, 10, 11}, {1, 5, 9}, {5, 11, 4},
                                  {11, 10, 2}, {10, 7, 6}, {7, 1, 8},  {3, 9, 4},  {3, 4, 2},   {3, 2, 6}, {3, 6, 8},
                                  {3, 8, 9},   {4, 9, 5},  {2, 4, 11}, {6, 2, 10}, {8, 6, 7},   {9, 8, 1}};
    // A plain ball is turned until a corner is on top: with an edge there it would look flat like a slab.
    if (isPlainNearby)
        for (Vector3& corner : corners)
            corner = {corner.X * g + corner.Y, corner.Y * g - corner.X, corner.Z * std::sqrt(1 + g * g)};
    for (Vector3& corner : corners) corner = Normalized(corner) * (0.5f + random.Range(-part.Jitter, part.Jitter));
    std::map<std::pair<int, int>, Vector3> middles;
    const auto middle = [&](int a, int b) {
        const auto [entry, isNew] = middles.try_emplace(std::minmax(a, b));
        if (isNew)
            entry->second = Normalized(corners[static_cast<std::size_t>(a)] + corners[static_cast<std::size_t>(b)]) *
                            (0.5f + random.Range(-part.Jitter, part.Jitter));
        return entry->second;
    };
    const auto add = [&](Vector3 a, Vector3 b, Vector3 c) {
        a = a * part.Size, b = b * part.Size, c = c * part.Size;
        const bool looksInwards = Dot(Cross(b - a, c - a), a + b + c) < 0;
        if (looksInwards) std::swap(b, c);
        AddFace(mesh, a, b, c, paint);
    };
    for (const auto& face : faces) {
        const Vector3 a = corners[static_cast<std::size_t>(face[0])], b = corners[static_cast<std::size_t>(face[1])];
        const Vector3 c = corners[static_cast<std::size_t>(face[2])];
        if (isPlain) {
            add(a, b, c);
            continue;
        }
        const Vector3 ab = middle(face[0], face[1]), bc = middle(face[1], face[2]), ca = middle(face[2], face[0]);
        add(a, ab, ca);
        add(b, bc, ab);
        add(c, ca, bc);
        add(ab, bc, ca);
    }
}

// The front, the back, and the rim between them.
void AddSlab(Mesh& mesh, const SceneryPart& part, const Paint& paint) {
    std::vector<Vector2> outline;
    for (const Vector2 point : part.Profile) outline.push_back(point * Vector2{part.Size.X, part.Size.Y});
    const Mesh face = FillPolygons({outline});
    const float half = part.Size.Z / 2;
    for (std::size_t i = 0; i + 2 < face.Indices.size(); i += 3) {
        const auto corner = [&](std::size_t k, float z) {
            const Vector3 p = face.Vertices[face.Indices[i + k]].Position;
            return Vector3{p.X, p.Y, z};
        };
        AddFace(mesh, corner(0, -half), corner(1, -half), corner(2, -half), paint);
        AddFace(mesh, corner(0, half), corner(2, half), corner(1, half), paint);
    }
    float twiceArea = 0;  // of the outline; negative when it runs clockwise
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Vector2 a = outline[i], b = outline[(i + 1) % outline.size()];
        twiceArea += a.X * b.Y - b.X * a.Y;
    }
    for (std::size_t i = 0; i < outline.size(); ++i) {
        Vector2 a = outline[i], b = outline[(i + 1) % outline.size()];
        if (twiceArea > 0) std::swap(a, b);
        AddQuad(mesh, {a.X, a.Y, -half}, {a.X, a.Y, half}, {b.X, b.Y, half}, {b.X, b.Y, -half}, paint);
    }
}

// Two faces of cloth. For the shader that waves them, the Uv of each corner holds its distance from the pole, and 1 or
// -1 for its face.
void AddFlag(Mesh& mesh, const SceneryPart& part, const Paint& paint) {
    constexpr int Folds = 6;  // pieces of cloth from the pole to the flag's end
    // The profile is the cloth's free end. A row of corners leads from the pole to each point of the profile.
    const auto rows = static_cast<int>(part.Profile.size());
    const auto corner = [&](int column, int row, float side) {
        const float out = static_cast<float>(column) / Folds;
        const Vector2 atPole{0, part.Size.Y * static_cast<float>(row) / static_cast<float>(rows - 1)};
        const Vector2 at = atPole + (part.Profile[static_cast<std::size_t>(row)] - atPole) * out;
        return mesh.Add({{at.X, at.Y, 0}, {0, 0, -side}, paint.Side, {at.X, side}});
    };
    for (const float side : {1.0f, -1.0f})
        for (int column = 0; column < Folds; ++column)
            for (int row = 0; row + 1 < rows; ++row) {
                const std::uint32_t a = corner(column, row, side), b = corner(column, row + 1, side);
                const std::uint32_t c = corner(column + 1, row + 1, side), d = corner(column + 1, row, side);
                // Clockwise, seen from that side.
                mesh.Triangle(a, side > 0 ? b : c, side > 0 ? c : b);
                mesh.Triangle(a, side > 0 ? c : d, side > 0 ? d : c);
            }
}

void AddText(Mesh& mesh, const SceneryPart& part, const TrackBuilder& theme, const Paint& paint) {
    const std::vector<std::string>& sponsors = theme.Sponsors;
    const bool isSponsor = part.Sponsor > 0 && !sponsors.empty();
    const std::string& text =
        isSponsor ? sponsors[static_cast<std::size_t>(part.Sponsor - 1) % sponsors.size()] : part.Name;
    const Mesh letters = MakeLettering(text);
    Vector3 size = part.Size;  // by which the letters are stretched
    if (part.Widest > 0) {
        const float unstretched = std::max(letters.GetBounds().Size().X, 0.1f);
        size.X = std::min(size.X, part.Widest / unstretched);
    }
    const auto first = static_cast<std::uint32_t>(mesh.Vertices.size());
    for (const Vertex& vertex : letters.Vertices) mesh.Add({vertex.Position * size, vertex.Normal, paint.Side, {}});
    for (std::size_t i = 0; i + 2 < letters.Indices.size(); i += 3)
        mesh.Triangle(first + letters.Indices[i], first + letters.Indices[i + 1], first + letters.Indices[i + 2]);
}

}  // namespace

Mesh MakePart(const SceneryPart& part, const TrackBuilder& theme, bool far, Random& random) {
    // From afar two thirds of the corners will do, but a part keeps four if it has them.
    const int sides = far ? std::max(std::min(part.Sides, 4), part.Sides * 2 / 3) : part.Sides;
    Mesh mesh;
    mesh.Begin(part.Material);
    const Color color = theme.PaletteColor(part.Color);
    const Paint paint{PackColor(color), part.Top.empty() ? PackColor(color) : PackColor(theme.PaletteColor(part.Top))};
    switch (part.Kind) {
        case SceneryPart::Form::Box: {
            Mesh box = MakeBox(part.Size, far ? 0 : part.Bevel, color);
            for (Vertex& vertex : box.Vertices) vertex.Color = paint.For(vertex.Normal);
            for (MeshPart& piece : box.Parts) piece.Material = part.Material;
            return box;
        }
        case SceneryPart::Form::Lathe:
            AddLathe(mesh, part, far, static_cast<std::size_t>(std::max(sides, 3)), paint, random);
            break;
        case SceneryPart::Form::Blob:
            AddBlob(mesh, part, sides, paint, random);
            break;
        case SceneryPart::Form::Flag:
            AddFlag(mesh, part, paint);
            break;
        case SceneryPart::Form::Text:
            AddText(mesh, part, theme, paint);
            break;
        case SceneryPart::Form::Slab:
            AddSlab(mesh, part, paint);
            break;
        case SceneryPart::Form::Model:
            break;  // SceneryModel itself adds the other model
    }
    return mesh;
}

}  // namespace vexa
