/*
 * Puts the theme's ramp textures on the cars' paint: MeetCars finds the cars, ProcessCar picks the
 * ramps that are set, and SetTextureProperty finds the material to change.
 */
#include "track/rules/ProcessCars.h"

#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Texture.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// Looks the cars up once per call, so a car that joins the scene later keeps its old ramps until
// the next call.
void ProcessCars::MeetCars(Track&) {
    if (CreateFor != ObjectMode::Play) return;
    const auto cars = World::Instance().FindAll<CarBaseData>();
    if (cars.empty()) return LogError(Name() + ": No cars on scene");
    for (CarBaseData* car : cars) ProcessCar(car->Owner());
}

void ProcessCars::ProcessCar(Object& car) const {
    if (!DiffuseRamp.empty()) SetTextureProperty(car, "_DiffuseRamp", DiffuseRamp);
    if (!SpecularRamp.empty()) SetTextureProperty(car, "_SpecularRamp", SpecularRamp);
}

// Walks the renderers only up to the first one with the paint shader; if none has it, the car
// stays as it was.
void ProcessCars::SetTextureProperty(Object& carRoot, const std::string& shaderPropertyName,
                                     const std::string& texture) const {
    const auto parts = carRoot.GetAllInChildren<MeshRenderer>();
    if (parts.empty()) return LogError("No renderers found on " + carRoot.Name);
    for (const MeshRenderer* part : parts) {
        const auto paint = part->GetMaterial("paint");
        if (paint->ShaderName() != "paint") continue;  // no paint here: GetMaterial gave another material
        paint->SetTexture(shaderPropertyName, Texture::Load(texture));
        return;  // all parts of the car share this paint
    }
}

static RegisterComponent<ProcessCars> registered("ProcessCars");

}  // namespace vexa
