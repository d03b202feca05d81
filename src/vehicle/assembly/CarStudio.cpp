/*
 * Builds a small scene to look at parked cars: a low sun, air, a ground plane, the cars and one
 * camera. ShowCar splits the name it gets into a car and a view, and looks up both before it makes
 * any object, so a wrong name leaves no half-built scene. ShowAll takes the same steps for the
 * whole catalog, with a fixed view.
 */
#include <algorithm>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Shapes.h"
#include "engine/graphics/effects/PostEffects.h"
#include "engine/scene/Show.h"
#include "gamedata/MasterCatalog.h"
#include "vehicle/assembly/ParkedCar.h"

// Cars in the evening light: `--show car/NAME`, or `car/NAME/VIEW` with a name from Views. `car/all` shows all cars, in
// rows.
namespace vexa {

namespace {

struct View {
    std::string_view Name;
    float Heading, Pitch, Distance;  // degrees, degrees, metres
};
// The first view has an empty name, so ShowCar finds it when no view is asked for. "ghost" also
// changes the car's look, not just the camera.
constexpr View Views[] = {{"", 140, 6.5f, 7.4f},     {"back", 42, 8, 7.4f},   {"side", 90, 4, 8.2f},
                          {"front", 180, 6, 7.6f},   {"top", 130, 48, 8.2f},  {"tail", 0, 6, 7.6f},
                          {"chase", 0, 19.5f, 8.6f}, {"ghost", 142, 12, 7.8f}};

void MakeStage(float shadowDistance) {
    Object& sun = Object::Create("Sun");
    sun.SetLocalRotation(Quaternion::Euler(25, 92, 0));
    sun.Add<Light>().ShadowDistance = shadowDistance;
    Object::Create("Air").Add<Environment>();
    Object& ground = Object::Create("Ground");
    MeshRenderer& floor = ground.Add<MeshRenderer>();
    floor.SetMesh(std::make_shared<Mesh>(MakePlane(160, 160, /*cells=*/32, Color::Hex("#6B6371"))));
    floor.CastsShadow = false;
}

void Park(const CarValues& values, Vector3 position, float heading, bool ghost = false) {
    Object& car = ParkCar(values, /*parent=*/nullptr);
    car.SetPlace(position, Quaternion::Euler(0, heading, 0));
    const Color mainPaint = values.CarColorRed;  // the skin's picture is red where this paint goes
    if (ghost) TurnIntoGhost(car, mainPaint);
}

// Steps back from the point, against the direction of sight, by the view's distance. So the point
// stays in the middle of the picture whatever the angles are.
void LookAt(Vector3 point, const View& view, float fieldOfView) {
    Camera& camera = Object::Create("Camera").Add<Camera>();
    camera.FieldOfView = fieldOfView;
    const Quaternion turn = Quaternion::Euler(view.Pitch, view.Heading, 0);
    camera.Owner().SetPlace(point - turn * Vector3::Forward * view.Distance, turn);
    camera.Owner().Add<PostEffects>();
}

bool ShowAll() {
    MakeStage(45);
    constexpr int Columns = 7;
    int i = 0;
    for (const CarValues* values : MasterCatalog::AllCars()) {
        // Car 9, for example, gets column 2 and row 1, so it stands at x = -3.6, z = 6.4.
        // Subtracting 3 centres a full row of seven on x = 0.
        const float column = static_cast<float>(i % Columns), row = static_cast<float>(i / Columns);
        Park(*values, {(column - 3) * 3.6f, 0, row * 6.4f}, 200);
        ++i;
    }
    LookAt({0, 0, 5.2f}, {"", 0, 27, 24}, 38);
    return true;
}

bool ShowCar(std::string_view name) {
    if (name == "all") return ShowAll();
    // Without a slash, find gives npos, which min turns into the length: the whole name is the
    // file and the view is empty.
    const std::size_t slash = std::min(name.find('/'), name.size());
    const std::string_view file = name.substr(0, slash), viewName = name.substr(std::min(slash + 1, name.size()));
    const CarValues* car = MasterCatalog::FindCarOfFile(file);
    const auto view = std::ranges::find(Views, viewName, &View::Name);
    if (!car) LogError("A car is shown by the name of its file in content/cars/, without the ending");
    if (!car || view == std::end(Views)) return false;
    MakeStage(14);
    Park(*car, {}, 0, viewName == "ghost");
    LookAt({0, 0.66f, 0}, *view, 28);
    return true;
}

const RegisterShow registered("car", ShowCar);

}  // namespace

}  // namespace vexa
