#include "engine/graphics/Shapes.h"

#include <map>

#include "engine/graphics/MeshRenderer.h"
#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<Shape> registered("Shape");

// Adds a triangle of a shape around the origin, turned so that it faces outwards.
static void AddOutwards(Mesh& mesh, std::uint32_t a, std::uint32_t b, std::uint32_t c) {
    const Vector3 p = mesh.Vertices[a].Position, q = mesh.Vertices[b].Position, r = mesh.Vertices[c].Position;
    const Vector3 normal = Cross(q - p, r - p);
    if (Dot(normal, normal) < 1e-12f) return;  // without area, as at the tip of a cone
    if (Dot(normal, p + q + r) < 0) std::swap(b, c);
    mesh.Triangle(a, b, c);
}

// At each corner of a box three sides meet, and each side has a vertex of its own there. With a bevel, these three
// vertices lie apart. A side is named by the axis that goes through its middle.
Mesh MakeBox(Vector3 size, float bevel, Color color) {
    enum Side { X, Y, Z };
    const Vector3 half = size * 0.5f;
    const float cut = std::min({bevel, half.X, half.Y, half.Z});  // metres from each edge to the vertices beside it
    const Vector3 inner{half.X - cut, half.Y - cut, half.Z - cut};
    Mesh mesh;
    mesh.Begin("");  // one part, with whatever material the renderer is given
    for (int corner = 0; corner < 8; ++corner) {
        const Vector3 sign{corner & 1 ? 1.0f : -1.0f, corner & 2 ? 1.0f : -1.0f, corner & 4 ? 1.0f : -1.0f};
        // The corner's three vertices, in the order of Side.
        for (const Vector3 at :
             {Vector3{half.X, inner.Y, inner.Z}, {inner.X, half.Y, inner.Z}, {inner.X, inner.Y, half.Z}})
            mesh.Add({at * sign, {}, PackColor(color), {}});
    }
    // The index of the vertex that `side` has at a corner. x, y and z name the corner: each of them is 0 at the lower
    // end of its axis, and 1 at the upper end.
    const auto vertex = [](int x, int y, int z, Side side) {
        return static_cast<std::uint32_t>((x + y * 2 + z * 4) * 3 + side);
    };
    const auto quad = [&](std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d) {
        AddOutwards(mesh, a, b, c);
        AddOutwards(mesh, a, c, d);
    };
    for (int s = 0; s < 2; ++s) {
        // The two sides of each axis.
        quad(vertex(s, 0, 0, X), vertex(s, 1, 0, X), vertex(s, 1, 1, X), vertex(s, 0, 1, X));
        quad(vertex(0, s, 0, Y), vertex(1, s, 0, Y), vertex(1, s, 1, Y), vertex(0, s, 1, Y));
        quad(vertex(0, 0, s, Z), vertex(1, 0, s, Z), vertex(1, 1, s, Z), vertex(0, 1, s, Z));
        if (cut <= 0) continue;
        for (int t = 0; t < 2; ++t) {
            // The bevels between two sides, along the edges.
            quad(vertex(s, t, 0, X), vertex(s, t, 1, X), vertex(s, t, 1, Y), vertex(s, t, 0, Y));
            quad(vertex(s, 0, t, X), vertex(s, 1, t, X), vertex(s, 1, t, Z), vertex(s, 0, t, Z));
            quad(vertex(0, s, t, Y), vertex(1, s, t, Y), vertex(1, s, t, Z), vertex(0, s, t, Z));
            // The small triangles between three sides, at the corners.
            for (int u = 0; u < 2; ++u) AddOutwards(mesh, vertex(s, t, u, X), vertex(s, t, u, Y), vertex(s, t, u, Z));
        }
    }
    mesh.RecomputeNormals();
    return mesh;
}

Mesh MakeSphere(float radius, int segments, Color color) {
    Mesh mesh;
    mesh.Begin("");
    const int rings = std::max(2, segments / 2);
    for (int ring = 0; ring <= rings; ++ring) {
        const float fromTop = Pi * static_cast<float>(ring) / static_cast<float>(rings);  // radians
        for (int i = 0; i <= segments; ++i) {
            const float turn = 2 * Pi * static_cast<float>(i) / static_cast<float>(segments);
            const Vector3 normal{std::sin(fromTop) * std::cos(turn), std::cos(fromTop),
                                 std::sin(fromTop) * std::sin(turn)};
            mesh.Add({normal * radius, normal, PackColor(color), {turn / (2 * Pi), 1 - fromTop / Pi}});
        }
    }
    const auto row = static_cast<std::uint32_t>(segments + 1);  // vertices in each ring
    for (std::uint32_t ring = 0; ring < static_cast<std::uint32_t>(rings); ++ring) {
        for (std::uint32_t i = ring * row; i < ring * row + row - 1; ++i) {
            AddOutwards(mesh, i, i + 1, i + row + 1);
            AddOutwards(mesh, i, i + row + 1, i + row);
        }
    }
    return mesh;
}

