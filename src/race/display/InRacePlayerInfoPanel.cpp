#include "race/display/InRacePlayerInfoPanel.h"

#include "career/OpponentData.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "race/display/RacePositionsContainer.h"
#include "vehicle/effects/OutOfTheWay.h"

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
    // On the grid nobody has a place yet, and the player reads his own in the list.
    inspPositionDisplay->Owner().SetActive(_shownPlace > 0 && !IsLocal);
}

void InRacePlayerInfoPanel::Init(CarBaseData& car, bool isLocal) {
    if (EnvironmentSettings::Active().DisableInGameUI) {
        inspContainer->SetActive(false);
        return;
    }
    carData = &car;
    IsLocal = isLocal;
    for (const auto* list : World::Instance().FindAll<RacePositionsContainer>(true))
        _lists.emplace_back(list->Owner().Get<Rect>());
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

Vector2 InRacePlayerInfoPanel::ClearOfNearer(Vector2 place) const {
    const float half = inspPositionDisplay->Owner().Get<Rect>()->Size.Y / 2;
    const float own = half * Owner().LocalScale().Y;
    for (const Object* panel : Owner().Parent()->Children()) {
        const auto* nearer = panel->Get<InRacePlayerInfoPanel>();
        if (!nearer || !panel->IsActive() || nearer->_distance <= 0 || nearer->_distance >= _distance) continue;
        const float other = half * panel->LocalScale().Y, reach = own + other;
        const Vector2 from = panel->Get<Rect>()->Position + Vector2{0, other - own};  // from middle to middle
        const Vector2 away = place - from;
        if (Length(away) < reach) place.Y = from.Y + std::sqrt(reach * reach - away.X * away.X);
    }
    return place;
}

float InRacePlayerInfoPanel::ClearOfList(const Rect& mark) const {
    const Rectangle own = mark.ScreenRectangle();
    const Vector2 middle = own.Center();
    float clear = 1;
    for (const Ref<Rect>& list : _lists) {
        if (!list || !list->Owner().IsActive()) continue;
        const Rectangle taken = list->ScreenRectangle();
        const Vector2 nearest{std::clamp(middle.X, taken.X, taken.X + taken.Width),
                              std::clamp(middle.Y, taken.Y, taken.Y + taken.Height)};
        clear = std::min(clear, Clamp01(Distance(middle, nearest) / std::max(own.Height, 1.0f) * 2 - 1));
    }
    return clear;
}

void InRacePlayerInfoPanel::OnLateFrame() {
    const Camera* camera = Camera::Main();
    if (!initialized || !carData || !camera) return;
    const Vector3 seen = camera->WorldToScreen(carData->Owner().Position() + Vector3::Up * Height);
    auto& group = *Owner().Get<CanvasGroup>();
    const auto* fade = carData->Owner().Get<OutOfTheWay>();
    const float body = fade ? fade->Opacity() : 1;
    const bool isVisible = carData->Owner().IsActive() && body > 0 && seen.Z > ShownFrom && seen.Z < HiddenFrom;
    // The player's own mark fades after the start: the arrow has shown him his car, and now he must see the road.
    if (IsLocal && State != MarkerState::Start) _shown = std::max(_shown - Time::Delta() * 3, 0.0f);
    group.Alpha = isVisible ? Clamp01((HiddenFrom - seen.Z) / 20) * Clamp01(seen.Z - ShownFrom) * _shown * body : 0;
    _distance = isVisible && inspPositionDisplay->Owner().IsActive() ? seen.Z : 0;
    if (!isVisible) return;
    Rect& rect = *Owner().Get<Rect>();
    const float scale = rect.GetCanvas()->PixelScale();
    Owner().SetLocalScale(Vector3::One * std::clamp(FullSizeUntil / seen.Z, 0.45f, 1.0f));
    const Vector2 place{seen.X / scale, seen.Y / scale};
    rect.Position = _distance > 0 ? ClearOfNearer(place) : place;
    if (_distance > 0) group.Alpha *= ClearOfList(*inspPositionDisplay->Owner().Get<Rect>());
}

}  // namespace vexa
