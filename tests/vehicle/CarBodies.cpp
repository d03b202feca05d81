#include <gtest/gtest.h>

#include <set>

#include "engine/ui/Sprite.h"
#include "gamedata/MasterCatalog.h"
#include "vehicle/assembly/ParkedCar.h"
#include "vehicle/body/BodyMesh.h"
#include "vehicle/body/CarMeshes.h"
#include "vehicle/body/CarModels.h"
#include "vehicle/body/TextureCompine.h"

namespace vexa {

static constexpr int Finest = 0;  // the level of detail that is seen from near by

static std::size_t Triangles(const CarMeshes& meshes, std::size_t level) {
    return (meshes.Body[level]->Indices.size() + meshes.TailLamps[level]->Indices.size() +
            4 * meshes.Wheel[level]->Indices.size()) /
           3;
}

TEST(CarBodies, NoTwoCarsOfAGridHaveOneNumber) {
    constexpr int carsOnGrid = 6;
    for (const CarValues* values : MasterCatalog::AllCars()) {
        const bool hasNumberPlate = !CarModels::NumberOf(*values, CarModels::FirstCar).empty();
        if (!hasNumberPlate) continue;
        std::set<std::string> numbers;
        for (int car = CarModels::FirstCar; car < CarModels::FirstCar + carsOnGrid; ++car)
            EXPECT_TRUE(numbers.insert(CarModels::NumberOf(*values, car)).second) << values->File;
    }
}

TEST(CarBodies, EachModelIsWholeAndCheapEnough) {
    constexpr std::size_t Most[CarDetails] = {9500, 3000, 1000};  // triangles at each level of detail
    for (const CarValues* values : MasterCatalog::AllCars()) {
        SCOPED_TRACE(values->File);
        const CarMeshes& meshes = CarMeshes::Of(*values);
        for (std::size_t level = 0; level < CarDetails; ++level) {
            EXPECT_LT(Triangles(meshes, level), Most[level]);
            for (const Vertex& vertex : meshes.Body[level]->Vertices)
                ASSERT_NEAR(Length(vertex.Normal), 1, 0.01f) << "level " << level;
        }
        const Bounds size = meshes.Body[0]->GetBounds();
        EXPECT_NEAR(size.Center().X, 0, 0.15f);
        EXPECT_GT(size.Min.Y, 0.02f) << "it doesn't drag on the ground";
        EXPECT_GT(size.Max.Z, values->FrontLeftWheelPos.Z + values->WheelRadius) << "the nose covers the wheels";
        EXPECT_LT(size.Size().Z, 5.6f);
        EXPECT_NE(engine::Sprite::Find(CarBodyDesign::Of(*values).Skin), nullptr);
    }
}

TEST(CarBodies, EveryLampIsSeenFromNearBy) {
    for (const CarValues* values : MasterCatalog::AllCars()) {
        const BodySkin skin(*values);
        for (const BodyPlate& plate : skin.Design().Plates) {
            if (plate.Look != BodyLook::Lamp && plate.Look != BodyLook::TailLamp) continue;
            BodyMesh lamp(skin, Finest);
            AddPlate(lamp, plate);
            const Mesh shape = plate.Look == BodyLook::Lamp ? lamp.Body() : lamp.TailLamps();
            EXPECT_FALSE(shape.Vertices.empty()) << values->File << ": " << plate.At.X << ", " << plate.At.Y;
        }
    }
}

// The height of the mesh at the place (x, z), seen from above; -1 where it has nothing.
static float HighestAt(const Mesh& mesh, float x, float z) {
    float highest = -1;
    for (std::size_t i = 0; i < mesh.Indices.size(); i += 3) {
        const Vector3 a = mesh.Vertices[mesh.Indices[i]].Position, b = mesh.Vertices[mesh.Indices[i + 1]].Position - a,
                      c = mesh.Vertices[mesh.Indices[i + 2]].Position - a, at = Vector3{x, 0, z} - a;
        const float area = b.X * c.Z - b.Z * c.X;
        if (std::abs(area) < 1e-7f) continue;
        const float alongB = (at.X * c.Z - at.Z * c.X) / area, alongC = (b.X * at.Z - b.Z * at.X) / area;
        if (alongB >= 0 && alongC >= 0 && alongB + alongC <= 1)
            highest = std::max(highest, a.Y + b.Y * alongB + c.Y * alongC);
    }
    return highest;
}

// Whether an edge of the first mesh goes through a triangle of the second one.
static bool Pierces(const Mesh& edges, const Mesh& faces) {
    const Bounds reach = edges.GetBounds();
    for (std::size_t i = 0; i < faces.Indices.size(); i += 3) {
        const auto cornerOf = [&](std::size_t corner) { return faces.Vertices[faces.Indices[i + corner]].Position; };
        const Vector3 a = cornerOf(0), b = cornerOf(1), c = cornerOf(2);
        const auto isApart = [&](float Vector3::* axis) {
            return std::max({a.*axis, b.*axis, c.*axis}) < reach.Min.*axis ||
                   std::min({a.*axis, b.*axis, c.*axis}) > reach.Max.*axis;
        };
        if (isApart(&Vector3::X) || isApart(&Vector3::Y) || isApart(&Vector3::Z)) continue;
        const Vector3 out = Cross(b - a, c - a);
        for (std::size_t k = 0; k < edges.Indices.size(); ++k) {
            const Vector3 from = edges.Vertices[edges.Indices[k]].Position;
            const Vector3 to = edges.Vertices[edges.Indices[k % 3 == 2 ? k - 2 : k + 1]].Position;
            const float before = Dot(from - a, out), after = Dot(to - a, out);
            if (before * after > 0 || before == after) continue;
            const Vector3 at = Lerp(from, to, before / (before - after));
            if (Dot(Cross(b - a, at - a), out) >= 0 && Dot(Cross(c - b, at - b), out) >= 0 &&
                Dot(Cross(a - c, at - c), out) >= 0)
                return true;
        }
    }
    return false;
}

TEST(CarBodies, NothingFloatsBesideTheCar) {
    for (const CarValues* values : MasterCatalog::AllCars()) {
        const BodySkin skin(*values);
        const CarBodyDesign& design = skin.Design();
        BodyMesh body(skin, Finest);
        AddShell(body);
        AddArches(body);
        AddCabin(body);
        for (const BodyPlate& plate : design.Plates) AddPlate(body, plate);
        std::vector<Mesh> fixed{body.Body()}, loose;
        std::vector<Vector3> places;
        for (BodyBlock block : design.Blocks) {
            BodyMesh part(skin, Finest);
            places.push_back(block.At);
            block.Look = BodyLook::Trim;         // so that the block becomes a part of Body()
            block.Single = true;                 // without its mirror image on the car's other side
            block.Size += Vector3::One * 0.01f;  // a part that just touches the car is held, too
            AddBlock(part, block);
            loose.push_back(part.Body());
        }
        for (const BodyTube& tube : design.Tubes) {
            BodyMesh part(skin, Finest);
            places.push_back(tube.Path.front());
            AddTube(part, tube);
            loose.push_back(part.Body());
        }
        // A part that touches a fixed one is fixed, too, and can hold others. So `fixed` grows during this loop.
        for (std::size_t i = 0; i < fixed.size(); ++i)
            for (std::size_t k = loose.size(); k-- > 0;) {
                if (!Pierces(loose[k], fixed[i]) && !Pierces(fixed[i], loose[k])) continue;
                fixed.push_back(std::move(loose[k]));
                loose.erase(loose.begin() + static_cast<std::ptrdiff_t>(k));
                places.erase(places.begin() + static_cast<std::ptrdiff_t>(k));
            }
        for (const Vector3& at : places)
            ADD_FAILURE() << values->File << ": nothing holds the part at " << at.X << ", " << at.Y << ", " << at.Z;
    }
}

TEST(CarBodies, NoHoleGapesBesideTheWindows) {
    for (const CarValues* values : MasterCatalog::AllCars()) {
        const BodySkin skin(*values);
        const BodyCabin& cabin = skin.Design().Cabin;
        // In the car's middle, the windscreen curves out by Bow, and the rear window by 0.6 times as much.
        const float behindRearWindow = cabin.BackBase - cabin.Bow * 0.6f - 0.02f,
                    beforeWindscreen = cabin.WindscreenBase + cabin.Bow + 0.02f;
        for (const float z : {behindRearWindow, beforeWindscreen}) {
            if (cabin.IsOpen || z < skin.TailEnd() + 0.15f) continue;  // a hatchback's window ends in its tail
            for (const float x : {0.01f, 0.15f, 0.3f})
                for (std::size_t level = 0; level < 2; ++level)  // at the last level, the windows are flat
                    EXPECT_GT(HighestAt(*CarMeshes::Of(*values).Body[level], x, z), skin.DeckAt(x, z) - 0.05f)
                        << values->File << " at " << x << ", " << z << ", level " << level;
        }
    }
}

TEST(CarBodies, DriversSeeOverTheDoorAndAreSeenThroughTheRearWindow) {
    constexpr float CameraZ = -8.1f, CameraHeight = 3.5f;  // behind the car on the grid
    for (const CarValues* values : MasterCatalog::AllCars()) {
        const BodySkin skin(*values);
        const BodyCabin& cabin = skin.Design().Cabin;
        if (cabin.IsOpen || cabin.IsRoadster) continue;
        const CarMeshes& meshes = CarMeshes::Of(*values);
        const auto heightOf = [](const Vertex& vertex) { return vertex.Position.Y; };
        const Vector3 top = std::ranges::max_element(meshes.Helmet[0]->Vertices, {}, heightOf)->Position;
        EXPECT_GT(top.Y, skin.ShoulderAt(top.Z)) << values->File;
        // At the roof's rear edge, the line from the camera to the helmet must already be below the roof: then it has
        // come in through the rear window.
        const float edgeZ = cabin.RoofBack.X + 0.03f;  // a cabin's points are z and height
        const float sight = Lerp(CameraHeight, top.Y, InverseLerp(CameraZ, top.Z, edgeZ));
        EXPECT_LT(sight, HighestAt(*meshes.Body[0], top.X, edgeZ)) << values->File;
    }
}

TEST(CarBodies, TemplatesOfACarTakeThePlaceOfItsDesign) {
    CarValues values = *MasterCatalog::AllCars().front();
    values.CarChassis = "vehicles/driver";
    values.RearLeftWheel = "effects/boost-flame";
    const Object& car = ParkCar(values, /*parent=*/nullptr);
    EXPECT_NE(car.Find("Driver"), nullptr);
    EXPECT_EQ(car.Find("Body"), nullptr);
    EXPECT_NE(car.Find("BoostFlame"), nullptr) << "the rear left wheel";
    World::Instance().Clear();
}

TEST(TextureCompine, StampsPicturesInFourDirections) {
    using namespace TextureUtils;
    const auto stamp = Texture::Create(2, 2);
    // Lower left red, lower right green, upper left see-through, upper right blue.
    stamp->GetPixels() = {0xff0000ff, 0xff00ff00, 0x00123456, 0xffff0000};
    struct Case {
        TextureRotation Rotation;
        // The upper right corner of the stamp's square. A stamp that is turned Left lies a pixel farther right, one
        // that is turned Right a pixel higher, and one that is turned Down both.
        Vector2 Position;
        int RedX, RedY, GreenX, GreenY, BlueX, BlueY;
    };
    using enum TextureRotation;
    for (const Case& c : {Case{Up, {2, 2}, 0, 0, 1, 0, 1, 1}, Case{Up, {3.7f, 2.2f}, 1, 0, 2, 0, 2, 1},
                          Case{Down, {3, 3}, 3, 3, 2, 3, 2, 2}, Case{Left, {3, 2}, 3, 0, 3, 1, 2, 1},
                          Case{Right, {2, 3}, 0, 3, 0, 2, 1, 2}}) {
        SCOPED_TRACE(testing::Message() << "rotation " << static_cast<int>(c.Rotation));
        const auto layer = TextureCompine::ClearTexture(*Texture::Create(4, 4));
        TextureCompine::CompineTexture(*stamp, c.Position, *layer, c.Rotation);
        const auto at = [&](int x, int y) { return layer->GetPixels()[static_cast<std::size_t>(y * 4 + x)]; };
        EXPECT_EQ(at(c.RedX, c.RedY), 0xff0000ffu);
        EXPECT_EQ(at(c.GreenX, c.GreenY), 0xff00ff00u);
        EXPECT_EQ(at(c.BlueX, c.BlueY), 0xffff0000u);
        EXPECT_EQ(std::ranges::count(layer->GetPixels(), 0u), 13) << "the rest stays clear";
    }
}

}  // namespace vexa
