#include "engine/shapes/Mesh.h"

#include <bit>
#include <span>
#include <unordered_map>

namespace engine {

namespace {

constexpr std::uint32_t None = ~0u;

struct PositionKey {
    std::uint32_t X, Y, Z;
    explicit PositionKey(Vector3 p) : X(Bits(p.X)), Y(Bits(p.Y)), Z(Bits(p.Z)) {}
    static std::uint32_t Bits(float value) { return std::bit_cast<std::uint32_t>(value + 0.0f); }  // -0 is 0
    bool operator==(const PositionKey&) const = default;
};
struct PositionHash {
    std::size_t operator()(const PositionKey& key) const {
        return (key.X * 73856093u) ^ (key.Y * 19349663u) ^ (key.Z * 83492791u);
    }
};

}  // namespace

void Mesh::Begin(std::string material) {
    if (!Parts.empty() && Parts.back().Material == material) return;
    Parts.push_back({std::move(material), static_cast<std::uint32_t>(Indices.size()), 0});
}

std::uint32_t Mesh::Add(const Vertex& vertex) {
    Vertices.push_back(vertex);
    return static_cast<std::uint32_t>(Vertices.size() - 1);
}

void Mesh::Triangle(std::uint32_t a, std::uint32_t b, std::uint32_t c) {
    if (Parts.empty()) Begin("");
    Indices.insert(Indices.end(), {a, b, c});
    Parts.back().Count += 3;
}

void Mesh::Quad(Vector3 a, Vector3 b, Vector3 c, Vector3 d, std::uint32_t color) {
    const Vector3 normal = Normalized(Cross(c - a, d - b));
    const std::uint32_t first = Add({a, normal, color, {0, 0}});
    Add({b, normal, color, {0, 1}});
    Add({c, normal, color, {1, 1}});
    Add({d, normal, color, {1, 0}});
    Triangle(first, first + 1, first + 2);
    Triangle(first, first + 2, first + 3);
}

void Mesh::Append(const Mesh& other, const Matrix4& place) {
    const auto base = static_cast<std::uint32_t>(Vertices.size());
    // Normals are turned by the inverse transpose of `place`. Each column of that matrix points along the cross product
    // of the two other columns of `place`.
    const auto column = [&](int i) { return Vector3{place.M[i].X, place.M[i].Y, place.M[i].Z}; };
    const Vector3 x = column(0), y = column(1), z = column(2), origin = column(3);
    Vector3 nx = Cross(y, z), ny = Cross(z, x), nz = Cross(x, y);
    const float side = Dot(x, nx) < 0 ? -1.0f : 1.0f;  // -1 when `place` mirrors the mesh
    // When the scale is the same in all directions, normals keep their length of 1 and needn't be normalized again.
    const float length = Length(nx);
    const bool isEven =
        std::abs(Length(ny) - length) < 1e-3f * length && std::abs(Length(nz) - length) < 1e-3f * length;
    const float scale = side / std::max(length, 1e-20f);
    nx *= scale, ny *= scale, nz *= scale;
    Vertices.insert(Vertices.end(), other.Vertices.begin(), other.Vertices.end());
    for (Vertex& vertex : std::span(Vertices).subspan(base)) {
        const Vector3 p = vertex.Position, n = vertex.Normal;
        vertex.Position = x * p.X + y * p.Y + z * p.Z + origin;
        vertex.Normal = nx * n.X + ny * n.Y + nz * n.Z;
    }
    if (!isEven)
        for (Vertex& vertex : std::span(Vertices).subspan(base)) vertex.Normal = Normalized(vertex.Normal);
    for (const MeshPart& part : other.Parts) {
        Begin(part.Material);
        Parts.back().Count += part.Count;
        const auto first = other.Indices.begin() + part.First;
        const std::span added(Indices.insert(Indices.end(), first, first + part.Count), part.Count);
        for (std::uint32_t& index : added) index += base;
        // A mirrored mesh would otherwise show its inside.
        if (side < 0)
            for (std::size_t i = 0; i < added.size(); i += 3) std::swap(added[i + 1], added[i + 2]);
    }
}

void Mesh::MergeParts() {
    if (Parts.size() < 2) return;
    std::vector<std::uint32_t> sorted;
    std::vector<MeshPart> merged;
    sorted.reserve(Indices.size());
    for (std::size_t i = 0; i < Parts.size(); ++i) {
        const auto isAlike = [&](const MeshPart& part) { return part.Material == Parts[i].Material; };
        if (std::ranges::any_of(merged, isAlike)) continue;
        merged.push_back({Parts[i].Material, static_cast<std::uint32_t>(sorted.size()), 0});
        for (std::size_t k = i; k < Parts.size(); ++k) {
            if (!isAlike(Parts[k])) continue;
            const auto first = Indices.begin() + Parts[k].First;
            sorted.insert(sorted.end(), first, first + Parts[k].Count);
            merged.back().Count += Parts[k].Count;
        }
    }
    Indices = std::move(sorted);
    Parts = std::move(merged);
}

// Each entry of `Indices` is a corner of a triangle. This gives for each the next corner at the same position; the last
// one leads back to the first.
static std::vector<std::uint32_t> RingsOfCorners(const Mesh& mesh) {
    std::unordered_map<PositionKey, std::uint32_t, PositionHash> places(mesh.Vertices.size());
    std::vector<std::uint32_t> placeOf;
    for (const Vertex& vertex : mesh.Vertices)
        placeOf.push_back(places.try_emplace(PositionKey(vertex.Position), places.size()).first->second);
    std::vector<std::uint32_t> first(places.size(), None), next(mesh.Indices.size());
    for (std::uint32_t i = 0; i < next.size(); ++i) {
        std::uint32_t& known = first[placeOf[mesh.Indices[i]]];
        next[i] = i;
        if (known == None) known = i;
        std::swap(next[i], next[known]);  // puts the corner into the ring, behind its first one
    }
    return next;
}

void Mesh::RecomputeNormals(float smoothBelowDegrees) {
    std::vector<Vector3> faces, normals;  // `faces` are as long as twice the area: large ones count for more
    for (std::size_t i = 0; i < Indices.size(); i += 3) {
        const Vector3 a = Vertices[Indices[i]].Position;
        faces.push_back(Cross(Vertices[Indices[i + 1]].Position - a, Vertices[Indices[i + 2]].Position - a));
        normals.push_back(Normalized(faces.back()));
    }
    const bool smooth = smoothBelowDegrees > 0;
    const std::vector<std::uint32_t> around = smooth ? RingsOfCorners(*this) : std::vector<std::uint32_t>();

    const float limit = std::cos(smoothBelowDegrees * DegreesToRadians);
    std::vector<Vertex> made;
    made.reserve(Indices.size());
    // An old vertex gets a copy for each different normal that it needs. `lastCopy` gives the newest copy of each old
    // vertex. `copyBefore` gives, for each copy, the copy of the same old vertex that was made before it.
    std::vector<std::uint32_t> lastCopy(Vertices.size(), None), copyBefore;
    for (std::size_t i = 0; i < Indices.size(); ++i) {
        Vector3 sum = faces[i / 3];  // each face has three corners in the list
        for (std::size_t k = smooth ? around[i] : i; k != i; k = around[k])
            if (k / 3 != i / 3 && Dot(normals[k / 3], normals[i / 3]) >= limit) sum += faces[k / 3];
        const Vector3 normal = Normalized(sum);
        std::uint32_t& last = lastCopy[Indices[i]];
        std::uint32_t copy = last;
        while (copy != None && Dot(made[copy].Normal, normal) <= 0.9999f) copy = copyBefore[copy];
        if (copy == None) {
            copyBefore.push_back(last);
            copy = last = static_cast<std::uint32_t>(made.size());
            made.emplace_back(Vertices[Indices[i]]).Normal = normal;
        }
        Indices[i] = copy;
    }
    Vertices = std::move(made);
}

Bounds Mesh::GetBounds() const {
    Bounds bounds;
    for (const Vertex& vertex : Vertices) bounds.Add(vertex.Position);
    return bounds;
}

std::uint32_t PackColor(Color color) {
    const auto byte = [](float value) { return static_cast<std::uint32_t>(Clamp01(value) * 255 + 0.5f); };
    return byte(color.R) | byte(color.G) << 8 | byte(color.B) << 16 | byte(color.A) << 24;
}

}  // namespace engine
