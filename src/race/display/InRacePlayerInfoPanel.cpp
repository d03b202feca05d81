#include "race/display/InRacePlayerInfoPanel.h"

#include "career/OpponentData.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "race/display/RacePositionsContainer.h"
#include "vehicle/effects/OutOfTheWay.h"

namespace vexa {

static RegisterComponent<InRacePlayerInfoPanel> registered("InRacePlayerInfoPanel");

static constexpr float MarkerLift = 70;  // canvas units by which the arrow comes down as the countdown begins

static const std::string& PickOrFirst(const std::vector<std::string>& sprites, int index) {
    const auto wanted = static_cast<std::size_t>(index);
    return sprites[wanted < sprites.size() ? wanted : 0];
}

void InRacePlayerInfoPanel::ShowPlace() {
    if (carData->CurrentPosition == _shownPlace) return;
    _shownPlace = carData->CurrentPosition;
    inspPositionDisplay->Sprite = PickOrFirst(ordinalNumbers, _shownPlace);
    // On the grid no car has a place yet. The player's own car never shows one, as he reads his place in the list.
    inspPositionDisplay->Owner().SetActive(_shownPlace > 0 && !IsLocal);
}

void InRacePlayerInfoPanel::Init(CarBaseData& car, bool isLocal) {
    if (EnvironmentSettings::Active().DisableInGameUI) {
        inspContainer->SetActive(false);
        return;
    }
    carData = &car;
    IsLocal = isLocal;
    for (const auto* list : World::Instance().FindAll<RacePositionsContainer>(InactiveToo))
        _lists.emplace_back(list->Owner().Get<Rect>());
    ShowPlace();
    if (!isLocal) {
        PlayerMarker->Owner().SetActive(false);
        State = MarkerState::Finish;
    } else if (!std::exchange(markerInitialized, true)) {
        TargetPlayerMarkerPosition = PlayerMarker->Position;
        PlayerMarker->Position.Y += MarkerLift;
    }
}

void InRacePlayerInfoPanel::Init(CarBaseData& car, bool isLocal, const OpponentData* opponentData) {
    Init(car, isLocal);
    liveSpriteUpdate = false;
    const int tier = opponentData ? opponentData->EventTier() : 0;
    inspPositionDisplay->Sprite = PickOrFirst(eventTierIcons, tier);
    inspPositionDisplay->Owner().SetActive(tier > 0);
}

void InRacePlayerInfoPanel::OnFrame() {
    if (!carData) return;
    if (liveSpriteUpdate) ShowPlace();
    if (State != MarkerState::Move) return;
    Vector2& arrow = PlayerMarker->Position;
    arrow = Lerp(arrow, TargetPlayerMarkerPosition, 2 * Time::Delta());
    if (std::abs(arrow.Y - TargetPlayerMarkerPosition.Y) < 0.5f) {
        arrow = TargetPlayerMarkerPosition;
        State = MarkerState::Finish;
    }
}

// Moves the mark up until it touches no mark of a nearer car. The marks are round, and their positions are those of
// their lowest points. The `_distance` of a hidden mark is 0.
Vector2 InRacePlayerInfoPanel::ClearOfNearer(Vector2 position) const {
    const float unscaledRadius = inspPositionDisplay->Owner().Get<Rect>()->Size.Y / 2;
    const float radius = unscaledRadius * Owner().LocalScale().Y;
    for (const Object* panel : Owner().Parent()->Children()) {
        const auto* nearer = panel->Get<InRacePlayerInfoPanel>();
        if (!nearer || !panel->IsActive() || nearer->_distance <= 0 || nearer->_distance >= _distance) continue;
        const float othersRadius = unscaledRadius * panel->LocalScale().Y, reach = radius + othersRadius;
        // If this mark stood at `covering`, its middle would lie on the middle of the nearer mark.
        const Vector2 covering = panel->Get<Rect>()->Position + Vector2{0, othersRadius - radius};
        const Vector2 away = position - covering;
        if (Length(away) < reach) position.Y = covering.Y + std::sqrt(reach * reach - away.X * away.X);
    }
    return position;
}

float InRacePlayerInfoPanel::OpacityBesideList(const Rect& mark) const {
    const Rectangle own = mark.ScreenRectangle();
    const Vector2 middle = own.Center();
    float opacity = 1;
    for (const Ref<Rect>& list : _lists) {
        if (!list || !list->Owner().IsActive()) continue;
        const Rectangle taken = list->ScreenRectangle();
        const Vector2 nearest{std::clamp(middle.X, taken.X, taken.X + taken.Width),
                              std::clamp(middle.Y, taken.Y, taken.Y + taken.Height)};
        const float radii = Distance(middle, nearest) / (std::max(own.Height, 1.0f) / 2);
        opacity = std::min(opacity, Clamp01(radii - 1));
    }
    return opacity;
}

bool InRacePlayerInfoPanel::IsBehindBridge(Vector3 eye) const {
    // Metres. A bridge can hide a car only when the car is at least this much higher or lower than the camera.
    constexpr float LeastStorey = 4;
    const Vector3 toMark = carData->Owner().Position() + Vector3::Up * Height - eye;
    if (std::abs(toMark.Y) < LeastStorey) return false;
    const LayerMask road = 1u << Physics::Layer("Track");
    const float length = Length(toMark) - 1;  // up to a metre before the mark
    return Physics::Ray(eye, toMark / Length(toMark), length, road).Hit != nullptr;
}

// A rival's mark fades behind a bridge. The player's own fades once its arrow has come down: it has shown him his car,
// and now he must see the road.
void InRacePlayerInfoPanel::UpdateOpacity(bool isBehindBridge) {
    const bool fades = IsLocal ? State == MarkerState::Finish : isBehindBridge;
    const float speed = IsLocal ? 3 : 5;  // of the full opacity, in a second
    _opacity = MoveTowards(_opacity, fades ? 0 : 1, speed * Time::Delta());
}

void InRacePlayerInfoPanel::OnLateFrame() {
    const Camera* camera = Camera::Main();
    if (!carData || !camera) return;
    // X and Y in pixels, Z in metres from the camera.
    const Vector3 seen = camera->WorldToScreen(carData->Owner().Position() + Vector3::Up * Height);
    auto& group = *Owner().Get<CanvasGroup>();
    const auto* outOfTheWay = carData->Owner().Get<OutOfTheWay>();
    const float carsOpacity = outOfTheWay ? outOfTheWay->Opacity() : 1;
    const bool isVisible = carData->Owner().IsActive() && carsOpacity > 0 && seen.Z > ShownFrom && seen.Z < HiddenFrom;
    UpdateOpacity(isVisible && !IsLocal && IsBehindBridge(camera->Owner().Position()));
    const float byDistance = Clamp01((HiddenFrom - seen.Z) / 20) * Clamp01(seen.Z - ShownFrom);
    group.Alpha = isVisible ? byDistance * _opacity * carsOpacity : 0;
    _distance = isVisible && inspPositionDisplay->Owner().IsActive() ? seen.Z : 0;
    if (!isVisible) return;
    Rect& rect = *Owner().Get<Rect>();
    const float scale = rect.GetCanvas()->PixelScale();
    Owner().SetLocalScale(Vector3::One * std::clamp(FullSizeUntil / seen.Z, 0.45f, 1.0f));
    rect.Position = {seen.X / scale, seen.Y / scale};
    if (_distance == 0) return;  // the panel shows no place, but the arrow or nothing
    rect.Position = ClearOfNearer(rect.Position);
    group.Alpha *= OpacityBesideList(*inspPositionDisplay->Owner().Get<Rect>());
}

}  // namespace vexa
