#include "vehicle/body/CarPaint.h"

#include <map>

#include "engine/graphics/MeshRenderer.h"
#include "engine/ui/Sprite.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/SplatMapManager.h"
#include "vehicle/body/CarBodyDesign.h"
#include "vehicle/body/CarSkins.h"
#include "vehicle/body/TextureCompine.h"

namespace vexa {

// The part of a mesh that the car's paint covers, and also the shader that draws it.
static constexpr const char* BodyShader = "paint";
static constexpr const char* Channels[] = {"_ColorRed", "_ColorGreen", "_ColorBlue"};

static const ColorAssetData* FindColor(const std::string& id) {
    return MasterCatalog::CustomizationCatalog().FindColor(id);
}

static constexpr std::string_view TexturePrefix = "TEX_";  // and a skin's id behind it: the name of its texture

std::string CarPaint::GetSplatMap(const CarValues& values) {
    const std::string& own = CarBodyDesign::Of(values).Skin;
    for (const auto& [id, skin] : SplatMapManager::Instance().SplatMapAssetBundle)
        if (skin.Data.SplatMap == own) return std::string(TexturePrefix) + id;
    return std::string(TexturePrefix) + own;
}

// A car's own prints, in one layer as large as its skin.
static std::shared_ptr<Texture> MakeDecalLayer(const DecalData& decals, const Texture& skin) {
    std::shared_ptr<Texture> layer = TextureUtils::TextureCompine::ClearTexture(skin);
    for (std::size_t i = 0; i < decals.TextureCount(); ++i)
        if (const auto* sprite = engine::Sprite::Find(decals.Texture[i]))
            TextureUtils::TextureCompine::CompineTexture(*CarSkins::Draw(*sprite, static_cast<int>(sprite->Size.X)),
                                                         decals.Position[i], *layer, decals.Rotation[i]);
    return layer;
}

static std::shared_ptr<Texture> DecalLayerOf(const CarValues& values, const Texture& skin) {
    const DecalData& decals = CarBodyDesign::Of(values).Decals;
    if (decals.TextureCount() == 0) return nullptr;
    static std::map<std::string, std::shared_ptr<Texture>> layers;  // by car model
    std::shared_ptr<Texture>& layer = layers[values.File];
    if (!layer) layer = MakeDecalLayer(decals, skin);
    return layer;
}

static void SetPictures(const CarValues& values, const CarLook& look, Material& paint) {
    const std::string chosen = SplatMapManager::Instance().GetSplatMap(look.Skin);
    const std::string& picture = chosen.empty() ? CarBodyDesign::Of(values).Skin : chosen;
    const std::shared_ptr<Texture> skin = CarSkins::Load(picture, values);
    if (!skin) return;
    paint.SetTexture("_TextureSplatmap", skin);
    // A skin that prints on the doors takes the place of the car's own prints.
    paint.SetTexture("_TextureDecal", CarSkins::FindDoorPrint(picture) ? nullptr : DecalLayerOf(values, *skin));
}

// The model's own colours and skin stand in for what the look doesn't choose.
void CarPaint::ApplyDefaultCosmetics(const CarValues& values, const CarLook& look, Object& chassis,
                                     const std::string& carShader) {
    const Color own[] = {values.CarColorRed, values.CarColorGreen, values.CarColorBlue};
    std::shared_ptr<Material> paint;
    for (MeshRenderer* renderer : chassis.GetAllInChildren<MeshRenderer>(InactiveToo)) {
        const std::shared_ptr<Material> source = renderer->GetMaterial(BodyShader);
        if (source->ShaderName() != BodyShader && source->ShaderName() != carShader) continue;
        if (!paint) {
            paint = source->Clone();
            if (!carShader.empty()) paint->SetShader(carShader);
            for (std::size_t i = 0; i < std::size(Channels); ++i) {
                const ColorAssetData* chosen = i < look.Colors.size() ? FindColor(look.Colors[i]) : nullptr;
                paint->SetColor(Channels[i], chosen ? chosen->Color : own[i]);
            }
            SetPictures(values, look, *paint);
        }
        renderer->SetMaterial(BodyShader, paint);
    }
}

void CarPaint::ApplyCustomization(const CarValues& values, const CarLook& look, Object& chassis) {
    for (MeshRenderer* renderer : chassis.GetAllInChildren<MeshRenderer>(InactiveToo)) {
        const std::shared_ptr<Material> paint = renderer->GetMaterial(BodyShader);
        if (paint->ShaderName() != BodyShader) continue;
        for (std::size_t i = 0; i < std::size(Channels) && i < look.Colors.size(); ++i)
            if (const ColorAssetData* chosen = FindColor(look.Colors[i])) paint->SetColor(Channels[i], chosen->Color);
        if (SplatMapManager::Instance().FindSplatMapAsset(look.Skin)) SetPictures(values, look, *paint);
        return;  // all parts of the body share this paint
    }
}

}  // namespace vexa
