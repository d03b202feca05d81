#include "race/display/InRacePlayerInfoPanel.h"

#include "career/OpponentData.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"

namespace vexa {

static RegisterComponent<InRacePlayerInfoPanel> registered("InRacePlayerInfoPanel");

static constexpr float MarkerLift = 70;  // canvas units from which the arrow comes down

static const std::string& Pick(const std::vector<std::string>& sprites, int index) {
    const auto place = static_cast<std::size_t>(index);
    return sprites[place < sprites.size() ? place : 0];
}

void InRacePlayerInfoPanel::ShowPlace() {
    if (carData->CurrentPosition == _shownPlace) return;
    _shownPlace = carData->CurrentPosition;
    inspPositionDisplay->Sprite = Pick(ordinalNumbers, _shownPlace);
    // Nobody has a place on the grid, and one's own stands in the list.
    inspPositionDisplay->Owner().SetActive(_shownPlace > 0 && !IsLocal);
}

void InRacePlayerInfoPanel::Init(CarBaseData& car, bool isLocal) {
    if (EnvironmentSettings::Active().DisableInGameUI) {
        inspContainer->SetActive(false);
        return;
    }
    carData = &car;
    IsLocal = isLocal;
    ShowPlace();
    if (!isLocal) {
        PlayerMarker->Owner().SetActive(false);
        State = MarkerState::Finish;
    } else if (!std::exchange(markerInitialized, true)) {
        TargetPlayerMarkerPosition = PlayerMarker->Position;
        PlayerMarker->Position.Y += MarkerLift;
    }
    initialized = true;
}

void InRacePlayerInfoPanel::Init(CarBaseData& car, bool isLocal, const OpponentData* opponentData) {
    Init(car, isLocal);
    liveSpriteUpdate = false;
    const int tier = opponentData ? opponentData->EventTier() : 0;
    inspPositionDisplay->Sprite = Pick(eventTierIcons, tier);
    inspPositionDisplay->Owner().SetActive(tier > 0);
}

void InRacePlayerInfoPanel::OnFrame() {
    if (!initialized || !carData) return;
    if (liveSpriteUpdate) ShowPlace();
    if (State != MarkerState::Move) return;
    Vector2& place = PlayerMarker->Position;
    place = Lerp(place, TargetPlayerMarkerPosition, 2 * Time::Delta());
    if (std::abs(place.Y - TargetPlayerMarkerPosition.Y) < 0.5f) {
        place = TargetPlayerMarkerPosition;
        State = MarkerState::Finish;
    }
}

void InRacePlayerInfoPanel::OnLateFrame() {
    const Camera* camera = Camera::Main();
    if (!initialized || !carData || !camera) return;
    const Vector3 seen = camera->WorldToScreen(carData->Owner().Position() + Vector3::Up * Height);
    auto& group = *Owner().Get<CanvasGroup>();
    const bool isVisible = carData->Owner().IsActive() && seen.Z > ShownFrom && seen.Z < HiddenFrom;
    // The arrow has shown the player his car on the grid; behind the wheel the road is his.
    if (IsLocal && State != MarkerState::Start) _shown = std::max(_shown - Time::Delta() * 3, 0.0f);
    group.Alpha = isVisible ? Clamp01((HiddenFrom - seen.Z) / 20) * Clamp01(seen.Z - ShownFrom) * _shown : 0;
    if (!isVisible) return;
    Rect& rect = *Owner().Get<Rect>();
    const float scale = rect.GetCanvas()->PixelScale();
    rect.Position = {seen.X / scale, seen.Y / scale};
    Owner().SetLocalScale(Vector3::One * std::clamp(FullSizeUntil / seen.Z, 0.45f, 1.0f));
}

}  // namespace vexa
