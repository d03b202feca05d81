#include "trackeditor/show/EditorShapes.h"

#include <optional>

#include "engine/base/Palette.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Physics.h"
#include "engine/shapes/Loft.h"
#include "engine/ui/motion/Tween.h"

namespace vexa::EditorShapes {

namespace {

constexpr const char* MarkMaterial = "editor-mark";
constexpr float SignRadius = 13;  // metres
constexpr float OnDisc = 0.6f;    // metres: the height of what is drawn on a sign

Vector3 On(Vector2 point, float height) { return {point.X, height, point.Y}; }

struct Edge {
    float Radius;
    Color Paint;
};

// A ring from one circle to a wider one.
void AddRing(Mesh& mesh, Edge inner, Edge outer, Vector3 middle, int corners = RoundCorners) {
    for (int i = 0; i <= corners; ++i) {
        const float angle = 2 * Pi * static_cast<float>(i) / static_cast<float>(corners);
        const Vector3 way{std::sin(angle), 0, std::cos(angle)};
        const auto in = mesh.Add({middle + way * inner.Radius, Vector3::Up, PackColor(inner.Paint), {}});
        const auto out = mesh.Add({middle + way * outer.Radius, Vector3::Up, PackColor(outer.Paint), {}});
        if (i == 0) continue;
        const auto lastIn = in - 2, lastOut = out - 2;  // the two points of the corner before
        mesh.Triangle(lastIn, lastOut, out);
        mesh.Triangle(lastIn, out, in);
    }
}

// Clockwise corners, seen from above.
void AddQuad(Mesh& mesh, Vector2 a, Vector2 b, Vector2 c, Vector2 d, float height, Color color) {
    mesh.Quad(On(a, height), On(b, height), On(c, height), On(d, height), PackColor(color));
}

void AddBar(Mesh& mesh, float length, float width, float degrees, float height, Color color) {
    const float angle = degrees * DegreesToRadians;
    const Vector2 along = Vector2{std::sin(angle), std::cos(angle)} * (length / 2);
    const Vector2 aside = Vector2{std::cos(angle), -std::sin(angle)} * (width / 2);
    AddQuad(mesh, -along - aside, along - aside, along + aside, -along + aside, height, color);
}

// The disc on which a sign is drawn. It looks like the buttons of the game: lit from above, with a dark side below and
// a shadow.
std::shared_ptr<Mesh> Sign(const std::string& color) {
    constexpr float ShadowFade = 5;  // metres
    auto mesh = std::make_shared<Mesh>();
    mesh->Begin(MarkMaterial);
    AddDisc(*mesh, {0, 0, -3.2f}, SignRadius, Palette::Get("night/45"), ShadowFade);
    AddDisc(*mesh, {0, 0.1f, -1.9f}, SignRadius, Palette::Get(color + "-dark"));
    AddDisc(*mesh, {0, 0.2f, 0}, SignRadius, Palette::Get(color + "-light"));
    AddDisc(*mesh, {0, 0.3f, -0.5f}, SignRadius - 0.3f, Palette::Get(color));
    return mesh;
}

class TurnedToViewer : public Component {
public:
    Vector3 Way;                  // where the sign points; zero for upwards in the picture
    std::optional<Vector3> Spot;  // the place that the sign shall cover in the picture
    float InFront = 0;            // metres from Spot towards the viewer

