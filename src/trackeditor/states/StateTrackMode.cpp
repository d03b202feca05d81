#include "trackeditor/states/StateTrackMode.h"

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

static constexpr float RoadReach = 15;  // metres from the road's centre that count as touched
static constexpr float CellReach = 30;

void StateTrackMode::OnCreated() {
    StateWithView::OnCreated();
    _stateAddTrackSegment = Owner().GetInChildren<StateAddTrackSegments>(true);
    _stateTrackSegmentsSelected = Owner().GetInChildren<StateTrackSegmentsSelected>(true);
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
    const bool isOnTop = StateManager && StateManager->GetActiveState() == this;
    Hint->SetActive(isOnTop && !_stateEditTrack->Track()->Closed());
}

bool StateTrackMode::IsOpenTrackAllowed() const {
    return _stateEditTrack->Track()->Closed() && StateManager && StateManager->GetActiveState() == this;
}

void StateTrackMode::OnOpenTrackButtonClicked() {
    if (!IsOpenTrackAllowed()) return;
    Track& track = *_stateEditTrack->Track();
    _stateEditTrack->ChangeTrack("Open Track", [&](TrackData&) { return SegmentEdits(track).SetClosed(false); });
}

void StateTrackMode::OnTrackBlockButtonClicked(ButtonTrackBlock& button) {
    Log("trackblockbtn " + button.BlockSource()->TypeId);
    if (StateManager->GetActiveState() == _stateTrackSegmentsSelected)
        _stateTrackSegmentsSelected->ChangeTrackBlock(*button.BlockSource());
}

std::vector<std::string> StateTrackMode::HitCheckTrackSegments(Vector2 touchPosition) const {
    const Vector3 ground = _stateEditTrack->ToGroundPosition(touchPosition);
    const Track& track = *_stateEditTrack->Track();
    const Spline* center = track.CenterLine();
    if (!center) return {};
    const SplinePoint road = center->Nearest(ground);
    const GridNode& node = _stateEditTrack->Path().Nearest(ground);
    const auto apart = [&](Vector3 other) { return std::hypot(other.X - ground.X, other.Z - ground.Z); };
    if (apart(road.Position) > RoadReach || apart(node.Position) >= CellReach * 1.42f) return {};
    std::vector<std::string> found;
    for (const std::size_t index : RoadRules::SegmentsAt(track.Data, node.Position))
        found.push_back(track.Data.TrackSegmentDatas[index].Id);
    return found;
}

bool StateTrackMode::HitCheckAddSegmentsControl(Vector2 screenPosition) const {
    return AddSegmentsControl->IsTouched(_stateEditTrack->ToGroundPosition(screenPosition));
}

void StateTrackMode::SetFreehandMode() {
    _stateAddTrackSegment->Initialize(*_stateEditTrack,
                                      [this](Track& track) { AddSegmentsControl->UpdateControl(&track); });
    StateManager->SetActiveState(_stateAddTrackSegment);
}

void StateTrackMode::OnStateParented(StateBase& childState) {
    if (_stateEditTrack->IsScreenManipulationState(&childState)) return;
    Hint->SetActive(false);
    OpenTrackButton->SetActive(false);
}

void StateTrackMode::UpdateState() {
    const Gesture& gesture = Gestures::Current();
    if (gesture.Kind == GestureKind::TouchDown && HitCheckAddSegmentsControl(gesture.Position))
        return SetFreehandMode();
    if (gesture.Kind == GestureKind::Tap) {
        std::vector<std::string> segments = HitCheckTrackSegments(gesture.Position);
        if (!segments.empty()) {
            _stateTrackSegmentsSelected->Initialize(*_stateEditTrack, segments.front());
            return StateManager->SetActiveState(_stateTrackSegmentsSelected);
        }
    }
    _stateEditTrack->UpdateState();
}

}  // namespace vexa
