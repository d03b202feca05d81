#include "vehicle/body/CarPaint.h"

#include <algorithm>
#include <map>

#include "engine/graphics/MeshRenderer.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/motion/Tween.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/SplatMapManager.h"
#include "vehicle/body/CarBodyDesign.h"
#include "vehicle/body/CarSkins.h"
#include "vehicle/body/TextureCompine.h"

// A car's paint has three colours, and a skin: a picture that says where on the body each of them lies. Over them come
// the decals, which are prints such as a number on the doors.
namespace vexa {

// This name means two things: the part of a mesh that the car's paint covers, and the shader that draws the paint.
static constexpr const char* BodyShader = "paint";
static constexpr const char* Channels[] = {"_ColorRed", "_ColorGreen", "_ColorBlue"};  // the shader's three colours

static const ColorAssetData* FindColor(const std::string& id) {
    return MasterCatalog::CustomizationCatalog().FindColor(id);
}

// Returns "TEX_" and the id of the skin that the model has by itself. The model's design names only the picture of this
// skin, so the id is looked up by the picture. If no skin has the picture, the picture's name stands in place of the
// id.
std::string CarPaint::GetSplatMap(const CarValues& values) {
    const std::string prefix = "TEX_";
    const std::string& picture = CarBodyDesign::Of(values).Skin;
    for (const auto& [id, skin] : SplatMapManager::Instance().SplatMapAssetBundle)
        if (skin.Data.SplatMap == picture) return prefix + id;
    return prefix + picture;
}

// A car's own decals, in one layer as large as its skin.
static std::shared_ptr<Texture> MakeDecalLayer(const DecalData& decals, const Texture& skin) {
    std::shared_ptr<Texture> layer = TextureUtils::TextureCompine::ClearTexture(skin);
    for (std::size_t i = 0; i < decals.TextureCount(); ++i) {
        const auto* sprite = engine::Sprite::Find(decals.Texture[i]);
        if (!sprite) continue;
        const std::shared_ptr<Texture> print = CarSkins::Draw(*sprite, static_cast<int>(sprite->Size.X));
        TextureUtils::TextureCompine::CompineTexture(*print, decals.Position[i], *layer, decals.Rotation[i]);
    }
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

// Sets the skin and the decals.
static void SetPictures(const CarValues& values, const CarLook& look, Material& paint) {
    const std::string chosen = SplatMapManager::Instance().GetSplatMap(look.Skin);
    const std::string& picture = chosen.empty() ? CarBodyDesign::Of(values).Skin : chosen;
    const std::shared_ptr<Texture> skin = CarSkins::Load(picture, values);
    if (!skin) return;
    paint.SetTexture("_TextureSplatmap", skin);
    // Some skins have a print for the doors. It takes the place of the car's own decals.
    const bool hasDoorPrint = CarSkins::FindDoorPrint(picture);
    paint.SetTexture("_TextureDecal", hasDoorPrint ? nullptr : DecalLayerOf(values, *skin));
}

// Makes the paint of one car. It is a copy of `source`, the paint that the body has so far. Where the look chooses no
// colour or skin, the car gets the model's own. A `carShader` draws the paint in place of BodyShader; no caller names
// one yet.
static std::shared_ptr<Material> MakePaint(const CarValues& values, const CarLook& look, const Material& source,
                                           const std::string& carShader) {
    const Color own[] = {values.CarColorRed, values.CarColorGreen, values.CarColorBlue};
    std::shared_ptr<Material> paint = source.Clone();
    if (!carShader.empty()) paint->SetShader(carShader);
    for (std::size_t i = 0; i < std::size(Channels); ++i) {
        const ColorAssetData* chosen = i < look.Colors.size() ? FindColor(look.Colors[i]) : nullptr;
        paint->SetColor(Channels[i], chosen ? chosen->Color : own[i]);
    }
    SetPictures(values, look, *paint);
    return paint;
}

void CarPaint::ApplyDefaultCosmetics(const CarValues& values, const CarLook& look, Object& chassis,
                                     const std::string& carShader) {
    std::shared_ptr<Material> paint;  // all parts of the body share it
    for (MeshRenderer* renderer : chassis.GetAllInChildren<MeshRenderer>(InactiveToo)) {
        const std::shared_ptr<Material> source = renderer->GetMaterial(BodyShader);
        const bool isPainted = source->ShaderName() == BodyShader || source->ShaderName() == carShader;
        if (!isPainted) continue;
        if (!paint) paint = MakePaint(values, look, *source, carShader);
        renderer->SetMaterial(BodyShader, paint);
    }
}

void CarPaint::FadeTo(const CarValues& values, const CarLook& look, Object& chassis) {
    constexpr const char* OldPaint = "Old Paint";
    if (Object* unfinished = chassis.FindDeep(OldPaint)) unfinished->DestroyNow();
    const std::vector<MeshRenderer*> renderers = chassis.GetAllInChildren<MeshRenderer>();
    // Bodies that CarModels builds have all their paint on one mesh.
    const auto painted = std::ranges::find_if(renderers, [](const MeshRenderer* renderer) {
        return renderer->GetMaterial(BodyShader)->ShaderName() == BodyShader;
    });
    if (painted == renderers.end()) return;
    const std::shared_ptr<Material> old = (*painted)->GetMaterial(BodyShader);
    ApplyDefaultCosmetics(values, look, chassis);

    old->SetBlending(Blend::Alpha);
    old->SetQueue(old->Queue() - 1);  // drawn before the windows, which also blend
    const std::shared_ptr<Material> unseen = old->Clone();
    unseen->SetFloat("_Transparency", 0);  // 0 is invisible, 1 is opaque
    MeshRenderer& coat = Object::Create(OldPaint, &(*painted)->Owner()).Add<MeshRenderer>();
    coat.TakeShape(**painted);
    coat.CastsShadow = false;
    coat.SetMaterial(unseen);  // windows, lamps and the like stay as they are
    coat.SetMaterial(BodyShader, old);
    Tween::To([] { return 1.0f; }, [old](float left) { old->SetFloat("_Transparency", left); }, 0, 0.5f)
        .SetEase(Ease::Linear)
        .SetTarget(&coat.Owner())
        .OnComplete([&coat] { coat.Owner().Destroy(); });
}

void CarPaint::ApplyCustomization(const CarValues& values, const CarLook& look, Object& chassis) {
    for (MeshRenderer* renderer : chassis.GetAllInChildren<MeshRenderer>(InactiveToo)) {
        const std::shared_ptr<Material> paint = renderer->GetMaterial(BodyShader);
        if (paint->ShaderName() != BodyShader) continue;  // parts with another shader keep their colours
        for (std::size_t i = 0; i < std::size(Channels) && i < look.Colors.size(); ++i)
            if (const ColorAssetData* chosen = FindColor(look.Colors[i])) paint->SetColor(Channels[i], chosen->Color);
        if (SplatMapManager::Instance().FindSplatMapAsset(look.Skin)) SetPictures(values, look, *paint);
        return;  // all parts of the body share this paint
    }
}

}  // namespace vexa
