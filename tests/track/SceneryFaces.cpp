#include <fmt/format.h>
#include <gtest/gtest.h>

#include <array>
#include <filesystem>

#include "engine/base/Files.h"
#include "track/build/TrackBuilder.h"
#include "track/scenery/SceneryModel.h"

namespace vexa {
namespace {

constexpr float Apart = 0.002f;  // metres; planes that are closer flicker through each other

struct Face {
    std::array<Vector3, 3> Corners;
    Vector3 Normal;
    std::uint32_t Color;
};

std::vector<Face> FacesOf(const Mesh& mesh) {
    std::vector<Face> faces;
    for (std::size_t i = 0; i < mesh.Indices.size(); i += 3) {
        const auto corner = [&](std::size_t k) { return mesh.Vertices[mesh.Indices[i + k]].Position; };
        const Vector3 normal = Cross(corner(1) - corner(0), corner(2) - corner(0));
        if (Length(normal) < 1e-6f) continue;
        faces.push_back({{corner(0), corner(1), corner(2)}, Normalized(normal), mesh.Vertices[mesh.Indices[i]].Color});
    }
    return faces;
}

// Points into the face from the side that begins at this corner.
Vector3 Inward(const Face& face, std::size_t side) {
    return Cross(face.Normal, face.Corners[(side + 1) % 3] - face.Corners[side]);
}

// The corners of the area that both faces cover. The faces must lie in one plane.
std::vector<Vector3> Common(const Face& a, const Face& b) {
    std::vector<Vector3> shape(a.Corners.begin(), a.Corners.end());
    for (std::size_t side = 0; side < 3; ++side) {
        const auto depth = [&](Vector3 at) { return Dot(at - b.Corners[side], Inward(b, side)); };
        std::vector<Vector3> kept;
        for (std::size_t i = 0; i < shape.size(); ++i) {
            const Vector3 from = shape[i], to = shape[(i + 1) % shape.size()];
            if (depth(from) >= 0) kept.push_back(from);
            if ((depth(from) < 0) != (depth(to) < 0))
                kept.push_back(from + (to - from) * (depth(from) / (depth(from) - depth(to))));
        }
        shape = std::move(kept);
    }
    return shape;
}

float AreaOf(const std::vector<Vector3>& shape) {
    Vector3 sum;
    for (std::size_t i = 2; i < shape.size(); ++i) sum += Cross(shape[i - 1] - shape[0], shape[i] - shape[0]);
    return Length(sum) / 2;
}

// A ray that starts inside a solid leaves more solids than it enters.
bool IsInside(const std::vector<Face>& faces, Vector3 at, Vector3 direction) {
    int exitsLessEntries = 0;
    for (const Face& face : faces) {
        const float towards = Dot(face.Normal, direction);
        const float way = towards == 0 ? -1 : Dot(face.Corners[0] - at, face.Normal) / towards;
        if (way < 0) continue;
        bool isHit = true;
        for (std::size_t side = 0; side < 3; ++side)
            isHit &= Dot(at + direction * way - face.Corners[side], Inward(face, side)) >= 0;
        if (isHit) exitsLessEntries += towards > 0 ? 1 : -1;
    }
    return exitsLessEntries > 0;
}

// Square metres on which two colours show through each other. What nobody sees doesn't count: faces below the ground,
// and low ones that look down.
float Flickering(const Mesh& mesh) {
    const std::vector<Face> faces = FacesOf(mesh);
    float area = 0;
    for (std::size_t i = 0; i < faces.size(); ++i)
        for (std::size_t j = 0; j < i; ++j) {
            const Face &a = faces[i], &b = faces[j];
            if (a.Color == b.Color || Dot(a.Normal, b.Normal) < 0.9998f) continue;
            if (std::abs(Dot(a.Corners[0] - b.Corners[0], a.Normal)) > Apart) continue;
            const std::vector<Vector3> common = Common(a, b);
            const float size = AreaOf(common);
            if (size < 0.0005f) continue;
            Vector3 middle;
            for (const Vector3 corner : common) middle += corner / static_cast<float>(common.size());
            const bool isUnseen = middle.Y < 0 || (middle.Y < 1.5f && a.Normal.Y < -0.5f);
            const Vector3 aslant{0.013f, 0.017f, 0.011f};  // a ray along an edge would count two faces, or none
            if (!isUnseen && !IsInside(faces, middle + a.Normal * (2 * Apart), a.Normal + aslant)) area += size;
        }
    return area;
}

TEST(SceneryFaces, NoTwoColorsLieInOnePlane) {
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(Files::Content() / "scenery"))
        if (entry.path().extension() == ".json") files.push_back(entry.path());
    auto& theme = Object::Create("Theme").Add<TrackBuilder>();
    // Each name in the files gets a colour of its own.
    for (const auto& file : files)
        for (const SceneryPart& part : FromJson<SceneryModel>(Files::ReadJson(file)).Parts)
            for (const std::string& name : {part.Color, part.Top})
                theme.Palette.try_emplace(name, fmt::format("#{:06x}", theme.Palette.size() * 0x30507));
    for (const auto& file : files) {
        const SceneryModel& model = SceneryModel::Get(file.stem().string(), theme);
        EXPECT_LT(Flickering(*model.Shape), 0.02f) << file;
        EXPECT_LT(Flickering(*model.FarShape), 0.02f) << file << " from afar";
    }
    theme.Owner().DestroyNow();
}

}  // namespace
}  // namespace vexa
