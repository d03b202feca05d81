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
        car.Name = ValueName(values->Base);
        car.SetLocalPosition({0, 1, 0});  // all in one place: they are photographed one after the other
        made.push_back(&car);
    }
    return made;
}

// A random hue, without any grey in it. On the colour circle, which is 6 long, red lies at 0, green at 2 and blue at 4.
static Color RandomColor(Random& random) {
    const float hue = random.Range(0.0f, 6.0f), brightness = random.Range(0.5f, 1.0f);
    const float red = Clamp01(std::abs(hue - 3) - 1);
    const float green = Clamp01(2 - std::abs(hue - 2));
    const float blue = Clamp01(2 - std::abs(hue - 4));
    return {red * brightness, green * brightness, blue * brightness, 1};
}

void RandomizeSplatmap(Object& car) {
    for (MeshRenderer* renderer : car.GetAllInChildren<MeshRenderer>(InactiveToo)) {
        const std::shared_ptr<Material> paint = renderer->GetMaterial("paint");
        if (paint->ShaderName() != "paint") continue;  // no paint here: GetMaterial gave another material
        const std::string skin = CarCustomizationManager::Instance().RandomizedSplatmap();
        if (!skin.empty()) paint->SetTexture("_TextureSplatmap", CarSkins::Load(skin));
        for (const char* channel : {"_ColorRed", "_ColorGreen", "_ColorBlue"})
            paint->SetColor(channel, RandomColor(Random::Shared()));
        return;  // all parts of the body share this paint
    }
}

}  // namespace vexa
