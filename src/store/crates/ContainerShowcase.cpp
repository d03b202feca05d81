/*
 * Fills a panel with a car's name, maker, stars and league, and lends the garage stage to that car
 * for a few seconds. Show waits until _isClosed is set or the time runs out, and Close then clears
 * the panel and the stage.
 */
#include "store/crates/ContainerShowcase.h"

#include "core/sound/SoundManager.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "garage/GarageVehicleInstantiator.h"
#include "garage/MakerEmblem.h"
#include "player/record/PlayerData.h"

namespace vexa {

static const RegisterComponent<ContainerShowcase> registered("ContainerShowcase");

void ContainerShowcase::OnCreated() {
    // The tap only sets the flag. Show notices it and does the closing, so whoever awaits Show
    // goes on afterwards.
    Owner().Get<Button>()->Clicked.Add(this, [this] { _isClosed = true; });
}

// Presents a car that the player has just got. Ends after a while, or when he taps.
Routine ContainerShowcase::Show(std::string carId) {
    const CarValues& car = MasterCatalog::GetCarAssetData(carId);
    // The flag is still true from the start or the last show, and would end the wait below at
    // once.
    _isClosed = false;
    Owner().SetActive(true);
    inspCarName->Value = car.Name();
    inspManufactorerLogo->Show(&car);
    inspRarityStars->Sprite = car.Rarity->Stars;
    // The upper tint keeps the opacity that it had, and the lower one fades out completely.
    inspBG->Tint = car.Rarity->Color.WithAlpha(inspBG->Tint.A);
    inspBG->BottomTint = car.Rarity->Color.WithAlpha(0);
    inspLeagueBG->Sprite = car.League->IconInCardInfo;
    if (auto* stage = GarageVehicleInstantiator::Instance()) {
        stage->Initialize(InventoryCarData(carId, InventoryCarData::CardsToUnlock));
        stage->Celebrate();
    }
    SoundManager::PlayUISound("UI_main_car_unlock");
    Scale(inspCarName->Owner(), 1, 0.45f).From(Vector3{}).SetEase(Ease::OutBack);
    Scale(inspRarityStars->Owner(), 1, 0.4f).From(Vector3{}).SetDelay(0.25f).SetEase(Ease::OutBack);
    const double until = Time::Now() + static_cast<double>(Patience);
    co_await Until([this, until] { return _isClosed || Time::Now() >= until; });
    Close();
}

void ContainerShowcase::Close() {
    // When something else has closed the panel during a show, the Close at the end of Show stops
    // here and leaves the stage alone.
    if (!Owner().ActiveSelf()) return;
    // Ends the wait in Show when the call comes from outside.
    _isClosed = true;
    auto* stage = GarageVehicleInstantiator::Instance();
    if (const auto build = PlayerData::Self->PlayerBuilds.ActiveBuild(); stage && build && build->Car)
        stage->Initialize(*build->Car);  // the player's own car comes back
    Owner().SetActive(false);
}

}  // namespace vexa
