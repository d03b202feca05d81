#include "vehicle/body/DriverLoader.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Camera.h"
#include "engine/ui/Sprite.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

static RegisterComponent<DriverLoader> registered("DriverLoader");

// All portraits are drawn alike: these layers are the helmet and its stripe.
static constexpr std::size_t HelmetLayer = 4, StripeLayer = 5;

void DriverLoader::MyStart(const std::string& avatar) {
    if (!DriverMesh && !DriverPrefab.empty()) Seat();
    Wear(avatar);
}

void DriverLoader::Seat() {
    Object* driver = Instantiate(DriverPrefab, DriverSpot ? DriverSpot.Get() : &Owner());
    DriverMesh = driver ? driver->GetInChildren<MeshRenderer>() : nullptr;
    if (!DriverMesh) return;
    DriverMaterial = DriverMesh->GetMaterial()->Clone();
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
    // The helmet's picture blends from a gloss on top into its own colour; the stripe has only one.
    if (Helmet) Helmet->Tint = Lit(helmet.FillTo.value_or(Color()));
    if (HelmetStripe) HelmetStripe->Tint = Lit(stripe.Fill.value_or(Color()));
}

// Moves the helmet to the window through which the camera looks: the rear one or a door's.
void DriverLoader::OnLateFrame() {
    const Camera* camera = Camera::Main();
    if (!camera || !Helmet || !HelmetStripe || Rise == Vector3::Zero) return;
    constexpr float Behind = 20, Beside = 50;  // degrees between the camera and the line straight back from the car
    const Vector3 eye = Owner().ToLocal(camera->Owner().Position());
    const float risen =
        SmoothStep(0, 1, InverseLerp(Behind, Beside, std::atan2(std::abs(eye.X), -eye.Z) * RadiansToDegrees));
    for (MeshRenderer* part : {Helmet.Get(), HelmetStripe.Get()}) part->Owner().SetLocalPosition(Rise * risen);
}

}  // namespace vexa
