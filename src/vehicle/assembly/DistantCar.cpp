#include "vehicle/assembly/DistantCar.h"

#include "engine/base/Application.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Shapes.h"
#include "gamedata/MasterCatalog.h"
#include "vehicle/body/CarMeshes.h"
#include "vehicle/body/CarModels.h"
#include "vehicle/body/CarPaint.h"

namespace vexa {

static const RegisterComponent<DistantCar> registered("DistantCar");

// A dark box that fills the wheel arches. The car's coarsest mesh is open there, and one would see the land behind it.
static Mesh FillOfArches(const CarValues& values) {
    const Vector3 front = values.FrontRightWheelPos, rear = values.RearRightWheelPos;
    const float radius = values.WheelRadius;
    const Vector3 size{2 * front.X - values.WheelWidth, radius * 1.3f, front.Z - rear.Z + 2 * radius};
    constexpr float noBevel = 0;
    Mesh box = MakeBox(size, noBevel, Color::Hex("#121317"));
    for (MeshPart& part : box.Parts) part.Material = "surface";
    for (Vertex& vertex : box.Vertices) vertex.Position += Vector3{0, radius * 1.3f, (front.Z + rear.Z) / 2};
    return box;
}

// Joins the parts of the car into one mesh, in which no part can move by itself. Each part has several meshes, from
// fine to coarse; the last and coarsest one is taken.
static Mesh WholeCar(const CarValues& values) {
    const CarMeshes& meshes = CarMeshes::Of(values);
    Mesh whole = *meshes.Body.back();
    whole.Append(*meshes.TailLamps.back(), {});
    whole.Append(FillOfArches(values), {});
    for (const WheelPlace place : {WheelPlace::FL, WheelPlace::FR, WheelPlace::RL, WheelPlace::RR}) {
        Vector3 hub = CarModels::WheelPosition(values, place);
        hub.Y = values.WheelRadius;  // so the wheel stands on the ground, which is at height 0
        const Quaternion outwards = Quaternion::Euler(0, hub.X < 0 ? 180.0f : 0.0f, 0);
        whole.Append(*meshes.Wheel.back(), Matrix4::Transform(hub, outwards, Vector3::One));
    }
    whole.MergeParts();
    return whole;
}

void DistantCar::OnCreated() {
    const CarValues* values = MasterCatalog::FindCarOfFile(Car);
    if (!values) LogError("No car is called \"" + Car + "\"");
    if (!values || Application::IsHeadless()) return;
    auto& renderer = Owner().Add<MeshRenderer>();
    renderer.SetMesh(std::make_shared<Mesh>(WholeCar(*values)));
    renderer.SetMaterial("paint", Material::Named("car-body"));
    const CarLook modelsOwnLook;
    CarPaint::ApplyDefaultCosmetics(*values, modelsOwnLook, Owner());
}

}  // namespace vexa
