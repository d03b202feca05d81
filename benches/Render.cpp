#include "benches/Bench.h"
#include "core/UseEngine.h"
#include "engine/base/Random.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/DriverPause.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Shapes.h"
#include "engine/graphics/effects/PostEffects.h"

namespace vexa {

namespace {

// 170,000 triangles in 400 objects under the evening sun, and eight cars that drive between them.
class BusyScene : public Component {
public:
    static constexpr int Things = 392, Cars = 8;

    void OnCreated() override {
        Random random(3);
        const std::shared_ptr<const Mesh> ground = std::make_shared<Mesh>(MakePlane(600, 600, /*cells=*/24));
        Place("Ground", ground, {})->SetMaterial(Material::Create("ground"));
        std::vector<std::shared_ptr<const Mesh>> kinds;
        const Color colors[] = {Color::Hex("#6D9A3F"), Color::Hex("#A89684"), Color::Hex("#E9C46A"),
                                Color::Hex("#2A9D8F")};
        for (int i = 0; i < 12; ++i)
            kinds.push_back(
                std::make_shared<Mesh>(MakeSphere(1 + 0.2f * static_cast<float>(i), /*segments=*/21, colors[i % 4])));
        // The ground is the first of the things.
        for (int i = 1; i < Things; ++i) {
            const float ahead = random.Range(12.0f, 190.0f);  // metres; the farther, the more they spread to the sides
            Place("Thing", random.Pick(kinds), {random.Range(-0.6f, 0.6f) * ahead, random.Range(0.0f, 3.0f), ahead});
        }
        const std::shared_ptr<const Mesh> car = std::make_shared<Mesh>(MakeSphere(1.4f, /*segments=*/21));
        for (int i = 0; i < Cars; ++i) {
            MeshRenderer* shown = Place("Car", car, {});
            shown->SetMaterial(Material::Create("paint"));
            _cars.push_back(&shown->Owner());
        }
        Object& sun = Object::Create("Sun", &Owner());
        sun.SetLocalRotation(Quaternion::Euler(24, 55, 0));
        sun.Add<Light>();
        Object::Create("Air", &Owner()).Add<Environment>();
        _camera = &Object::Create("Camera", &Owner());
        _camera->Add<Camera>();
        _camera->Add<PostEffects>();
    }

    void OnFrame() override {
        // The cars and the camera drive to and fro, so that each measurement sees the same.
        const float way = 12 + 12 * std::sin(static_cast<float>(Time::Now()));
        for (int i = 0; i < Cars; ++i) {
            const float lane = static_cast<float>(i % 4) * 3 - 4.5f;
            _cars[static_cast<std::size_t>(i)]->SetLocalPosition({lane, 0.8f, way + 8 + static_cast<float>(i) * 4});
        }
        _camera->SetPlace({0, 5, way - 14}, Quaternion::Euler(8, 0, 0));
    }

private:
    MeshRenderer* Place(const char* name, std::shared_ptr<const Mesh> mesh, Vector3 position) {
        Object& object = Object::Create(name, &Owner());
        object.SetLocalPosition(position);
        MeshRenderer& shown = object.Add<MeshRenderer>();
        shown.SetMesh(std::move(mesh));
        return &shown;
    }

    std::vector<Object*> _cars;
    Object* _camera = nullptr;
};

void OpenBusyScene() {
    OpenUnseenWindow();
    Time::DriveByHand(0);
    World::Instance().Clear();
    Object::Create("Scene").Add<BusyScene>();
    // The first frames take longer, because shaders are compiled.
    for (int i = 0; i < 5; ++i) World::Instance().Frame(1 / 60.0f);
    Renderer::Finish();
}

// How many milliseconds a frame takes until it is drawn.
double SceneFrame() {
    OpenBusyScene();
    const double time = MedianOf(41, DrawFrame);
    World::Instance().Clear();
    return time;
}

// How many milliseconds of a frame are the game's own work, without the graphics driver.
double SceneCpu() {
    OpenBusyScene();
    double time = 0;
    {
        const DriverPause pause;
        time = MedianOf(41, [] { return 1000 * SecondsOf([] { World::Instance().Frame(1 / 60.0f); }); });
    }
    World::Instance().Clear();
    return time;
}

const Bench frameTime("scene-frame-ms", "ms", "<25", SceneFrame);
const Bench cpuTime("scene-cpu-ms", "ms", "<0.6", SceneCpu);

}  // namespace

}  // namespace vexa
