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

void StateTrackSegmentsSelected::AddToSelection(const std::string& segment) {
    if (std::ranges::find(_selected, segment) != _selected.end())
        return LogError("Segment already selected " + segment);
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
    std::vector<const TrackSegment*> segments;
    std::erase_if(_selected, [&](const std::string& id) { return !track.GetTrackSegmentById(id); });
    for (const std::string& id : _selected) segments.push_back(track.GetTrackSegmentById(id));
    Owner().Get<TrackSegmentSelectionVisualizer>()->SetSelectedTrackSegments(track, segments);
    if (_selected.empty()) return;

    const SegmentEdits edits = Edits();
    constexpr bool WithLevel = true;  // a twist of 0
    const auto canTwist = [&](const std::string& id) { return !edits.GetAllowedTwists(id, !WithLevel).empty(); };
    const auto canUntwist = [&](const std::string& id) {
        return std::ranges::count(edits.GetAllowedTwists(id, WithLevel), 0.0f) > 0;
    };
    DeleteButton->SetActive(!edits.Deletable(_selected).empty());
    LiftButton->SetActive(!edits.Liftable(_selected, RoadRules::LiftStep).empty());
    LowerButton->SetActive(!edits.Liftable(_selected, -RoadRules::LiftStep).empty());
    TwistButton->SetActive(std::ranges::any_of(_selected, canTwist));
    UntwistButton->SetActive(std::ranges::any_of(_selected, canUntwist));
    SideButton->SetActive(GetProperty(*segments.front(), "element", "none") != "none");
    PanelTrackBlocks& panel = *_stateEditTrack->PanelTrackBlocks;
    const auto blocks =
        _selected.size() == 1 ? edits.GetAvailableBlockSources(_selected.front()) : std::vector<TrackBlockSource*>();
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
    constexpr float AnyBank = 1;  // each segment takes the one that it can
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
    const int side = GetProperty(first, "elementSide", 0) + 1;  // odd: one side of the road, even: the other
    Change("Toggle side element", [&] { return Edits().SetElementSide(_selected, side); });
}

void StateTrackSegmentsSelected::ChangeTrackBlock(TrackBlockSource& block) {
    const std::string type = block.TypeId, id = _selected.front();
    const auto available = Edits().GetAvailableBlockSources(id);
    if (std::ranges::find(available, &block) == available.end()) return Log("not available");
    Change("Change block type", [&] {
        _stateEditTrack->Track()->GetTrackSegmentById(id)->SetBlockTypeId(type);
        return true;
    });
}

// Selects everything between what is selected and that segment.
void StateTrackSegmentsSelected::SelectUpTo(const std::string& segment) {
    const auto& segments = _stateEditTrack->Track()->TrackSegments();
    const auto isWanted = [&](const TrackSegment& s) {
        return s.Id == segment || std::ranges::find(_selected, s.Id) != _selected.end();
    };
    const auto first = std::ranges::find_if(segments, isWanted);
    const auto last = std::find_if(segments.rbegin(), segments.rend(), isWanted).base();
    std::vector<std::string> range;
    for (auto s = first; s < last; ++s) range.push_back(s->Id);
    _selected = range;
    SelectionChanged();
    SoundManager::PlayUISound("UI_main_tab");
}

void StateTrackSegmentsSelected::UpdateState() {
    const Gesture& gesture = Gestures::Current();
    if (gesture.Kind != GestureKind::Tap && gesture.Kind != GestureKind::DoubleTap)
        return _stateEditTrack->UpdateState();
    auto& trackMode = *Owner().GetInParents<StateTrackMode>();
    const std::vector<std::string> hits = trackMode.HitCheckTrackSegments(gesture.Position);
    if (gesture.Kind == GestureKind::DoubleTap) {
        if (!hits.empty()) SelectUpTo(hits.front());
        return;
    }
    if (!hits.empty()) {
        const bool isSelected = std::ranges::find(_selected, hits.front()) != _selected.end();
        if (isSelected)
            RemoveFromSelection(hits.front());
        else
            AddToSelection(hits.front());
    }
    if (hits.empty() || _selected.empty()) EndState();
}

}  // namespace vexa
