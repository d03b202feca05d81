#include "track/scenery/SceneryModel.h"

#include <algorithm>
#include <filesystem>
#include <map>

#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "engine/graphics/Shapes.h"
#include "engine/shapes/Lettering.h"
#include "engine/shapes/Polygon.h"
#include "track/build/TrackBuilder.h"
#include "track/land/Ground.h"

namespace vexa {

namespace {

constexpr int DeepestModel = 4;  // models within models

// Finds a model by its name alone: the folders inside content/scenery only keep like beside like.
std::filesystem::path FileOf(const std::string& name) {
    static const std::map<std::string, std::filesystem::path> files = [] {
        std::map<std::string, std::filesystem::path> found;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(Files::Content() / "scenery"))
            if (entry.path().extension() == ".json") found[entry.path().stem().string()] = entry.path();
        return found;
    }();
    const auto file = files.find(name);
    return file == files.end() ? Files::Content() / "scenery" / (name + ".json") : file->second;
}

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
    AddFace(mesh, a, b, c, paint);
    AddFace(mesh, a, c, d, paint);
}

// The far shape of a lathe takes only some of the near shape's corners, and so lies within it.
void AddLathe(Mesh& mesh, const SceneryPart& part, std::size_t corners, const Paint& paint, Random& random) {
    const int sides = std::clamp(part.Sides, 3, 48);
    std::vector<std::vector<Vector3>> rings;
    for (const Vector2 point : part.Profile) {
        auto& ring = rings.emplace_back();
        for (int i = 0; i < sides; ++i) {
            const float angle = 2 * Pi * static_cast<float>(i) / static_cast<float>(sides);
            const float radius = point.X > 0 ? point.X + random.Range(-part.Jitter, part.Jitter) : 0;
            const float height = point.Y + (point.X > 0 ? random.Range(-part.Jitter, part.Jitter) : 0);
            ring.push_back(Vector3{std::sin(angle) * radius, height, std::cos(angle) * radius} * part.Size);
        }
        if (corners >= ring.size()) continue;
        for (std::size_t i = 0; i < corners; ++i) ring[i] = ring[(i * ring.size() + corners / 2) / corners];
        ring.resize(corners);
    }
    for (std::size_t level = 0; level + 1 < rings.size(); ++level)
        for (std::size_t i = 0; i < rings[level].size(); ++i) {
            const std::size_t next = (i + 1) % rings[level].size();
            AddQuad(mesh, rings[level][next], rings[level + 1][next], rings[level + 1][i], rings[level][i], paint);
        }
}

// A ball of twenty faces with every corner pushed about. With six sides or more, each face is cut into four.
void AddBlob(Mesh& mesh, const SceneryPart& part, const Paint& paint, Random& random) {
    const float g = 1.618034f;
    std::vector<Vector3> corners{{-1, g, 0},  {1, g, 0},  {-1, -g, 0}, {1, -g, 0}, {0, -1, g},  {0, 1, g},
                                 {0, -1, -g}, {0, 1, -g}, {g, 0, -1},  {g, 0, 1},  {-g, 0, -1}, {-g, 0, 1}};
    constexpr int faces[20][3] = {{0, 11, 5},  {0, 5, 1},  {0, 1, 7},  {0, 7, 10}, {0, 10, 11}, {1, 5, 9}, {5, 11, 4},
                                  {11, 10, 2}, {10, 7, 6}, {7, 1, 8},  {3, 9, 4},  {3, 4, 2},   {3, 2, 6}, {3, 6, 8},
                                  {3, 8, 9},   {4, 9, 5},  {2, 4, 11}, {6, 2, 10}, {8, 6, 7},   {9, 8, 1}};
    // A plain ball is turned until a corner is on top: with an edge there it would look flat like a slab.
    if (part.Sides < 6)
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
        if (Dot(Cross(b - a, c - a), a + b + c) < 0) std::swap(b, c);
        AddFace(mesh, a, b, c, paint);
    };
    for (const auto& face : faces) {
        const Vector3 a = corners[static_cast<std::size_t>(face[0])], b = corners[static_cast<std::size_t>(face[1])];
        const Vector3 c = corners[static_cast<std::size_t>(face[2])];
        if (part.Sides < 6) {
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
    float area = 0;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Vector2 a = outline[i], b = outline[(i + 1) % outline.size()];
        area += a.X * b.Y - b.X * a.Y;
    }
    for (std::size_t i = 0; i < outline.size(); ++i) {
        Vector2 a = outline[i], b = outline[(i + 1) % outline.size()];
        if (area > 0) std::swap(a, b);
        AddQuad(mesh, {a.X, a.Y, -half}, {a.X, a.Y, half}, {b.X, b.Y, half}, {b.X, b.Y, -half}, paint);
    }
}