Mesh MakeCylinder(float bottomRadius, float topRadius, float height, int segments, Color color, float waist) {
    Mesh mesh;
    mesh.Begin("");
    // With a waist below 1, every other corner lies nearer to the middle, which makes a star.
    const auto corner = [&](int i, float radius, float y) {
        const float length = i % 2 == 0 ? radius : radius * waist;
        const float turn = 2 * Pi * static_cast<float>(i % segments) / static_cast<float>(segments);
        return Vector3{std::cos(turn) * length, y, std::sin(turn) * length};
    };
    const auto add = [&](Vector3 a, Vector3 b, Vector3 c) {
        const std::uint32_t first = mesh.Add({a, {}, PackColor(color), {}});
        mesh.Add({b, {}, PackColor(color), {}});
        mesh.Add({c, {}, PackColor(color), {}});
        AddOutwards(mesh, first, first + 1, first + 2);
    };
    const float half = height / 2;
    for (int i = 0; i < segments; ++i) {
        const Vector3 a = corner(i, bottomRadius, -half), b = corner(i + 1, bottomRadius, -half);
        const Vector3 c = corner(i + 1, topRadius, half), d = corner(i, topRadius, half);
        // The outer side between two corners, which is a rectangle.
        add(a, b, c);
        add(a, c, d);
        // A slice of the bottom, and a slice of the top.
        add(a, b, {0, -half, 0});
        add(c, d, {0, half, 0});
    }
    // The light runs smoothly over an edge whose two faces differ by less than this angle. With up to 8 segments, all
    // edges are meant to be seen.
    const float smoothBelowDegrees = segments > 8 ? 50.0f : 0.0f;
    mesh.RecomputeNormals(smoothBelowDegrees);
    return mesh;
}

Mesh MakeRamp(Vector3 size, Color color) {
    const float x = size.X / 2, y = size.Y / 2, z = size.Z / 2;
    const std::uint32_t packed = PackColor(color);
    Mesh mesh;
    mesh.Begin("");
    mesh.Quad({-x, -y, -z}, {-x, y, z}, {x, y, z}, {x, -y, -z}, packed);    // the slope
    mesh.Quad({x, -y, z}, {x, y, z}, {-x, y, z}, {-x, -y, z}, packed);      // the high end
    mesh.Quad({-x, -y, -z}, {x, -y, -z}, {x, -y, z}, {-x, -y, z}, packed);  // the bottom
    // The left and right sides are triangles, so one of their corners is named twice.
    mesh.Quad({-x, -y, z}, {-x, y, z}, {-x, -y, -z}, {-x, -y, -z}, packed);
    mesh.Quad({x, -y, -z}, {x, -y, -z}, {x, y, z}, {x, -y, z}, packed);
    return mesh;
}

Mesh MakePlane(float width, float length, int cells, Color color) {
    Mesh mesh;
    mesh.Begin("");
    for (int j = 0; j <= cells; ++j) {
        for (int i = 0; i <= cells; ++i) {
            const Vector2 at{static_cast<float>(i) / static_cast<float>(cells),
                             static_cast<float>(j) / static_cast<float>(cells)};
            mesh.Add({{(at.X - 0.5f) * width, 0, (at.Y - 0.5f) * length}, Vector3::Up, PackColor(color), at});
        }
    }
    const auto row = static_cast<std::uint32_t>(cells + 1);
    for (std::uint32_t j = 0; j + 1 < row; ++j) {
        for (std::uint32_t i = j * row; i + 1 < j * row + row; ++i) {
            mesh.Triangle(i, i + row, i + row + 1);
            mesh.Triangle(i, i + row + 1, i + 1);
        }
    }
    return mesh;
}

static Mesh MakeShape(const Shape& shape) {
    const Vector3 size = shape.Size;
    switch (shape.Kind) {
        case Shape::Form::Box:
            return MakeBox(size, shape.Bevel, shape.Color);
        case Shape::Form::Sphere:
            return MakeSphere(size.X / 2, shape.Segments, shape.Color);
        case Shape::Form::Cylinder:
            return MakeCylinder(size.X / 2, size.X / 2 * shape.Taper, size.Y, shape.Segments, shape.Color, shape.Waist);
        case Shape::Form::Ramp:
            return MakeRamp(size, shape.Color);
        case Shape::Form::Plane:
            return MakePlane(size.X, size.Z, shape.Segments, shape.Color);
    }
    return {};
}

void Shape::OnCreated() {
    static std::map<std::string, std::weak_ptr<const Mesh>> made;  // by all fields of the shape
    std::weak_ptr<const Mesh>& known = made[ToJson(*this).Text()];
    std::shared_ptr<const Mesh> mesh = known.lock();
    if (!mesh) {
        mesh = std::make_shared<const Mesh>(MakeShape(*this));
        known = mesh;
    }
    MeshRenderer& renderer = Owner().GetOrAdd<MeshRenderer>();
    renderer.SetMesh(mesh);
    if (!Material.empty()) renderer.SetMaterial(engine::Material::Named(Material));
}

}  // namespace engine
