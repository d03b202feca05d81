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

static constexpr const char* BodyShader = "paint";
static constexpr const char* Channels[] = {"_ColorRed", "_ColorGreen", "_ColorBlue"};

static const ColorAssetData* FindColor(const std::string& id) {
    return MasterCatalog::CustomizationCatalog().FindColor(id);
}

static constexpr std::string_view TexturePrefix = "TEX_";

std::string CarPaint::GetSplatMap(const CarValues& values) {
    const std::string& own = CarBodyDesign::Of(values).Skin;
    for (const auto& [id, skin] : SplatMapManager::Instance().SplatMapAssetBundle)
        if (skin.Data.SplatMap == own) return std::string(TexturePrefix) + id;
    return std::string(TexturePrefix) + own;
}

static void SetSkin(const CarLook& look, Material& paint) {
    const std::string picture = SplatMapManager::Instance().GetSplatMap(look.Skin);
    if (picture.empty()) return;
    if (auto skin = CarSkins::Load(picture)) paint.SetTexture("_TextureSplatmap", skin);
}

// The prints of a car's own, in one layer as large as its skin.
static std::shared_ptr<Texture> MakeDecalLayer(const DecalData& decals, const Texture& skin) {
    std::shared_ptr<Texture> layer = TextureUtils::TextureCompine::ClearTexture(skin);
    for (std::size_t i = 0; i < decals.TextureCount(); ++i)
        if (const auto* sprite = engine::Sprite::Find(decals.Texture[i]))
            TextureUtils::TextureCompine::CompineTexture(*CarSkins::Draw(*sprite, static_cast<int>(sprite->Size.X)),
                                                         decals.Position[i], *layer, decals.Rotation[i]);
    return layer;
}

static void SetOwnPictures(const CarValues& values, Material& paint) {
    const CarBodyDesign& design = CarBodyDesign::Of(values);
    const std::shared_ptr<Texture> skin = CarSkins::Load(design.Skin);
    if (!skin) return;
    paint.SetTexture("_TextureSplatmap", skin);
    static std::map<std::string, std::shared_ptr<Texture>> layers;  // by car model
    std::shared_ptr<Texture>& layer = layers[values.File];
    if (!layer && design.Decals.TextureCount() > 0) layer = MakeDecalLayer(design.Decals, *skin);
    if (layer) paint.SetTexture("_TextureDecal", layer);
}

void CarPaint::ApplyDefaultCosmetics(const CarValues& values, const CarLook& look, Object& chassis,
                                     const std::string& carShader) {
    const Color own[] = {values.CarColorRed, values.CarColorGreen, values.CarColorBlue};
    std::shared_ptr<Material> paint;
    for (MeshRenderer* renderer : chassis.GetAllInChildren<MeshRenderer>(true)) {
        const std::shared_ptr<Material> source = renderer->GetMaterial(BodyShader);
        if (source->ShaderName() != BodyShader && source->ShaderName() != carShader) continue;
        if (!paint) {
            paint = source->Clone();
            if (!carShader.empty()) paint->SetShader(carShader);
            for (std::size_t i = 0; i < 3; ++i) {
                const ColorAssetData* chosen = i < look.Colors.size() ? FindColor(look.Colors[i]) : nullptr;
                paint->SetColor(Channels[i], chosen ? chosen->Color : own[i]);
            }
            SetOwnPictures(values, *paint);
            SetSkin(look, *paint);
        }
        renderer->SetMaterial(BodyShader, paint);
    }
}

void CarPaint::ApplyCustomization(const CarLook& look, Object& chassis) {
    for (MeshRenderer* renderer : chassis.GetAllInChildren<MeshRenderer>(true)) {
        const std::shared_ptr<Material> paint = renderer->GetMaterial(BodyShader);
        if (paint->ShaderName() != BodyShader) continue;
        for (std::size_t i = 0; i < 3 && i < look.Colors.size(); ++i)
            if (const ColorAssetData* chosen = FindColor(look.Colors[i])) paint->SetColor(Channels[i], chosen->Color);
        SetSkin(look, *paint);
        return;
    }
}

}  // namespace vexa