// Two faces of cloth. For the shader that waves them, each corner holds its distance from the pole and its side.
void AddFlag(Mesh& mesh, const SceneryPart& part, const Paint& paint) {
    constexpr int Folds = 6;  // pieces of cloth from the pole to the flag's end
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
                mesh.Triangle(a, side > 0 ? b : c, side > 0 ? c : b);
                mesh.Triangle(a, side > 0 ? c : d, side > 0 ? d : c);
            }
}

void AddText(Mesh& mesh, const SceneryPart& part, const TrackBuilder& theme, const Paint& paint) {
    const std::vector<std::string>& sponsors = theme.Sponsors;
    const bool isSponsor = part.Sponsor > 0 && !sponsors.empty();
    const Mesh letters =
        MakeLettering(isSponsor ? sponsors[static_cast<std::size_t>(part.Sponsor - 1) % sponsors.size()] : part.Name);
    Vector3 size = part.Size;
    if (part.Widest > 0) size.X = std::min(size.X, part.Widest / std::max(letters.GetBounds().Size().X, 0.1f));
    const auto first = static_cast<std::uint32_t>(mesh.Vertices.size());
    for (const Vertex& vertex : letters.Vertices) mesh.Add({vertex.Position * size, vertex.Normal, paint.Side, {}});
    for (std::size_t i = 0; i + 2 < letters.Indices.size(); i += 3)
        mesh.Triangle(first + letters.Indices[i], first + letters.Indices[i + 1], first + letters.Indices[i + 2]);
}

constexpr float Upright = 1.3f;  // metres; a higher model throws a shadow that would be missed
constexpr float Towering = 13;   // metres; a higher model is looked up to from afar as well, over the trees

// Leaves out the rings that lie nearly in line with their neighbours.
std::vector<Vector2> Straightened(const std::vector<Vector2>& profile, Vector3 size) {
    const float wide = std::max(size.X, size.Z);
    // Metres by which a ring may lie off the line; less for slim things like a head, which would lose their form.
    const float unseen = std::min(0.12f, std::ranges::max(profile, {}, &Vector2::X).X * wide * 0.4f);
    const auto metres = [&](Vector2 way) { return Vector3{way.X * wide, way.Y * size.Y, 0}; };
    std::vector<Vector2> kept;
    for (std::size_t i = 0; i < profile.size(); ++i) {
        if (i > 0 && i + 1 < profile.size()) {
            const Vector3 across = metres(profile[i + 1] - kept.back()), out = metres(profile[i] - kept.back());
            if (Length(Cross(across, out)) < unseen * Length(across)) continue;
        }
        kept.push_back(profile[i]);
    }
    return kept;
}

