#include "engine/shapes/Mesh.h"

#include <bit>
#include <span>
#include <unordered_map>

namespace engine {

namespace {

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
    // Normals follow the inverse transpose; its columns are the cross products of the others.
    const auto column = [&](int i) { return Vector3{place.M[i].X, place.M[i].Y, place.M[i].Z}; };
    const Vector3 x = column(0), y = column(1), z = column(2), origin = column(3);
    Vector3 nx = Cross(y, z), ny = Cross(z, x), nz = Cross(x, y);
    const float side = Dot(x, nx) < 0 ? -1.0f : 1.0f;
    // Scaled alike in all directions, unit normals stay of one length.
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
        const auto known = [&](const MeshPart& part) { return part.Material == Parts[i].Material; };
        if (std::ranges::any_of(merged, known)) continue;
        merged.push_back({Parts[i].Material, static_cast<std::uint32_t>(sorted.size()), 0});
        for (std::size_t k = i; k < Parts.size(); ++k) {
            if (!known(Parts[k])) continue;
            const auto first = Indices.begin() + Parts[k].First;
            sorted.insert(sorted.end(), first, first + Parts[k].Count);
            merged.back().Count += Parts[k].Count;
        }
    }
    Indices = std::move(sorted);
    Parts = std::move(merged);
}

void Mesh::RecomputeNormals(float smoothBelowDegrees) {
    const std::size_t triangles = Indices.size() / 3;
    std::vector<Vector3> faces(triangles);  // as long as twice the triangle's area
    std::unordered_multimap<PositionKey, std::uint32_t, PositionHash> around;
    const bool smooth = smoothBelowDegrees > 0;
    if (smooth) around.reserve(Indices.size());
    for (std::size_t t = 0; t < triangles; ++t) {
        const Vector3 a = Vertices[Indices[3 * t]].Position, b = Vertices[Indices[3 * t + 1]].Position;
        const Vector3 c = Vertices[Indices[3 * t + 2]].Position;
        faces[t] = Cross(b - a, c - a);
        if (!smooth) continue;
        for (const Vector3 corner : {a, b, c}) around.emplace(PositionKey(corner), static_cast<std::uint32_t>(t));
    }

    const float limit = std::cos(smoothBelowDegrees * DegreesToRadians);
    std::vector<Vertex> made;
    made.reserve(Indices.size());
    std::vector<std::vector<std::uint32_t>> copies(Vertices.size());  // of each old vertex, by normal
    for (std::size_t i = 0; i < Indices.size(); ++i) {
        const Vector3 face = Normalized(faces[i / 3]);
        Vertex vertex = Vertices[Indices[i]];
        Vector3 normal = faces[i / 3];
        if (smooth) {
            const auto [first, last] = around.equal_range(PositionKey(vertex.Position));
            for (auto it = first; it != last; ++it)
                if (it->second != i / 3 && Dot(Normalized(faces[it->second]), face) >= limit)
                    normal += faces[it->second];
        }
        vertex.Normal = Normalized(normal);
        auto& known = copies[Indices[i]];
        const auto same =
            std::ranges::find_if(known, [&](std::uint32_t k) { return Dot(made[k].Normal, vertex.Normal) > 0.9999f; });
        if (same != known.end()) {
            Indices[i] = *same;
            continue;
        }
        known.push_back(static_cast<std::uint32_t>(made.size()));
        Indices[i] = known.back();
        made.push_back(vertex);
    }
    Vertices = std::move(made);
}

Bounds Mesh::GetBounds() const {
    Bounds bounds;
    for (const Vertex& vertex : Vertices) bounds.Add(vertex.Position);
    return bounds;
}

std::uint32_t PackColor(Color color) {
    const auto byte = [](float value) { return static_cast<std::uint32_t>(std::lround(Clamp01(value) * 255)); };
    return byte(color.R) | byte(color.G) << 8 | byte(color.B) << 16 | byte(color.A) << 24;
}

}  // namespace engine