    void OnLateFrame() override {
        const Camera* eye = Camera::Main();
        if (!eye) return;
        const Vector3 view = eye->Owner().Rotation() * Vector3::Forward;
        const Vector3 way = Way == Vector3{} ? eye->Owner().Rotation() * Vector3::Up : Way;
        // The sign lies flat in the picture. So it can't point towards the viewer or away from him, and that part of
        // `way` is taken off.
        const Vector3 wayInPicture = way - view * Dot(way, view);
        Owner().SetRotation(Quaternion::LookRotation(wayInPicture, -view));
        if (Spot) Owner().SetPosition(*Spot - view * InFront);
    }
};

}  // namespace

void AddDisc(Mesh& mesh, Vector3 middle, float radius, Color color, float fade, int corners) {
    AddRing(mesh, {0, color}, {radius - fade / 2, color}, middle, corners);
    if (fade > 0) AddRing(mesh, {radius - fade / 2, color}, {radius + fade / 2, color.WithAlpha(0)}, middle, corners);
}

void FaceViewer(Object& sign, Vector3 way) {
    auto& turned = sign.Add<TurnedToViewer>();
    turned.Way = way;
    turned.OnLateFrame();
}

void PutOn(Object& sign, Vector3 spot, float inFront) {
    auto* turned = sign.Get<TurnedToViewer>();
    turned->Spot = spot;
    turned->InFront = inFront;
    turned->OnLateFrame();
}

bool IsTouched(const Object& sign, const Camera& eye, Vector2 finger) {
    constexpr float Reach = 21;  // metres in the picture, half-way to the next sign
    const Vector3 seen = eye.WorldToScreen(sign.Position());
    const float metresPerPixel = 2 * eye.OrthographicSize / eye.PixelArea().Height;
    return Distance(Vector2{seen.X, seen.Y}, finger) * metresPerPixel < Reach;
}

// Only the disc. The arrow on it is a mesh of its own, as it has to turn on the disc.
std::shared_ptr<const Mesh> Step() {
    static const std::shared_ptr<Mesh> step = Sign("green");
    return step;
}

std::shared_ptr<const Mesh> Arrow() {
    static const std::shared_ptr<Mesh> arrow = [] {
        auto mesh = std::make_shared<Mesh>();
        mesh->Begin(MarkMaterial);
        const Color white = Palette::Get("white");
        // The head is a triangle: the quad's third corner lies on the straight line between its neighbours.
        AddQuad(*mesh, {0, 9}, {8, 0}, {0, 0}, {-8, 0}, OnDisc, white);
        AddQuad(*mesh, {-2.3f, 0}, {2.3f, 0}, {2.3f, -8}, {-2.3f, -8}, OnDisc, white);
        return mesh;
    }();
    return arrow;
}

std::shared_ptr<const Mesh> Cross() {
    static const std::shared_ptr<Mesh> cross = [] {
        auto mesh = Sign("red");
        for (const float degrees : {45.0f, -45.0f}) AddBar(*mesh, 16, 3.6f, degrees, OnDisc, Palette::Get("white"));
        return mesh;
    }();
    return cross;
}

std::shared_ptr<const Mesh> Plus() {
    static const std::shared_ptr<Mesh> plus = [] {
        auto mesh = Sign("orange");
        for (const float degrees : {0.0f, 90.0f}) AddBar(*mesh, 16, 4, degrees, OnDisc, Palette::Get("white"));
        return mesh;
    }();
    return plus;
}

std::shared_ptr<const Mesh> Flag(bool isInReach) {
    constexpr int Columns = 4, Rows = 3;
    constexpr float Square = 4;  // metres
    static std::shared_ptr<Mesh> flags[2];
    std::shared_ptr<Mesh>& flag = flags[isInReach];
    if (flag) return flag;
    flag = Sign(isInReach ? "green" : "blue");
    for (int column = 0; column < Columns; ++column)
        for (int row = 0; row < Rows; ++row) {
            const Vector2 at{(static_cast<float>(column) - Columns / 2.0f) * Square,
                             (static_cast<float>(row) - Rows / 2.0f) * Square};
            AddQuad(*flag, at + Vector2{0, Square}, at + Vector2{Square, Square}, at + Vector2{Square, 0}, at, OnDisc,
                    Palette::Get((column + row) % 2 ? "ink" : "white"));
        }
    return flag;
}

std::shared_ptr<const Mesh> Ring(float radius) {
    constexpr float Width = 1.8f, Fade = 0.3f;  // metres
    auto mesh = std::make_shared<Mesh>();
    mesh->Begin(MarkMaterial);
    const Color color = Palette::Get("accent"), clear = color.WithAlpha(0);
    AddRing(*mesh, {radius - Fade, clear}, {radius, color}, {});
    AddRing(*mesh, {radius, color}, {radius + Width, color}, {});
    AddRing(*mesh, {radius + Width, color}, {radius + Width + Fade, clear}, {});
    return mesh;
}

std::shared_ptr<const Mesh> Band(const Spline& road, float start, float length, Color color) {
    constexpr float HalfWidth = 8.6f, Above = 0.5f;  // metres
    LoftLayer layer;
    layer.Material = MarkMaterial;
    layer.Section = {{-HalfWidth, Above, PackColor(color)}, {HalfWidth, Above, PackColor(color)}};
    auto mesh = std::make_shared<Mesh>();
    const std::vector<SplineFrame> cuts = CutSpline(road, start, length);
    constexpr float anyDistance = 0;  // from the road's start: only stripes and textures depend on it
    if (cuts.size() > 1) BuildLoft(cuts, layer, anyDistance, *mesh);
    return mesh;
}

void Glow(const Spline& road, float start, float length, Object& parent, float delay) {
    constexpr float HalfTime = 0.2f;  // seconds
    constexpr bool ThereAndBack = true;
    Object& band = Show(Band(road, start, length, Palette::Get("accent")), "Glow", parent);
    auto* shown = band.Get<MeshRenderer>();
    shown->Tint.A = 0;
    Tween::To([shown] { return shown->Tint.A; }, [shown](float alpha) { shown->Tint.A = alpha; }, 0.9f, HalfTime)
        .SetDelay(delay)
        .SetLoops(2, ThereAndBack)
        .SetTarget(&band)
        .OnComplete([&band] { band.Destroy(); });
}

Object& Show(std::shared_ptr<const Mesh> mesh, const char* name, Object& parent) {
    Object& object = Object::Create(name, &parent);
    object.SetLayer(Physics::Layer("Interface"));
    auto& renderer = object.Add<MeshRenderer>();
    renderer.CastsShadow = false;
    renderer.SetMesh(std::move(mesh));
    return object;
}

}  // namespace vexa::EditorShapes