// Leaves out small faces that look down, which are seen edge-on from afar.
Mesh WithoutUndersides(const Mesh& mesh) {
    constexpr float Small = 4;  // metres
    constexpr std::uint32_t Unused = 0xffffffff;
    Mesh kept;
    std::vector<std::uint32_t> newIndices(mesh.Vertices.size(), Unused);
    const auto keep = [&](std::uint32_t index) {
        if (newIndices[index] == Unused) newIndices[index] = kept.Add(mesh.Vertices[index]);
        return newIndices[index];
    };
    for (const MeshPart& part : mesh.Parts) {
        kept.Begin(part.Material);
        for (std::uint32_t i = part.First; i < part.First + part.Count; i += 3) {
            const std::uint32_t* corners = &mesh.Indices[i];
            Bounds face;
            for (int k = 0; k < 3; ++k) face.Add(mesh.Vertices[corners[k]].Position);
            if (mesh.Vertices[corners[0]].Normal.Y < -0.9f && Length(face.Size()) < Small) continue;
            const std::uint32_t a = keep(corners[0]), b = keep(corners[1]), c = keep(corners[2]);
            kept.Triangle(a, b, c);
        }
    }
    return kept;
}

const SceneryModel& Load(const std::string& name, const TrackBuilder& theme, int depth);

Mesh MakePart(SceneryPart part, const TrackBuilder& theme, bool far, Random& random, int depth) {
    const int sides = far ? std::max(std::min(part.Sides, 4), part.Sides * 2 / 3) : part.Sides;
    if (far && part.Kind == SceneryPart::Form::Lathe) part.Profile = Straightened(part.Profile, part.Size);
    Mesh mesh;
    if (part.Kind == SceneryPart::Form::Model) {
        const SceneryModel& model = Load(part.Name, theme, depth + 1);
        mesh.Append(far ? *model.FarShape : *model.Shape, Matrix4::Transform({}, {}, part.Size));
        return mesh;
    }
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
            AddLathe(mesh, part, static_cast<std::size_t>(std::max(sides, 3)), paint, random);
            break;
        case SceneryPart::Form::Blob:
            part.Sides = sides;
            AddBlob(mesh, part, paint, random);
            break;
        case SceneryPart::Form::Flag:
            AddFlag(mesh, part, paint);
            break;
        case SceneryPart::Form::Text:
            AddText(mesh, part, theme, paint);
            break;
        default:
            AddSlab(mesh, part, paint);
    }
    return mesh;
}

// The far shape is made with the `draws` of the near one: it throws the shadow of both, and with other corners it would
// stick out of the near shape and shade it.
std::shared_ptr<const Mesh> MakeShape(const SceneryModel& model, const TrackBuilder& theme, bool far, int depth,
                                      std::vector<Random>& draws) {
    auto mesh = std::make_shared<Mesh>();
    Random random(7);
    std::size_t piece = 0;
    for (const SceneryPart& part : model.Parts) {
        Vector3 at = part.At, turn = part.Turn;
        for (int i = 0; i < std::clamp(part.Repeat, 1, 200); ++i, ++piece) {
            if (far && part.IsDetail) continue;
            if (far) random = draws[piece];
            if (!far) draws.push_back(random);
            const std::size_t first = mesh->Vertices.size();
            mesh->Append(
                MakePart(part, theme, far, random, depth),
                Matrix4::Transform(at + Quaternion::Euler(turn) * part.Offset, Quaternion::Euler(turn), {1, 1, 1}));
            // A corner of a thing that leans must know its height above the foot, wherever the thing is put later.
            if (part.Material == "crowd" || part.Material == "fire")
                for (Vertex& vertex : std::span(mesh->Vertices).subspan(first)) vertex.Uv = {vertex.Position.Y, 0};
            at += part.Step;
            turn += part.StepTurn;
        }
    }
    mesh->MergeParts();
    if (far && mesh->GetBounds().Max.Y < Towering) *mesh = WithoutUndersides(*mesh);
    return mesh;
}

