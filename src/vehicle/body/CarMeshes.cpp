/*
 * Turns a car model's values into meshes and keeps them in two caches, one for the car's shapes
 * and one for plate texts. Of the values, only File enters the keys, so other values that change
 * under the same File don't reach meshes already kept. For the body, a BodySkin made from the
 * values shapes a BodyMesh, which the Add functions fill.
 */
#include "vehicle/body/CarMeshes.h"

#include <map>

#include "vehicle/body/WheelMesh.h"

namespace vexa {

using namespace engine;

// Tyres are drawn narrower than the physics has them, by this factor.
static constexpr float SeenWidth = 0.95f;

// Null lets callers test for a missing part, as CarModels does before it shows a helmet.
static std::shared_ptr<const Mesh> ShareUnlessEmpty(Mesh mesh) {
    return mesh.Vertices.empty() ? nullptr : std::make_shared<Mesh>(std::move(mesh));
}

CarMeshes CarMeshes::Make(const CarValues& values, CarUse use) {
    CarMeshes made;
    const BodySkin skin(values);
    for (int detail = 0; detail < CarDetails; ++detail) {
        const auto level = static_cast<std::size_t>(detail);
        BodyMesh body(skin, detail);
        AddShell(body);
        AddArches(body);
        AddCabin(body);
        AddCrew(body, use);
        AddFittings(body);
        made.Body[level] = std::make_shared<Mesh>(body.Body());
        made.TailLamps[level] = std::make_shared<Mesh>(body.TailLamps());
        made.Helmet[level] = ShareUnlessEmpty(body.Helmet());
        made.HelmetStripe[level] = ShareUnlessEmpty(body.HelmetStripe());
        made.Wheel[level] = std::make_shared<Mesh>(
            MakeWheelMesh(skin.Design().Wheels, values.WheelRadius, values.WheelWidth * SeenWidth, detail));
    }
    return made;
}

static std::map<std::pair<std::string, CarUse>, CarMeshes>& Made() {
    static std::map<std::pair<std::string, CarUse>, CarMeshes> made;
    return made;
}

bool CarMeshes::AreMadeForRaces(const CarValues& values) { return Made().contains({values.File, CarUse::Races}); }

const CarMeshes& CarMeshes::Of(const CarValues& values, CarUse use) {
    const std::pair key(values.File, use);
    const auto known = Made().find(key);
    // Arguments are evaluated before emplace runs, so without the lookup Make would run for known
    // models too. References handed out stay valid when the map grows.
    return known != Made().end() ? known->second : Made().emplace(key, Make(values, use)).first->second;
}

std::shared_ptr<const Mesh> CarMeshes::Number(const CarValues& values, const std::string& text) {
    static std::map<std::pair<std::string, std::string>, std::shared_ptr<const Mesh>> made;
    const auto [known, isNew] = made.try_emplace({values.File, text});
    // A new entry starts as null. If the model has no plates it stays null, and later calls don't
    // build again.
    if (isNew) {
        const BodySkin skin(values);
        constexpr int Finest = 0;
        BodyMesh body(skin, Finest);
        AddNumber(body, text);
        known->second = ShareUnlessEmpty(body.Body());
    }
    return known->second;
}

}  // namespace vexa
