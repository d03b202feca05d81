/*
 * Gives a car body its three paints and the skin that says where they lie. ApplyDefaultCosmetics
 * puts one new material on the body's painted renderers. ApplyCustomization changes such a
 * material in place, so it belongs after the other, and it finds nothing to change if that gave
 * the body a shader other than "paint".
 */
#include "vehicle/CarPaint.h"

#include "engine/MeshRenderer.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/SplatMapManager.h"
#include "vehicle/CarBodyDesign.h"
#include "vehicle/CarSkins.h"

namespace vexa {

static constexpr const char* BodyShader = "paint";
static constexpr const char* Channels[] = {"_ColorRed", "_ColorGreen", "_ColorBlue"};

static const ColorAssetData* FindColor(const std::string& id) {
    for (const ColorAssetData& color : MasterCatalog::CustomizationCatalog().AllColors)
        if (color.Id == id) return &color;
    return nullptr;
}

// Leaves the material's present skin alone when the car names no known splat map or its picture
// can't be loaded.
static void SetSkin(const CarValues& values, Material& paint) {
    const SplatMapManager& skins = SplatMapManager::Instance();
    if (!skins.IsSplatMap(values.CarSplatMap)) return;
    if (auto skin = CarSkins::Load(skins.GetSplatMap(values.CarSplatMap))) paint.SetTexture("_TextureSplatmap", skin);
}

void CarPaint::ApplyDefaultCosmetics(const CarValues& values, Object& chassis, const std::string& carShader) {
    const Color own[] = {values.CarColorRed, values.CarColorGreen, values.CarColorBlue};
    std::shared_ptr<Material> paint;
    for (MeshRenderer* renderer : chassis.GetAllInChildren<MeshRenderer>(true)) {
        const std::shared_ptr<Material> source = renderer->GetMaterial(BodyShader);
        // A body that already has carShader passes too, so it can be painted again.
        if (source->ShaderName() != BodyShader && source->ShaderName() != carShader) continue;
        if (!paint) {
            // Cloned once and then shared: the source material keeps its colours for others that
            // use it.
            paint = source->Clone();
            if (!carShader.empty()) paint->SetShader(carShader);
            for (std::size_t i = 0; i < 3; ++i) {
                // A missing or unknown id falls back to the car's own colour. With two ids, the
                // blue channel gets CarColorBlue.
                const ColorAssetData* chosen = i < values.Colors.size() ? FindColor(values.Colors[i]) : nullptr;
                paint->SetColor(Channels[i], chosen ? chosen->Color : own[i]);
            }
            paint->SetTexture("_TextureSplatmap", CarSkins::Load(CarBodyDesign::Of(values).Skin));
            // Must follow the design's skin, which it replaces when the car has a splat map of its
            // own.
            SetSkin(values, *paint);
        }
        renderer->SetMaterial(BodyShader, paint);
    }
}

void CarPaint::ApplyCustomization(const CarValues& values, Object& chassis) {
    for (MeshRenderer* renderer : chassis.GetAllInChildren<MeshRenderer>(true)) {
        const std::shared_ptr<Material> paint = renderer->GetMaterial(BodyShader);
        if (paint->ShaderName() != BodyShader) continue;
        // Here a missing or unknown id keeps the colour that the material has now.
        for (std::size_t i = 0; i < 3 && i < values.Colors.size(); ++i)
            if (const ColorAssetData* chosen = FindColor(values.Colors[i])) paint->SetColor(Channels[i], chosen->Color);
        SetSkin(values, *paint);
        // One is enough, since the body's renderers share their material after
        // ApplyDefaultCosmetics.
        return;
    }
}

}  // namespace vexa
