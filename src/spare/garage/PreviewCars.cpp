#include "spare/garage/PreviewCars.h"

#include <cmath>

#include "engine/base/Random.h"
#include "engine/graphics/MeshRenderer.h"
#include "gamedata/MasterCatalog.h"
#include "spare/gamedata/CarCustomizationManager.h"
#include "vehicle/assembly/ParkedCar.h"
#include "vehicle/body/CarSkins.h"

namespace vexa {

std::vector<Object*> CreatePreviewCarsOnly() {
    std::vector<Object*> made;
    for (const CarValues* values : MasterCatalog::AllCars()) {
        Object& car = ParkCar(*values, nullptr);
        car.Name = NamesOf(values->Base)[static_cast<std::size_t>(values->Base)];
        car.SetLocalPosition({0, 1, 0});
        made.push_back(&car);
    }
    return made;
}

// As strong as it gets, in any hue.
static Color DrawColor(Random& random) {
    const float hue = random.Range(0.0f, 6.0f), value = random.Range(0.5f, 1.0f);
    return Color{Clamp01(std::abs(hue - 3) - 1), Clamp01(2 - std::abs(hue - 2)), Clamp01(2 - std::abs(hue - 4)), 0} *
               value +
           Color{0, 0, 0, 1};
}

void RandomizeSplatmap(Object& car) {
    for (MeshRenderer* renderer : car.GetAllInChildren<MeshRenderer>(true)) {
        const std::shared_ptr<Material> paint = renderer->GetMaterial("paint");
        if (paint->ShaderName() != "paint") continue;
        const std::string skin = CarCustomizationManager::Instance().RandomizedSplatmap();
        if (!skin.empty()) paint->SetTexture("_TextureSplatmap", CarSkins::Load(skin));
        for (const char* channel : {"_ColorRed", "_ColorGreen", "_ColorBlue"})
            paint->SetColor(channel, DrawColor(Random::Shared()));
        return;
    }
}

}  // namespace vexa
