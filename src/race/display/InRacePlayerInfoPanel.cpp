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
    } else if (!markerInitialized) {
        markerInitialized = true;
        // The arrow waits above its place until MoveArrow lets it come down.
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

// Moves the mark up until it touches no mark of a nearer car. The marks are round. The position of a mark is the
// position of its lowest point.
Vector2 InRacePlayerInfoPanel::ClearOfNearer(Vector2 position) const {
    const float unscaledRadius = inspPositionDisplay->Owner().Get<Rect>()->Size.Y / 2;
    const float radius = unscaledRadius * Owner().LocalScale().Y;
    // When this mark has moved clear of one mark, it may touch another that was checked before. So all are checked
    // again until this mark stays where it is.
    for (bool hasMoved = true; hasMoved;) {
        hasMoved = false;
        for (const Object* panel : Owner().Parent()->Children()) {
            const auto* other = panel->Get<InRacePlayerInfoPanel>();
            if (!other || !panel->IsActive()) continue;
            const bool showsPlaceOrTier = other->_distance > 0;
            const bool isNearer = other->_distance < _distance;
            if (!showsPlaceOrTier || !isNearer) continue;
            const float othersRadius = unscaledRadius * panel->LocalScale().Y;
            // If this mark stood at `covering`, its middle would lie on the middle of the nearer mark.
            const Vector2 covering = panel->Get<Rect>()->Position + Vector2{0, othersRadius - radius};
            const Vector2 betweenMiddles = position - covering;
            const float touching = radius + othersRadius;  // between the middles of two marks that just touch
            constexpr float Rounding = 0.01f;
            if (Length(betweenMiddles) >= touching - Rounding) continue;
            position.Y = covering.Y + std::sqrt(touching * touching - betweenMiddles.X * betweenMiddles.X);
            hasMoved = true;
        }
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
        const float radius = std::max(own.Height, 1.0f) / 2;
        const float radiiToList = Distance(middle, nearest) / radius;
        // The mark can't be seen when it touches the list, and is fully seen from a gap of one radius on.
        opacity = std::min(opacity, Clamp01(radiiToList - 1));
    }
    return opacity;
}

bool InRacePlayerInfoPanel::IsBehindBridge(Vector3 eye) const {
    // Metres. A bridge can hide a car only when the car is at least this much higher or lower than the camera.
    constexpr float LeastHeightDifference = 4;
    const Vector3 toMark = carData->Owner().Position() + Vector3::Up * Height - eye;
    if (std::abs(toMark.Y) < LeastHeightDifference) return false;
    const LayerMask road = 1u << Physics::Layer("Track");
    const float distance = Length(toMark);
    const float rayLength = distance - 1;  // the ray ends a metre before the mark
    return Physics::Ray(eye, toMark / distance, rayLength, road).Hit != nullptr;
}

// A rival's mark fades while the rival is behind a bridge. The player's arrow fades as soon as it has come down: by
// then he knows which car is his, and the arrow would only hide the road.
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
    // The mark fades over the last 20 metres before HiddenFrom, and over the first metre beyond ShownFrom.
    const float byDistance = Clamp01((HiddenFrom - seen.Z) / 20) * Clamp01(seen.Z - ShownFrom);
    group.Alpha = isVisible ? byDistance * _opacity * carsOpacity : 0;
    const bool showsPlaceOrTier = isVisible && inspPositionDisplay->Owner().IsActive();
    _distance = showsPlaceOrTier ? seen.Z : 0;
    if (!isVisible) return;
    Rect& rect = *Owner().Get<Rect>();
    const float scale = rect.GetCanvas()->PixelScale();
    Owner().SetLocalScale(Vector3::One * std::clamp(FullSizeUntil / seen.Z, 0.45f, 1.0f));
    rect.Position = {seen.X / scale, seen.Y / scale};
    // Only marks with a place or a tier make way for nearer marks and for the list of places. The player's arrow
    // doesn't.
    if (!showsPlaceOrTier) return;
    rect.Position = ClearOfNearer(rect.Position);
    group.Alpha *= OpacityBesideList(*inspPositionDisplay->Owner().Get<Rect>());
}

}  // namespace vexa
