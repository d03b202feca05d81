#include "trackeditor/states/StateTrackSegmentsSelected.h"

#include <algorithm>

#include "core/sound/SoundManager.h"
#include "engine/input/Gestures.h"
#include "engine/scene/Call.h"
#include "trackeditor/rules/RoadRules.h"
#include "trackeditor/show/TrackSegmentSelectionVisualizer.h"
#include "trackeditor/states/PanelTrackBlocks.h"
#include "trackeditor/states/StateTrackMode.h"

namespace vexa {

using S = StateTrackSegmentsSelected;
static RegisterComponent<S> registered("StateTrackSegmentsSelected");
static RegisterCall<&S::OnDeleteSegmentButtonClicked> deletesSegments("Segments.Delete");
static RegisterCall<&S::OnLiftSegmentButtonClicked> lifts("Segments.Lift");
static RegisterCall<&S::OnLowerSegmentButtonClicked> lowers("Segments.Lower");
static RegisterCall<&S::OnTwistButtonClicked> twists("Segments.Twist");
static RegisterCall<&S::OnRemoveTwistButtonClicked> untwists("Segments.Untwist");
static RegisterCall<&S::OnSideElementTypeToggleClicked> elements("Segments.ChangeElement");
static RegisterCall<&S::OnSideElementToggleClicked> sides("Segments.ChangeSide");

void StateTrackSegmentsSelected::Initialize(StateEditTrack& stateEditTrack, const std::string& selectedTrackSegment) {
    _stateEditTrack = &stateEditTrack;
    if (!_selected.empty()) LogError("Selection should be empty");
    _selected = {selectedTrackSegment};
}

void StateTrackSegmentsSelected::OnStateActivated() {
    StateWithView::OnStateActivated();
    _stateEditTrack->CommandHistory->AddCommandHistoryChangedListener(*this, [this](auto&) { SelectionChanged(); });
    SelectionChanged();
    SoundManager::PlayUISound("UI_main_tab");
}

void StateTrackSegmentsSelected::EndState() {
    _stateEditTrack->CommandHistory->RemoveCommandHistoryChangedListener(*this);
    ClearSelection();
    _stateEditTrack->PanelTrackBlocks->Hide();
    StateWithView::EndState();
}

bool StateTrackSegmentsSelected::IsSelected(const std::string& segment) const {
    return std::ranges::find(_selected, segment) != _selected.end();
}

void StateTrackSegmentsSelected::AddToSelection(const std::string& segment) {
    if (IsSelected(segment)) return LogError("Segment already selected " + segment);
    _selected.push_back(segment);
    SelectionChanged();
}

void StateTrackSegmentsSelected::RemoveFromSelection(const std::string& segment) {
    if (!std::erase(_selected, segment)) return LogError("Segment not selected " + segment);
    SelectionChanged();
}

void StateTrackSegmentsSelected::ClearSelection() {
    _selected.clear();
    SelectionChanged();
}

void StateTrackSegmentsSelected::SelectionChanged() {
    Track& track = *_stateEditTrack->Track();
    // Segments that were just deleted are still in the list.
    std::erase_if(_selected, [&](const std::string& id) { return !track.GetTrackSegmentById(id); });
    std::vector<const TrackSegment*> segments;
    for (const std::string& id : _selected) segments.push_back(track.GetTrackSegmentById(id));
    Owner().Get<TrackSegmentSelectionVisualizer>()->SetSelectedTrackSegments(track, segments);
    if (_selected.empty()) return;
    ShowButtons();
    ShowBlocks();
}

void StateTrackSegmentsSelected::ShowButtons() {
    const SegmentEdits edits = Edits();
    DeleteButton->SetActive(!edits.Deletable(_selected).empty());
    LiftButton->SetActive(!edits.Liftable(_selected, RoadRules::LiftStep).empty());
    LowerButton->SetActive(!edits.Liftable(_selected, -RoadRules::LiftStep).empty());

    // The twist is the bank of the road: to the left, to the right, or 0 when the road is level.
    constexpr bool BanksOnly = false, LevelToo = true;
    const auto canBank = [&](const std::string& id) { return !edits.GetAllowedTwists(id, BanksOnly).empty(); };
    const auto canBecomeLevel = [&](const std::string& id) {
        return std::ranges::count(edits.GetAllowedTwists(id, LevelToo), 0.0f) > 0;
    };
    TwistButton->SetActive(std::ranges::any_of(_selected, canBank));
    UntwistButton->SetActive(std::ranges::any_of(_selected, canBecomeLevel));

    const TrackSegment& first = *_stateEditTrack->Track()->GetTrackSegmentById(_selected.front());
    // An element lies on one side of the road: ice, oil or mud.
    const bool hasElement = GetProperty(first, "element", "none") != "none";
    SideButton->SetActive(hasElement);
}

// A block is the look of a segment's road. While a single segment is selected, the panel offers other blocks for it.
void StateTrackSegmentsSelected::ShowBlocks() {
    std::vector<TrackBlockSource*> blocks;
    if (_selected.size() == 1) blocks = Edits().GetAvailableBlockSources(_selected.front());
    PanelTrackBlocks& panel = *_stateEditTrack->PanelTrackBlocks;
    panel.ShowTrackBlocks(blocks);
    panel.SetVisible(!blocks.empty());
}

void StateTrackSegmentsSelected::Change(const char* description, const std::function<bool()>& change) {
    const bool isChanged = _stateEditTrack->ChangeTrack(description, [&](TrackData&) { return change(); });
    SoundManager::PlayUISound(isChanged ? "UI_main_toggle" : "UI_main_btn_denied");
}

void StateTrackSegmentsSelected::OnDeleteSegmentButtonClicked() {
    if (Edits().Deletable(_selected).empty()) return;
    Change("Delete segments", [this] { return Edits().Delete(_selected); });
    EndState();
}

void StateTrackSegmentsSelected::OnLiftSegmentButtonClicked() {
    Change("Set Elevation", [this] { return Edits().ChangeElevationBy(_selected, RoadRules::LiftStep); });
}

void StateTrackSegmentsSelected::OnLowerSegmentButtonClicked() {
    Change("Set Elevation", [this] { return Edits().ChangeElevationBy(_selected, -RoadRules::LiftStep); });
}

void StateTrackSegmentsSelected::OnTwistButtonClicked() {
    constexpr float AnyBank = 1;  // to the left or to the right, as each segment can
    Change("Set Twist", [this] { return Edits().SetTwist(_selected, AnyBank); });
}

void StateTrackSegmentsSelected::OnRemoveTwistButtonClicked() {
    Change("Set Twist", [this] { return Edits().SetTwist(_selected, 0); });
}

void StateTrackSegmentsSelected::OnSideElementTypeToggleClicked() {
    if (_selected.empty()) return;
    TrackSegment& first = *_stateEditTrack->Track()->GetTrackSegmentById(_selected.front());
    const std::string element = SegmentEdits::NextElement(GetProperty(first, "element", "none"));
    Change("Toggle side element", [&] { return Edits().SetElement(_selected, element); });
}

void StateTrackSegmentsSelected::OnSideElementToggleClicked() {
    if (_selected.empty()) return;
    TrackSegment& first = *_stateEditTrack->Track()->GetTrackSegmentById(_selected.front());
    // Odd numbers stand for the left side of the road, even ones for the right. So adding 1 changes the side.
    const int otherSide = GetProperty(first, "elementSide", 0) + 1;
    Change("Toggle side element", [&] { return Edits().SetElementSide(_selected, otherSide); });
}

void StateTrackSegmentsSelected::ChangeTrackBlock(TrackBlockSource& block) {
    const std::string& id = _selected.front();
    const auto available = Edits().GetAvailableBlockSources(id);
    if (std::ranges::find(available, &block) == available.end()) return Log("not available");
    Change("Change block type", [&] {
        _stateEditTrack->Track()->GetTrackSegmentById(id)->SetBlockTypeId(block.TypeId);
        return true;
    });
}

void StateTrackSegmentsSelected::SelectUpTo(const std::string& segment) {
    const auto& segments = _stateEditTrack->Track()->TrackSegments();
    // The player has chosen `segment`, and those that are selected already. Now everything from the first chosen
    // segment to the last one gets selected.
    const auto isChosen = [&](const TrackSegment& s) { return s.Id == segment || IsSelected(s.Id); };
    const auto first = std::ranges::find_if(segments, isChosen);
    const auto end = std::find_if(segments.rbegin(), segments.rend(), isChosen).base();  // behind the last chosen one
    std::vector<std::string> range;
    for (auto s = first; s < end; ++s) range.push_back(s->Id);
    _selected = range;
    SelectionChanged();
    SoundManager::PlayUISound("UI_main_tab");
}

void StateTrackSegmentsSelected::UpdateState() {
    const Gesture& gesture = Gestures::Current();
    const bool isTap = gesture.Kind == GestureKind::Tap, isDoubleTap = gesture.Kind == GestureKind::DoubleTap;
    if (!isTap && !isDoubleTap) return _stateEditTrack->UpdateState();  // moves the camera
    const auto& trackMode = *Owner().GetInParents<StateTrackMode>();
    const std::vector<std::string> hits = trackMode.HitCheckTrackSegments(gesture.Position);  // the one on top first
    if (isDoubleTap) {
        if (!hits.empty()) SelectUpTo(hits.front());
        return;
    }
    if (hits.empty()) return EndState();  // a tap beside the road
    if (IsSelected(hits.front()))
        RemoveFromSelection(hits.front());
    else
        AddToSelection(hits.front());
    if (_selected.empty()) EndState();
}

}  // namespace vexa
