#include "engine/shapes/Mesh.h"

#include <bit>
#include <span>
#include <unordered_map>

namespace engine {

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
    // `place` may stretch the mesh in one direction. Then the normals must be turned by another matrix than the
    // positions: by the inverse transpose of `place`. Each of its columns points along the cross product of the two
    // other columns of `place`, or the opposite way when `place` mirrors the mesh.
    const auto column = [&](int i) { return Vector3{place.M[i].X, place.M[i].Y, place.M[i].Z}; };
    const Vector3 x = column(0), y = column(1), z = column(2), origin = column(3);
    Vector3 nx = Cross(y, z), ny = Cross(z, x), nz = Cross(x, y);
    const bool isMirrored = Dot(x, nx) < 0;
    // When the scale is the same in all directions, normals keep their length of 1 and needn't be normalized again.
    const float length = Length(nx);
    const bool isEven =
        std::abs(Length(ny) - length) < 1e-3f * length && std::abs(Length(nz) - length) < 1e-3f * length;
    const float scale = (isMirrored ? -1.0f : 1.0f) / std::max(length, 1e-20f);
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
        const auto firstAdded = Indices.insert(Indices.end(), first, first + part.Count);
        const std::span added(firstAdded, part.Count);
        for (std::uint32_t& index : added) index += base;
        // A mirror turns the order of each triangle's corners round, so that the mesh would show its inside.
        if (isMirrored)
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

namespace {

constexpr std::uint32_t None = ~0u;

struct PositionKey {
    std::uint32_t X, Y, Z;
    explicit PositionKey(Vector3 p) : X(Bits(p.X)), Y(Bits(p.Y)), Z(Bits(p.Z)) {}
    static std::uint32_t Bits(float value) { return std::bit_cast<std::uint32_t>(value + 0.0f); }  // -0 becomes 0
    bool operator==(const PositionKey&) const = default;
};
struct PositionHash {
    std::size_t operator()(const PositionKey& key) const {
        return (key.X * 73856093u) ^ (key.Y * 19349663u) ^ (key.Z * 83492791u);
    }
};

}  // namespace

// Each entry of `Indices` is a corner of a triangle. All corners at the same position form a ring: the result gives for
// each corner the next one in its ring. A corner that is alone at its position is its own next one.
static std::vector<std::uint32_t> RingsOfCorners(const Mesh& mesh) {
    // Numbers the positions. Vertices at the same position get the same number.
    std::unordered_map<PositionKey, std::uint32_t, PositionHash> numbers(mesh.Vertices.size());
    std::vector<std::uint32_t> numberOf;  // for each vertex
    for (const Vertex& vertex : mesh.Vertices)
        numberOf.push_back(numbers.try_emplace(PositionKey(vertex.Position), numbers.size()).first->second);

    std::vector<std::uint32_t> firstCornerAt(numbers.size(), None), next(mesh.Indices.size());
    for (std::uint32_t corner = 0; corner < next.size(); ++corner) {
        std::uint32_t& first = firstCornerAt[numberOf[mesh.Indices[corner]]];
        if (first == None) {
            first = corner;
            next[corner] = corner;
        } else {
            // Joins the ring, right behind its first corner.
            next[corner] = next[first];
            next[first] = corner;
        }
    }
    return next;
}

void Mesh::RecomputeNormals(float smoothBelowDegrees) {
    // The normal of each triangle, once with a length of 1, and once as long as twice the triangle's area. Where the
    // long ones are added up, large triangles count for more.
    std::vector<Vector3> normals, longNormals;
    for (std::size_t i = 0; i < Indices.size(); i += 3) {
        const Vector3 a = Vertices[Indices[i]].Position;
        longNormals.push_back(Cross(Vertices[Indices[i + 1]].Position - a, Vertices[Indices[i + 2]].Position - a));
        normals.push_back(Normalized(longNormals.back()));
    }
    const bool isSmooth = smoothBelowDegrees > 0;
    const std::vector<std::uint32_t> nextInRing = isSmooth ? RingsOfCorners(*this) : std::vector<std::uint32_t>();
    const float limit = std::cos(smoothBelowDegrees * DegreesToRadians);
    // The normal at a corner: that of its triangle, mixed with those of the neighbours that lie at a small angle to it.
    const auto normalAt = [&](std::size_t corner) {
        const std::size_t triangle = corner / 3;
        Vector3 sum = longNormals[triangle];
        if (!isSmooth) return Normalized(sum);
        for (std::size_t other = nextInRing[corner]; other != corner; other = nextInRing[other]) {
            const std::size_t neighbour = other / 3;
            const bool looksRound = Dot(normals[neighbour], normals[triangle]) >= limit;
            if (looksRound) sum += longNormals[neighbour];
        }
        return Normalized(sum);
    };

    std::vector<Vertex> made;
    made.reserve(Indices.size());
    // An old vertex gets a copy for each different normal that it needs. `newestCopy` gives the newest copy of each old
    // vertex. `copyBefore` gives, for each copy, the copy of the same old vertex that was made before it.
    std::vector<std::uint32_t> newestCopy(Vertices.size(), None), copyBefore;
    for (std::size_t corner = 0; corner < Indices.size(); ++corner) {
        const Vector3 normal = normalAt(corner);
        const std::uint32_t old = Indices[corner];
        // Looks for a copy that already has this normal.
        std::uint32_t copy = newestCopy[old];
        while (copy != None && Dot(made[copy].Normal, normal) <= 0.9999f) copy = copyBefore[copy];
        if (copy == None) {
            copy = static_cast<std::uint32_t>(made.size());
            made.push_back(Vertices[old]);
            made.back().Normal = normal;
            copyBefore.push_back(newestCopy[old]);
            newestCopy[old] = copy;
        }
        Indices[corner] = copy;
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
