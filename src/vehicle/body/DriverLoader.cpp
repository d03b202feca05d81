#include "vehicle/body/DriverLoader.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Camera.h"
#include "engine/ui/Sprite.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

static RegisterComponent<DriverLoader> registered("DriverLoader");

// In an open car the driver is a whole figure, made from DriverPrefab. In a closed car he was made together with the
// body, and DriverPrefab is empty.

// A player's avatar is a portrait with a helmet, and his driver wears the same helmet. A portrait is drawn in layers.
// In every portrait, the layers with these two numbers show the helmet and its stripe.
static constexpr std::size_t HelmetLayer = 4, StripeLayer = 5;

void DriverLoader::MyStart(const std::string& avatar) {
    if (!DriverMesh && !DriverPrefab.empty()) Seat();
    Wear(avatar);
}

// Makes the figure and puts it into the car.
void DriverLoader::Seat() {
    Object* driver = Instantiate(DriverPrefab, DriverSpot ? DriverSpot.Get() : &Owner());
    DriverMesh = driver ? driver->GetInChildren<MeshRenderer>() : nullptr;
    if (!DriverMesh) return;
    DriverMaterial = DriverMesh->GetMaterial()->Clone();  // a change to it shows on this driver only
    DriverMesh->SetMaterial(DriverMaterial);
    const auto find = [driver](const char* part) {
        const Object* found = driver->Find(part);
        return found ? found->Get<MeshRenderer>() : nullptr;
    };
    Helmet = find("Helmet");
    HelmetStripe = find("Stripe");
}

// Black helmets would be lost in the dark behind the windows.
static Color Lit(Color color) {
    constexpr float Least = 0.3f;
    return {std::max(color.R, Least), std::max(color.G, Least), std::max(color.B, Least), color.A};
}

void DriverLoader::Wear(const std::string& avatar) {
    const auto* portrait = engine::Sprite::Find(MasterCatalog::SpriteCatalog().GetPlayerAvatar(avatar));
    if (!portrait || portrait->Layers.size() <= StripeLayer) return;
    const SpriteLayer &helmet = portrait->Layers[HelmetLayer], &stripe = portrait->Layers[StripeLayer];
    // In the portrait, the helmet blends from a gloss at the top (Fill) into its real colour (FillTo). The stripe has
    // only one colour.
    if (Helmet) Helmet->Tint = Lit(helmet.FillTo.value_or(Color()));
    if (HelmetStripe) HelmetStripe->Tint = Lit(stripe.Fill.value_or(Color()));
}

// In a closed car, there is no place for the helmet that can be seen both through the rear window and through the
// window of a door. So the helmet moves by `Rise` from one window to the other as the camera goes round the car.
void DriverLoader::OnLateFrame() {
    const Camera* camera = Camera::Main();
    if (!camera || !Helmet || !HelmetStripe || Rise == Vector3::Zero) return;
    const Vector3 eye = Owner().ToLocal(camera->Owner().Position());
    // Degrees: 0 when the camera is right behind the car, 90 when it is beside it.
    const float angle = std::atan2(std::abs(eye.X), -eye.Z) * RadiansToDegrees;
    constexpr float Start = 20, End = 50;  // the angles between which the helmet moves
    const float moved = SmoothStep(0, 1, InverseLerp(Start, End, angle));
    for (MeshRenderer* part : {Helmet.Get(), HelmetStripe.Get()}) part->Owner().SetLocalPosition(Rise * moved);
}

}  // namespace vexa