std::vector<Vector3> FootOf(const Mesh& shape) {
    constexpr float Buried = -1.5f;  // metres; lower corners are the foot
    std::vector<Vector3> foot;
    for (const Vertex& vertex : shape.Vertices) {
        const auto isSame = [&](Vector3 known) { return Distance(known, vertex.Position) < 1; };
        if (vertex.Position.Y < Buried && std::ranges::none_of(foot, isSame)) foot.push_back(vertex.Position);
    }
    return foot;
}

std::vector<SceneryModel::Leg> LegsOf(const Mesh& shape) {
    // Metres: how low a leg's corners lie, and how far legs are from each other.
    constexpr float Planted = -0.1f, Apart = 0.75f;
    std::vector<Bounds> found;
    for (const Vertex& vertex : shape.Vertices) {
        if (vertex.Position.Y > Planted) continue;
        const Vector3 at{vertex.Position.X, 0, vertex.Position.Z};
        const auto isSame = [&](const Bounds& leg) { return Distance(leg.Center(), at) < Apart; };
        const auto known = std::ranges::find_if(found, isSame);
        (known == found.end() ? found.emplace_back() : *known).Add(at);
    }
    std::vector<SceneryModel::Leg> legs;
    for (const Bounds& leg : found) legs.push_back({leg.Center(), std::max(leg.Size().X, leg.Size().Z) / 2});
    return legs;
}

const SceneryModel& Load(const std::string& name, const TrackBuilder& theme, int depth) {
    static std::map<std::pair<std::string, std::string>, SceneryModel> models;
    const auto [entry, isNew] =
        models.try_emplace({theme.ThemeId + "/" + theme.Look + (theme.IsSeen ? "" : "/unseen"), name});
    SceneryModel& model = entry->second;
    if (!isNew && model.Shape) return model;
    model.Shape = model.FarShape = std::make_shared<Mesh>();  // what a model that holds itself would see
    if (depth > DeepestModel || !Files::IsSafeName(name)) {
        LogError("Scenery \"" + name + "\" can't be made");
        return model;
    }
    Problems problems;
    FromJson(Files::ReadJson(FileOf(name)), model, &problems);
    for (const std::string& problem : problems) LogError("scenery/" + name + ".json: " + problem);
    // Without a screen only the foot of a bedded model is needed.
    if (!theme.IsSeen && !model.IsBedded && depth == 0) return model;
    std::vector<Random> draws;
    const auto shape = MakeShape(model, theme, false, depth, draws);
    const auto farShape = theme.IsSeen ? MakeShape(model, theme, true, depth, draws) : shape;
    model.Shape = shape;
    model.FarShape = farShape->Indices.size() < shape->Indices.size() ? farShape : shape;
    model.IsUpright = shape->GetBounds().Max.Y > Upright;
    if (model.IsBedded) model.Foot = FootOf(*shape);
    if (model.ShadesFeet) model.Legs = LegsOf(*shape);
    return model;
}

}  // namespace

float SceneryModel::GapBelow(const Matrix4& place, const Ground& ground) const {
    constexpr float Margin = 1.5f;  // metres by which the foot must lie in the ground
    float gap = 0;
    for (const Vector3 corner : Foot) {
        const Vector3 at = place.Point(corner);
        gap = std::max(gap, at.Y + Margin - ground.Surface(at.X, at.Z));
    }
    return gap;
}

bool SceneryModel::FitsInto(const std::string& name, const TrackBuilder& theme) {
    const auto isKnown = [&](const std::string& color) {
        return color.empty() || theme.Palette.contains(color) || theme.Accents.contains(color);
    };
    const auto model = FromJson<SceneryModel>(Files::ReadJson(FileOf(name)));
    return std::ranges::all_of(model.Parts, [&](const SceneryPart& part) {
        if (part.Kind == SceneryPart::Form::Model) return FitsInto(part.Name, theme);
        return isKnown(part.Color) && isKnown(part.Top);
    });
}

const SceneryModel& SceneryModel::Get(const std::string& name, const TrackBuilder& theme) {
    return Load(name, theme, 0);
}

}  // namespace vexa
