#include "track/scenery/SceneryModel.h"

#include <algorithm>
#include <filesystem>
#include <map>

#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "track/build/TrackBuilder.h"
#include "track/land/Ground.h"

namespace vexa {

namespace {

constexpr int DeepestModel = 4;  // models within models

// Finds a model by its name alone. The folders inside content/scenery only keep similar models together.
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

constexpr float Upright = 1.3f;  // metres; a higher model casts a shadow even if it IsSmall
constexpr float Towering = 13;   // metres; a higher model is seen from below even from afar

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

Mesh MeshOf(const SceneryPart& part, const TrackBuilder& theme, bool far, Random& random, int depth) {
    if (part.Kind != SceneryPart::Form::Model) return MakePart(part, theme, far, random);
    const SceneryModel& model = Load(part.Name, theme, depth + 1);
    Mesh mesh;
    mesh.Append(far ? *model.FarShape : *model.Shape, Matrix4::Transform({}, {}, part.Size));
    return mesh;
}

// The far shape always throws the shadow, even while the near shape is shown. If the far shape had its corners
// elsewhere, it would stick out of the near shape and shade it. So each piece gets the same random numbers in both
// shapes. The near shape is made first, and notes in `randomOfPiece` where the random numbers of each piece begin.
std::shared_ptr<const Mesh> MakeShape(const SceneryModel& model, const TrackBuilder& theme, bool far, int depth,
                                      std::vector<Random>& randomOfPiece) {
    auto mesh = std::make_shared<Mesh>();
    Random random(7);
    std::size_t piece = 0;
    for (const SceneryPart& part : model.Parts) {
        Vector3 at = part.At, turn = part.Turn;
        for (int i = 0; i < std::clamp(part.Repeat, 1, 200); ++i, ++piece) {
            if (far && part.IsDetail) continue;
            if (far)
                random = randomOfPiece[piece];
            else
                randomOfPiece.push_back(random);
            const std::size_t first = mesh->Vertices.size();
            mesh->Append(
                MeshOf(part, theme, far, random, depth),
                Matrix4::Transform(at + Quaternion::Euler(turn) * part.Offset, Quaternion::Euler(turn), {1, 1, 1}));
            // People and flames sway, and the higher a corner lies, the more it sways. The shader reads the corner's
            // height above the foot from Uv.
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
    // Metres. A leg's corners lie below Planted. Corners of different legs are farther apart than Apart.
    constexpr float Planted = -0.1f, Apart = 0.75f;
    std::vector<Bounds> found;
    for (const Vertex& vertex : shape.Vertices) {
        if (vertex.Position.Y > Planted) continue;
        const Vector3 at{vertex.Position.X, 0, vertex.Position.Z};
        const auto isSame = [&](const Bounds& leg) { return Distance(leg.Center(), at) < Apart; };
        const auto known = std::ranges::find_if(found, isSame);
        Bounds& leg = known == found.end() ? found.emplace_back() : *known;
        leg.Add(at);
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
    if (!isNew) return model;
    model.Shape = model.FarShape = std::make_shared<Mesh>();  // a model that contains itself finds this empty mesh
    if (depth > DeepestModel || !Files::IsSafeName(name)) {
        LogError("Scenery \"" + name + "\" can't be made");
        return model;
    }
    Problems problems;
    FromJson(Files::ReadJson(FileOf(name)), model, &problems);
    for (const std::string& problem : problems) LogError("scenery/" + name + ".json: " + problem);
    // Without a screen, only bedded models need a shape: their Foot is worked out from it. A model within another one
    // (`depth` above 0) is made too, since it is a part of such a shape.
    if (!theme.IsSeen && !model.IsBedded && depth == 0) return model;
    constexpr bool Near = false, Far = true;
    std::vector<Random> randomOfPiece;
    const auto shape = MakeShape(model, theme, Near, depth, randomOfPiece);
    const auto farShape = theme.IsSeen ? MakeShape(model, theme, Far, depth, randomOfPiece) : shape;
    model.Shape = shape;
    model.FarShape = farShape->Indices.size() < shape->Indices.size() ? farShape : shape;
    model.IsUpright = shape->GetBounds().Max.Y > Upright;
    if (model.IsBedded) model.Foot = FootOf(*shape);
    if (model.ShadesFeet) model.Legs = LegsOf(*shape);
    return model;
}

bool Fits(const std::string& name, const TrackBuilder& theme, int depth) {
    if (depth > DeepestModel) return false;  // Load can't make it
    const auto isKnown = [&](const std::string& color) {
        return color.empty() || theme.Palette.contains(color) || theme.Accents.contains(color);
    };
    const auto model = FromJson<SceneryModel>(Files::ReadJson(FileOf(name)));
    return std::ranges::all_of(model.Parts, [&](const SceneryPart& part) {
        if (part.Kind == SceneryPart::Form::Model) return Fits(part.Name, theme, depth + 1);
        return isKnown(part.Color) && isKnown(part.Top);
    });
}

}  // namespace

float SceneryModel::GapBelow(const Matrix4& place, const Ground& ground) const {
    constexpr float Margin = 1.5f;  // metres by which the foot must lie in the ground
    float gap = 0;
    for (const Vector3 corner : Foot) {
        const Vector3 at = place.Point(corner);
        gap = std::max(gap, at.Y + Margin - ground.BuiltHeight(at.X, at.Z));
    }
    return gap;
}

bool SceneryModel::FitsInto(const std::string& name, const TrackBuilder& theme) { return Fits(name, theme, 0); }

const SceneryModel& SceneryModel::Get(const std::string& name, const TrackBuilder& theme) {
    return Load(name, theme, 0);
}

}  // namespace vexa
