#include "trackeditor/states/StateEditTrack.h"

#include <fmt/format.h>

#include <algorithm>
#include <optional>
#include <utility>

#include "core/popups/InGameNotificationPanel.h"
#include "core/sound/SoundManager.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/base/Files.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/Light.h"
#include "engine/scene/Call.h"
#include "engine/ui/motion/Tween.h"
#include "player/record/PlayerData.h"
#include "track/land/ThemeManager.h"
#include "track/records/OwnTracks.h"
#include "trackeditor/rules/RoadRules.h"
#include "trackeditor/show/BoardPlants.h"
#include "trackeditor/show/EditorBoard.h"
#include "trackeditor/show/TrackPhotographer.h"
#include "trackeditor/states/PanelTrackBlocks.h"
#include "trackeditor/states/StateEnvironmentMode.h"
#include "trackeditor/states/StateMoveEnvironmentObject.h"
#include "trackeditor/states/StateMoveTrackObject.h"
#include "trackeditor/states/StateObjectMode.h"
#include "trackeditor/states/StatePanScreen.h"
#include "trackeditor/states/StateRotateScreen.h"
#include "trackeditor/states/StateTrackMode.h"
#include "trackeditor/states/StateZoomScreen.h"

namespace vexa {

static RegisterComponent<StateEditTrack> registered("StateEditTrack");
static RegisterCall<&StateEditTrack::ToTrackMode> toTrack("StateEditTrack.ToTrackMode");
static RegisterCall<&StateEditTrack::ToObjectMode> toObject("StateEditTrack.ToObjectMode");
static RegisterCall<&StateEditTrack::ToEnvironmentMode> toEnvironment("StateEditTrack.ToEnvironmentMode");
static RegisterCall<&StateEditTrack::OnClickButtonNewTrack> creates("StateEditTrack.OnClickButtonNewTrack");
static RegisterCall<&StateEditTrack::OnClickButtonExit> exits("StateEditTrack.OnClickButtonExit");
static RegisterCall<&StateEditTrack::OnPlayTrackPressed> plays("StateEditTrack.OnPlayTrackPressed");
static RegisterCall<&StateEditTrack::OnUndoPressed> undoes("StateEditTrack.OnUndoPressed");
static RegisterCall<&StateEditTrack::OnRedoPressed> redoes("StateEditTrack.OnRedoPressed");
static RegisterCall<&StateEditTrack::OnSavePressed> saves("StateEditTrack.OnSavePressed");

static constexpr const char* Theme = "desertvalley";
static constexpr int Cells = 21;              // of the road's grid, along a side
static constexpr float CellSize = 60;         // metres: the length of the theme's road blocks
static constexpr float PlacementStep = 20;    // metres between the places for things beside the road
static constexpr float NearestForRoad = 120;  // metres: half the picture's height for a short road
static constexpr float Everywhere = 1e6f;     // metres to the haze: the camera is far above

void StateEditTrack::OnCreated() {
    StateWithView::OnCreated();
    _objectRoot = Owner().Find("Edit Mode Scene Objects");
    _objectRoot->SetActive(false);
    _path = std::make_shared<GridGraph>(Cells, Cells, CellSize);
    const int places = Cells * static_cast<int>(CellSize / PlacementStep);
    _placementGrid = std::make_shared<GridGraph>(places, places, PlacementStep);
}

void StateEditTrack::InitializeState(Callback onPlay, Callback onExit) {
    PlayTrack = std::move(onPlay);
    Exit = std::move(onExit);
}

void StateEditTrack::OnStateActivated() {
    StateWithView::OnStateActivated();
    if (!TrackBuilder) ShowLand(TrackData());
    _objectRoot->SetActive(true);
    CommandHistory->AddCommandHistoryChangedListener(*this, [this](auto&) { OnCommandHistoryChanged(); });
    if (!_track) {
        // With a track chosen in the list, the player doesn't want to go on where an earlier test drive began.
        const auto session = std::move(EditorSession::Waiting);
        if (session && !OwnTracks::Chosen) return GoOnWith(std::move(*session));
        OpenTrack();
    }
    PanelTrackBlocks->Initialize(*TrackBuilder);
    ToTrackMode();
}

// Shows the track's look: its land and its hour. When another look is chosen, the track is built anew on that land.
void StateEditTrack::ShowLand(const TrackData& record) {
    const std::string& look = record.EnvironmentData.TrackEnvironmentTypeId;
    if (TrackBuilder && look == _look) return;
    _look = look;
    const Ref<vexa::TrackBuilder> before = TrackBuilder;
    TrackBuilder = look.empty() ? ThemeManager::Instance().InstantiateBuilderByThemeId(Theme, ObjectMode::Edit)
                                : ThemeManager::Instance().InstantiateBuilderFor(record, ObjectMode::Edit);
    TrackBuilder->Owner().SetParent(_objectRoot);
    for (Environment* air : TrackBuilder->Owner().GetAllInChildren<Environment>(InactiveToo))
        air->Air.HazeDistance = Everywhere;
    for (Light* sun : TrackBuilder->Owner().GetAllInChildren<Light>(InactiveToo)) sun->ShadowDistance = 1000;
    Board->Build(*_path, *TrackBuilder);
    auto& plants = *Board->Owner().Get<BoardPlants>();
    plants.Grow(*_path, *TrackBuilder);
    if (_track) {
        _track->TrackBuilder = TrackBuilder;
        _track->TrackDataChanged();
        plants.MakeRoomFor(*_track);
    }
    if (before) before->Owner().Destroy();
    if (StateManager->GetActiveState() == StateObjectMode) StateObjectMode->ShowThingsAgain();
}

// Opens the track that was chosen in the list. A track that can't be opened is left as it is, and a new one begins.
void StateEditTrack::OpenTrack() {
    const std::string id = std::exchange(OwnTracks::Chosen, std::nullopt).value_or("");
    std::unique_ptr<TrackData> chosen;
    std::string problem;
    if (!id.empty())  // the service of the player's own tracks answers before a call returns
        OwnTracks::Service().LoadTrack(
            id, [&](auto track) { chosen = std::make_unique<TrackData>(std::move(track.trackData)); },
            [&](const std::string& error) { problem = error; });
    if (chosen) {
        const auto* blocks = TrackBuilder->Owner().GetInChildren<TrackPathGenerator2>(InactiveToo);
        problem = RoadRules::WhyNotEditable(*chosen, *blocks, Cells * CellSize / 2);
        if (!problem.empty()) chosen.reset();
    }
    if (!problem.empty()) {
        LogWarning("Track " + id + " can't be opened: " + problem);
        if (auto* notices = InGameNotificationPanel::Instance())
            notices->ShowTranslatedNotification("Editor/Cant Open", 5);
    }
    CreateNewTrack(std::move(chosen));
}

// The record of a new track by this player, from a file in content/.
static TrackData NewRecord(const std::string& file) {
    TrackData track;
    FromJson(Files::ReadJson(Files::Content() / (file + ".json")), track);
    track.Id = NewGuid();
    track.TrackName = OwnTracks::Unnamed;
    track.SetThemeId(Theme);
    if (const auto& player = PlayerData::Self) {
        track.Author.PlayerId = player->Profile.Id;
        track.Author.SetAuthorName(player->Profile.Name);
        track.Author.SetAuthorAvatar(player->Profile.Avatar);
        track.Author.SetAuthorTrophies(player->Progression.CareerTrophies);
    }
    return track;
}

void StateEditTrack::CreateNewTrack(std::unique_ptr<TrackData> trackData) {
    CommandHistory->Clear();
    const bool isNew = !trackData;  // else a stored track is opened
    TrackData record = isNew ? NewRecord(NewTrack) : std::move(*trackData);
    ShowLand(record);
    _track = Track::CreateTrack(std::move(record), *TrackBuilder);
    if (!_track) throw std::runtime_error("The editor has no track");
    _track->TrackGrid = _path;
    _track->Owner().SetParent(_objectRoot);
    Board->Owner().Get<BoardPlants>()->MakeRoomFor(*_track);
    _savedData = WriteTrackData(_track->Data);
    _newData = isNew ? _savedData : "";
    _version = _track->Data.TrackVersion();
    UpdateTrackInfoText();
    LookAtTrack();
}

// Where the camera looks and how much it shows, to have all of the road between the bars, and `roundEnd` metres round
// its open end.
std::pair<Vector3, float> StateEditTrack::ViewOfRoad(float roundEnd) const {
    const Quaternion heading = Camera->Owner().Parent()->Rotation(), back = heading.Inverse();
    Bounds area;  // in the camera's directions
    for (const TrackSegment& segment : _track->TrackSegments()) area.Add(back * segment.GridPosition);
    const Vector3 end = back * _track->TrackSegments().back().GridPosition;
    for (const float side : {-roundEnd, roundEnd}) area.Add(end + Vector3{side, 0, side});
    // The road is seen at a slant, and the lower bar is higher than the upper one.
    const float size = std::max(area.Size().Z * 0.53f, area.Size().X * 0.4f) + 45;
    const Vector3 middle = heading * (area.Center() - Vector3::Forward * (size * 0.08f));
    return {{middle.X, 0, middle.Z}, size};
}

void StateEditTrack::LookAtTrack() {
    const auto [middle, size] = ViewOfRoad();
    Camera->Owner().Parent()->SetPosition(middle);
    Camera->OrthographicSize = std::clamp(size, NearestForRoad, Owner().Get<StateZoomScreen>()->MaxOrthographicSize);
}

void StateEditTrack::KeepRoadInView(float roundEnd) {
    // Share of the size that shows all of the road: in a closer view the player works on a detail.
    constexpr float Closer = 0.6f;
    const float now = Camera->OrthographicSize;
    const auto [middle, size] = ViewOfRoad(_track->Closed() ? 0 : roundEnd);
    if (now < size * Closer || size > Owner().Get<StateZoomScreen>()->MaxOrthographicSize) return KeepEndInView();
    GlideTo(middle, _track->Closed() ? std::max(size, NearestForRoad) : std::max(now, size));
}

void StateEditTrack::KeepSession() {
    Save();
    auto session = std::make_unique<EditorSession>();
    session->Track = _track->Data;
    session->Version = _version;
    session->Saved = _savedData;
    session->New = _newData;
    session->History = CommandHistory->Keep();
    const Object& rig = *Camera->Owner().Parent();
    session->Looked = rig.Position();
    session->Heading = Owner().Get<StateRotateScreen>()->GetAngle();
    session->Size = _sizeForRoads.value_or(Camera->OrthographicSize);
    EditorSession::Waiting = std::move(session);
}

void StateEditTrack::GoOnWith(EditorSession session) {
    CreateNewTrack(std::make_unique<TrackData>(std::move(session.Track)));
    _version = session.Version;
    _savedData = session.Saved;
    _newData = session.New;
    CommandHistory->GoOnWith(std::move(session.History), *_track);
    PanelTrackBlocks->Initialize(*TrackBuilder);
    Owner().Get<StateRotateScreen>()->SetAngle(*this, session.Heading);
    Camera->Owner().Parent()->SetPosition(session.Looked);
    Camera->OrthographicSize = session.Size;
    ToTrackMode();
}

void StateEditTrack::EndState() {
    CommandHistory->RemoveCommandHistoryChangedListener(*this);
    _objectRoot->SetActive(false);
    StateWithView::EndState();
}

bool StateEditTrack::AllowActions() const {
    const StateBase* active = StateManager->GetActiveState();
    return !dynamic_cast<const StateMoveTrackObject*>(active) &&
           !dynamic_cast<const StateMoveEnvironmentObject*>(active);
}

bool StateEditTrack::ChangeTrack(const std::string& actionDescription,
                                 const std::function<bool(TrackData&)>& changeTrackData) {
    return vexa::ChangeTrack(*_track, *CommandHistory, actionDescription, changeTrackData);
}

void StateEditTrack::ExecuteCommand(std::shared_ptr<CommandBase> command, bool storeCommand) {
    if (storeCommand)
        CommandHistory->ExecuteAndStoreCommand(std::move(command));
    else
        command->Execute();
}

Vector3 StateEditTrack::ToGroundPosition(Vector2 touchPosition, float height) const {
    const Ray ray = Camera->ScreenToRay(touchPosition);
    const float along = ray.Direction.Y < -1e-4f ? (height - ray.Origin.Y) / ray.Direction.Y : -1;
    return along < 0 ? Vector3{} : ray.Origin + ray.Direction * along;
}

// Finds the spot of the picture, nearest to where the place is seen now, that leaves room for what lies round it. Then
// moves the camera so that the place comes there.
void StateEditTrack::KeepInView(Vector3 place, float round) {
    const Rectangle picture = Camera->PixelArea();
    const Vector3 at = Camera->WorldToScreen(place);
    // The upper and lower edges belong to the buttons.
    constexpr float BelowBar = 0.85f, AboveButtons = 0.17f;  // shares of the picture's height
    const float pixelsPerMetre = picture.Height / (2 * Camera->OrthographicSize);
    const float slant = std::abs((Camera->Owner().Rotation() * Vector3::Forward).Y);
    const float aside = round * pixelsPerMetre;
    // The land is seen at a slant, but the signs on it face the viewer.
    const float ahead = (std::max(0.0f, round - SignSize) * slant + SignSize) * pixelsPerMetre;
    // Where the margins leave no room between them, the place comes to the middle.
    const auto within = [](float value, float low, float high) {
        return low > high ? (low + high) / 2 : std::clamp(value, low, high);
    };
    constexpr float SideMargin = 0.2f, EndMargin = 0.3f;  // shares of the picture that also stay free at its edges
    const float margin = std::max(picture.Width * SideMargin, aside);
    const Vector2 inside{within(at.X, margin, picture.Width - margin),
                         within(at.Y, std::max(picture.Height * EndMargin, picture.Height * AboveButtons + ahead),
                                std::min(picture.Height * (1 - EndMargin), picture.Height * BelowBar - ahead))};
    const Vector3 way = ToGroundPosition({at.X, at.Y}) - ToGroundPosition(inside);
    if (Length(way) < 1) return;
    Object& rig = *Camera->Owner().Parent();
    Tween::KillAll(&rig);
    Tween::To([&rig] { return rig.Position(); }, [&rig](Vector3 position) { rig.SetPosition(position); },
              rig.Position() + way, 0.35f)
        .SetTarget(&rig);
}

// The piece that was drawn last mustn't vanish under a panel.
void StateEditTrack::KeepEndInView() {
    if (!_track->Closed() && !_track->TrackSegments().empty()) KeepInView(_track->TrackSegments().back().GridPosition);
}

void StateEditTrack::GlideTo(Vector3 looked, float size) {
    Object& rig = *Camera->Owner().Parent();
    const Vector3 from = rig.Position();
    const float before = Camera->OrthographicSize;
    Tween::KillAll(&rig);
    Tween::To([] { return 0.0f; },
              [this, &rig, from, looked, before, size](float part) {
                  rig.SetPosition(Lerp(from, looked, part));
                  Camera->OrthographicSize = Lerp(before, size, part);
              },
              1.0f, 0.35f)
        .SetTarget(&rig);
}

void StateEditTrack::LookCloser(Vector3 place, float size) {
    // The road's open end comes into the picture, too, where that is still close enough.
    constexpr float StillClose = 90;  // metres: the largest view in which details are still seen
    Vector3 middle = place;
    float shown = size;
    if (!_track->Closed() && !_track->TrackSegments().empty()) {
        const Vector3 end = _track->TrackSegments().back().GridPosition;
        const float sizeForBoth = Distance(place, end) * 0.7f + 20;
        if (sizeForBoth <= StillClose) {
            middle = (place + end) / 2;
            shown = std::max(size, sizeForBoth);
        }
    }
    if (Camera->OrthographicSize <= shown) return KeepInView(middle, shown / 4);
    if (!_sizeForRoads) _sizeForRoads = Camera->OrthographicSize;
    GlideTo({middle.X, 0, middle.Z}, shown);
}

void StateEditTrack::ToMode(StateBase& mode) {
    StateManager->EndChildStates({this});
    StateManager->SetActiveState(&mode);
    const StateBase* modes[] = {StateTrackMode, StateObjectMode, StateEnvironmentMode};
    for (std::size_t i = 0; i < ModeMarks.size(); ++i) ModeMarks[i]->SetActive(modes[i] == &mode);
}

void StateEditTrack::ToTrackMode() {
    if (!AllowActions()) return;
    PanelTrackBlocks->Hide();
    StateTrackMode->Initialize(*this);
    ToMode(*StateTrackMode);
    if (const auto size = std::exchange(_sizeForRoads, std::nullopt))
        GlideTo(Camera->Owner().Parent()->Position(), std::max(*size, Camera->OrthographicSize));
}

void StateEditTrack::ToObjectMode() {
    if (!AllowActions()) return;
    StateObjectMode->Initialize(*this);
    ToMode(*StateObjectMode);
    KeepRoadInView();
}

void StateEditTrack::ToEnvironmentMode() {
    if (!AllowActions()) return;
    StateEnvironmentMode->Initialize(*this);
    ToMode(*StateEnvironmentMode);
    // A land is chosen for all of the road, however close the view was before.
    _sizeForRoads.reset();
    const auto [middle, size] = ViewOfRoad();
    GlideTo(middle, std::clamp(size, NearestForRoad, Owner().Get<StateZoomScreen>()->MaxOrthographicSize));
}

void StateEditTrack::EndStatesUntilMainModes() {
    StateManager->EndChildStates({this, StateTrackMode, StateObjectMode, StateEnvironmentMode});
}

bool StateEditTrack::IsScreenManipulationState(const StateBase* state) const {
    return dynamic_cast<const StateRotateScreen*>(state) || dynamic_cast<const StateZoomScreen*>(state) ||
           dynamic_cast<const StatePanScreen*>(state);
}

bool StateEditTrack::EndsCameraGesture(GestureKind kind) {
    return kind == GestureKind::DragEnd || kind == GestureKind::TwistEnd || kind == GestureKind::PinchEnd ||
           kind == GestureKind::Cancel;
}

void StateEditTrack::UpdateState() {
    StateBase* active = StateManager->GetActiveState();
    const bool isCameraMoving = IsScreenManipulationState(active);
    const GestureKind kind = Gestures::Current().Kind;
    if (kind == GestureKind::DragStart) {
        if (isCameraMoving) active->EndState();
        auto& pan = *Owner().Get<StatePanScreen>();
        pan.Initialize(*this);
        StateManager->SetActiveState(&pan);
    } else if (kind == GestureKind::Pinch || kind == GestureKind::Twist) {
        if (dynamic_cast<StateZoomScreen*>(active) || dynamic_cast<StateRotateScreen*>(active)) return;
        if (isCameraMoving) active->EndState();
        auto& zoom = *Owner().Get<StateZoomScreen>();
        zoom.Initialize(*this, *Owner().Get<StateRotateScreen>());
        StateManager->SetActiveState(&zoom);
        zoom.UpdateState();  // a step of the wheel lasts no longer than this frame
    } else if (EndsCameraGesture(kind) && isCameraMoving) {
        active->EndState();
    }
}

void StateEditTrack::OnPaused(bool isPaused) {
    if (isPaused && _track) SaveWithoutPicture();
}

// Stores the work also when the game is closed from within the editor.
void StateEditTrack::OnDestroyed() {
    if (_track) SaveWithoutPicture();
}

bool StateEditTrack::Save() {
    const int before = _version;
    if (!SaveWithoutPicture()) return false;
    const bool hasChanged = _version != before;
    if (!hasChanged) return true;
    Owner().Get<TrackPhotographer>()->Photograph(*_track);
    UpdateTrackInfoText();
    return true;
}

// Nothing for a track that nobody has rated.
static std::optional<RatingInfo> RatingOf(const std::string& trackId) {
    std::optional<RatingInfo> found;
    OwnTracks::Service().LoadRating(trackId, [&](const RatingInfo& rating) { found = rating; }, [](const auto&) {});
    return found;
}

// Deletes a new track when all its changes were undone: the player has made nothing.
bool StateEditTrack::DeleteUntouched() {
    OwnTracks::Service().DeleteTrack(
        _track->Data.Id, [&] { _savedData = _newData; },
        [&](const std::string& error) { LogError("The track can't be deleted: " + error); });
    return _savedData == _newData;
}

bool StateEditTrack::SaveWithoutPicture() {
    const std::string data = WriteTrackData(_track->Data);
    if (data == _savedData) return true;
    if (data == _newData) return DeleteUntouched();
    bool isSaved = false;
    TrackService::PlayerTrackData track;
    track.trackData = _track->Data;
    track.trackData.SetTrackVersion(_version + 1);
    if (const auto rating = RatingOf(track.trackData.Id)) {
        SetProperty(track.trackData, "averageRating", static_cast<float>(rating->Average));
        SetProperty(track.trackData, "votes", static_cast<int>(rating->Votes));
    }
    OwnTracks::Service().SaveTrack(
        track, [&] { isSaved = true; },
        [&](const std::string& error) { LogError("The track can't be saved: " + error); });
    if (!isSaved) return false;
    _savedData = data;
    _isLossKnown = false;
    ++_version;
    return true;
}

static void TellNotSaved() {
    if (auto* notices = InGameNotificationPanel::Instance()) notices->ShowTranslatedNotification("Editor/Not Saved", 2);
    SoundManager::PlayUISound("UI_main_btn_denied");
}

// Once the player knows that his work can't be saved, a second tap goes on without saving.
bool StateEditTrack::MayLeave() {
    if (Save() || std::exchange(_isLossKnown, true)) return true;
    TellNotSaved();
    return false;
}

void StateEditTrack::OnSavePressed() {
    if (!Save()) return TellNotSaved();
    Tween::KillAll(SavedNote);
    SavedNote->Alpha = 1;
    Fade(*SavedNote, 0, 0.4f).SetDelay(1.5f);
    SoundManager::PlayUISound("UI_main_notification");
}

void StateEditTrack::OnClickButtonNewTrack() {
    if (AllowActions() && MayLeave()) Owner().Get<TrackPhotographer>()->WhenDone([this] { BeginAnew(); });
}

void StateEditTrack::BeginAnew() {
    EndStatesUntilMainModes();
    const bool wasTrackMode = StateManager->GetActiveState() == StateTrackMode;
    StateManager->EndChildStates({this});
    _track->Owner().Destroy();
    _track = nullptr;
    UpdateTrackInfoText();
    CreateNewTrack(nullptr);
    if (wasTrackMode)
        ToTrackMode();
    else
        ToObjectMode();  // also when a land was being chosen
}

void StateEditTrack::OnClickButtonExit() {
    if (AllowActions() && Exit && MayLeave()) Owner().Get<TrackPhotographer>()->WhenDone(Exit);
}

void StateEditTrack::OnPlayTrackPressed() {
    if (!AllowActions()) return;
    StateManager->EndChildStates({this});
    if (!PlayTrack || !_track->Closed()) return ToTrackMode();  // where an open road can be closed
    // Saving takes the track's picture, which the curtain shows. Should it fail, nothing is lost: see KeepSession.
    Save();
    Owner().Get<TrackPhotographer>()->WhenDone(PlayTrack);
}

void StateEditTrack::OnUndoPressed() {
    if (!AllowActions()) return;
    EndStatesUntilMainModes();
    CommandHistory->Undo(1);
}

void StateEditTrack::OnRedoPressed() {
    if (!AllowActions()) return;
    EndStatesUntilMainModes();
    CommandHistory->Redo(1);
}

void StateEditTrack::OnCommandHistoryChanged() {
    if (_track) {
        ShowLand(_track->Data);
        Board->Owner().Get<BoardPlants>()->MakeRoomFor(*_track);
        Stop(_saving);
        _saving = Start(SaveSoon());
    }
    RedoButton->SetActive(!CommandHistory->RedoDescription.empty());
    UndoButton->SetActive(!CommandHistory->UndoDescription.empty());
}

// Stores the work and takes the track's picture soon after each change: a game that is being closed has no time for
// pictures.
Routine StateEditTrack::SaveSoon() {
    co_await Seconds(0.5f);
    if (_track) Save();
}

void StateEditTrack::UpdateTrackInfoText() {
    TextTrackInfo->Owner().SetActive(EnvironmentSettings::Active().CheatsActive);
    if (!_track) {
        TextTrackInfo->Value = "-";
        return;
    }
    const TrackData& data = _track->Data;
    const auto rating = RatingOf(data.Id);
    const std::string average = rating ? fmt::format("{:.1f}", rating->Average) : "-";
    const std::string votes = rating ? std::to_string(rating->Votes) : "-";
    TextTrackInfo->Value = fmt::format("Name: {}\nVersion: {}\nAuthorId: {}\nAvgRating {}\nVotes: {}\nTheme: {}",
                                       Text::EscapeLine(data.TrackName), _version,
                                       Text::EscapeLine(data.Author.PlayerId), average, votes, data.ThemeName());
}

}  // namespace vexa
