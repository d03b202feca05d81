#include "trackeditor/states/StateTrackMode.h"

#include <algorithm>
#include <set>

#include "engine/input/Gestures.h"
#include "engine/scene/Call.h"
#include "engine/ui/Button.h"
#include "engine/ui/motion/Tween.h"
#include "trackeditor/rules/RoadRules.h"
#include "trackeditor/rules/SegmentEdits.h"
#include "trackeditor/show/AddSegmentsControl.h"
#include "trackeditor/states/PanelTrackBlocks.h"
#include "trackeditor/states/StateAddTrackSegments.h"
#include "trackeditor/states/StateTrackSegmentsSelected.h"

namespace vexa {

static RegisterComponent<StateTrackMode> registered("StateTrackMode");
static RegisterCall<&StateTrackMode::OnOpenTrackButtonClicked> opens("StateTrackMode.OnOpenTrackButtonClicked");

static constexpr float RoadReach = 15;     // metres from the road's centre that count as touched
static constexpr float CellReach = 42.6f;  // metres from a cell's centre to its corners
static constexpr float SameLevel = 5;      // metres in height; a road further up or down lies on another level

void StateTrackMode::OnCreated() {
    StateWithView::OnCreated();
    _stateAddTrackSegment = Owner().GetInChildren<StateAddTrackSegments>(InactiveToo);
    _stateTrackSegmentsSelected = Owner().GetInChildren<StateTrackSegmentsSelected>(InactiveToo);
}

void StateTrackMode::OnStateActivated() {
    StateWithView::OnStateActivated();
    RefreshEditor();
    _stateEditTrack->CommandHistory->AddCommandHistoryChangedListener(*this, [this](auto&) { RefreshEditor(); });
}

void StateTrackMode::EndState() {
    _stateEditTrack->CommandHistory->RemoveCommandHistoryChangedListener(*this);
    AddSegmentsControl->UpdateControl(nullptr);
    StateWithView::EndState();
}

void StateTrackMode::OnChildStateEnded(StateBase& childState) {
    // Moving the camera is a child state, too, but changes nothing on the track.
    if (!_stateEditTrack->IsScreenManipulationState(&childState)) RefreshEditor();
}

void StateTrackMode::RefreshEditor() {
    AddSegmentsControl->UpdateControl(_stateEditTrack->Track());
    UpdateToolbar();
}

void StateTrackMode::UpdateToolbar() {
    OpenTrackButton->SetActive(IsOpenTrackAllowed());
    const bool mayPlay = _stateEditTrack->Track()->Closed();
    if (mayPlay && !PlayTrackButton->Interactable)
        Scale(PlayTrackButton->Owner(), 1, 0.4f).From(Vector3{1.2f, 1.2f, 1}).SetEase(Ease::OutBack);
    PlayTrackButton->Interactable = mayPlay;
    const bool isOnTop = StateManager->GetActiveState() == this;
    Hint->SetActive(isOnTop && !mayPlay);
}

// To open a track is to take its closed loop apart, so that the road can be lengthened again.
bool StateTrackMode::IsOpenTrackAllowed() const {
    return _stateEditTrack->Track()->Closed() && StateManager->GetActiveState() == this;
}

void StateTrackMode::OnOpenTrackButtonClicked() {
    if (!IsOpenTrackAllowed()) return;
    Track& track = *_stateEditTrack->Track();
    // SegmentEdits finds the data in the track itself.
    _stateEditTrack->ChangeTrack("Open Track", [&](TrackData&) { return SegmentEdits(track).SetClosed(false); });
}

void StateTrackMode::OnTrackBlockButtonClicked(ButtonTrackBlock& button) {
    Log("trackblockbtn " + button.BlockSource()->TypeId);
    if (StateManager->GetActiveState() == _stateTrackSegmentsSelected)
        _stateTrackSegmentsSelected->ChangeTrackBlock(*button.BlockSource());
}

// Looks for a road under the finger on the highest level first, then on the next lower one, and so on: where a bridge
// crosses the road, the player sees and touches the bridge.
std::vector<std::string> StateTrackMode::HitCheckTrackSegments(Vector2 touchPosition) const {
    Track& track = *_stateEditTrack->Track();
    const Spline* center = track.CenterLine();
    if (!center) return {};
    const auto levelOf = [](const TrackSegment& segment) { return RoadRules::MiddleOf(segment).Y; };
    std::set<float, std::greater<>> levels;
    for (const TrackSegment& segment : track.TrackSegments()) levels.insert(levelOf(segment));
    for (const float level : levels) {
        const Vector3 touched = _stateEditTrack->ToGroundPosition(touchPosition, level);
        // The search for the nearest point of the road starts a little above the touched point. Otherwise, at the edge
        // of a bridge, it would find the road below the bridge.
        const Vector3 road = center->Nearest(touched + Vector3::Up * (RoadRules::BridgeHeight / 2)).Position;
        GridGraph& roadGrid = _stateEditTrack->Path();
        const GridNode& cell = roadGrid.Nearest(touched);
        const auto distanceTo = [&](Vector3 place) { return std::hypot(place.X - touched.X, place.Z - touched.Z); };
        const bool isBesideRoad = distanceTo(road) > RoadReach || distanceTo(cell.Position) >= CellReach;
        const bool isOnOtherLevel = std::abs(road.Y - level) > SameLevel;
        if (isBesideRoad || isOnOtherLevel) continue;
        // Where the road crosses itself, there are two segments. The touched one comes first.
        std::vector<const TrackSegment*> segments;
        for (const std::size_t index : RoadRules::SegmentsAt(track.Data, cell.Position))
            segments.push_back(&track.TrackSegments()[index]);
        std::ranges::stable_sort(segments, {}, [&](const auto* each) { return std::abs(levelOf(*each) - level); });
        std::vector<std::string> found;
        for (const TrackSegment* segment : segments) found.push_back(segment->Id);
        return found;
    }
    return {};
}

bool StateTrackMode::HitCheckAddSegmentsControl(Vector2 screenPosition) const {
    return AddSegmentsControl->IsTouched(*_stateEditTrack->Camera, screenPosition);
}

void StateTrackMode::LengthenRoad() {
    _stateAddTrackSegment->Initialize(*_stateEditTrack,
                                      [this](Track& track) { AddSegmentsControl->UpdateControl(&track); });
    StateManager->SetActiveState(_stateAddTrackSegment);
}

// Called when another state opens over this one. The hint and the button stay while that state only moves the camera.
void StateTrackMode::OnStateParented(StateBase& childState) {
    if (_stateEditTrack->IsScreenManipulationState(&childState)) return;
    Hint->SetActive(false);
    OpenTrackButton->SetActive(false);
}

void StateTrackMode::UpdateState() {
    const Gesture& gesture = Gestures::Current();
    if (gesture.Kind == GestureKind::TouchDown && HitCheckAddSegmentsControl(gesture.Position)) return LengthenRoad();
    if (gesture.Kind == GestureKind::Tap) {
        std::vector<std::string> segments = HitCheckTrackSegments(gesture.Position);
        if (!segments.empty()) {
            _stateTrackSegmentsSelected->Initialize(*_stateEditTrack, segments.front());
            return StateManager->SetActiveState(_stateTrackSegmentsSelected);
        }
    }
    _stateEditTrack->UpdateState();  // moves the camera
}

}  // namespace vexa
