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

// What is stored of a track is its record, a `TrackData`. What is seen is a `Track`: a `TrackBuilder` builds it from
// the record. The record also names the track's look, which is a land at an hour of the day.
//
// The camera hangs on a rig. The rig stands on the ground, at the point that is seen in the middle of the picture.
//
// OwnTracks::Service() keeps the player's own tracks. Its functions call one of their callbacks before they return.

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
static constexpr float NearestForRoad = 120;  // metres: half the picture's height, when it shows a short road
static constexpr float FarHaze = 1e6f;        // metres: a nearer haze would hide the land from the high camera

void StateEditTrack::OnCreated() {
    StateWithView::OnCreated();
    _objectRoot = Owner().Find("Edit Mode Scene Objects");
    _objectRoot->SetActive(false);
    _roadGrid = std::make_shared<GridGraph>(Cells, Cells, CellSize);
    const int places = Cells * static_cast<int>(CellSize / PlacementStep);
    _placementGrid = std::make_shared<GridGraph>(places, places, PlacementStep);
}

void StateEditTrack::InitializeState(Callback onPlay, Callback onExit) {
    PlayTrack = std::move(onPlay);
    Exit = std::move(onExit);
}

void StateEditTrack::OnStateActivated() {
    StateWithView::OnStateActivated();
    if (!TrackBuilder) ShowLook(TrackData());  // the theme's own look, until a track is open
    _objectRoot->SetActive(true);
    CommandHistory->AddCommandHistoryChangedListener(*this, [this](auto&) { OnCommandHistoryChanged(); });
    if (!_track) {
        // After a test drive the player goes on where he was before it, unless he has chosen a track in the list since
        // then.
        const auto session = std::exchange(EditorSession::Waiting, nullptr);
        if (session && !OwnTracks::Chosen)
            GoOnWith(std::move(*session));
        else
            OpenTrack();
    }
    PanelTrackBlocks->Initialize(*TrackBuilder);
    ToTrackMode();
}

void StateEditTrack::EndState() {
    CommandHistory->RemoveCommandHistoryChangedListener(*this);
    _objectRoot->SetActive(false);
    StateWithView::EndState();
}

// Lays out the land in the look that the record names, unless it is shown already. An open track is built anew on it.
void StateEditTrack::ShowLook(const TrackData& record) {
    const std::string& look = record.EnvironmentData.TrackEnvironmentTypeId;
    const bool isShown = TrackBuilder && look == _look;
    if (isShown) return;
    _look = look;
    const Ref<vexa::TrackBuilder> earlierBuilder = TrackBuilder;
    TrackBuilder = look.empty() ? ThemeManager::Instance().InstantiateBuilderByThemeId(Theme, ObjectMode::Edit)
                                : ThemeManager::Instance().InstantiateBuilderFor(record, ObjectMode::Edit);
    TrackBuilder->Owner().SetParent(_objectRoot);
    for (Environment* air : TrackBuilder->Owner().GetAllInChildren<Environment>(InactiveToo))
        air->Air.HazeDistance = FarHaze;
    for (Light* sun : TrackBuilder->Owner().GetAllInChildren<Light>(InactiveToo)) sun->ShadowDistance = 1000;
    Board->Build(*_roadGrid, *TrackBuilder);
    auto& plants = *Board->Owner().Get<BoardPlants>();
    plants.Grow(*_roadGrid, *TrackBuilder);
    if (_track) {
        _track->TrackBuilder = TrackBuilder;
        _track->TrackDataChanged();
        plants.MakeRoomFor(*_track);
    }
    if (earlierBuilder) earlierBuilder->Owner().Destroy();
    // Each land has things of its own to be placed, so their buttons must be filled anew.
    if (StateManager->GetActiveState() == StateObjectMode) StateObjectMode->ShowThingsAgain();
}

// Opens the track that was chosen in the list. A track that can't be opened is left as it is, and a new one begins.
void StateEditTrack::OpenTrack() {
    const std::string id = std::exchange(OwnTracks::Chosen, std::nullopt).value_or("");
    std::unique_ptr<TrackData> chosen;
    std::string problem;
    if (!id.empty())
        OwnTracks::Service().LoadTrack(
            id, [&](auto track) { chosen = std::make_unique<TrackData>(std::move(track.trackData)); },
            [&](const std::string& error) { problem = error; });
    if (chosen) {
        const auto* blocks = TrackBuilder->Owner().GetInChildren<TrackPathGenerator2>(InactiveToo);
        constexpr float toEdge = Cells * CellSize / 2;  // metres from the land's middle
        problem = RoadRules::WhyNotEditable(*chosen, *blocks, toEdge);
        if (!problem.empty()) chosen.reset();
    }
    if (!problem.empty()) {
        LogWarning("Track " + id + " can't be opened: " + problem);
        if (auto* notices = InGameNotificationPanel::Instance())
            notices->ShowTranslatedNotification("Editor/Cant Open", 5);
    }
    CreateNewTrack(std::move(chosen));  // in spite of its name, this opens the chosen track if there is one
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
    const bool isNew = !trackData;
    TrackData record = isNew ? NewRecord(NewTrack) : std::move(*trackData);
    ShowLook(record);
    _track = Track::CreateTrack(std::move(record), *TrackBuilder);
    if (!_track) throw std::runtime_error("The editor has no track");
    _track->TrackGrid = _roadGrid;
    _track->Owner().SetParent(_objectRoot);
    Board->Owner().Get<BoardPlants>()->MakeRoomFor(*_track);
    // A new track counts as saved from the start. So it gets a file only when the player changes something.
    _savedData = WriteTrackData(_track->Data);
    _newData = isNew ? _savedData : "";  // tells later whether a new track is still as it began
    _version = _track->Data.TrackVersion();
    UpdateTrackInfoText();
    const View view = Overview();
    CameraRig().SetPosition(view.Middle);
    Camera->OrthographicSize = view.Size;
}

void StateEditTrack::KeepSession() {
    Save();
    auto session = std::make_unique<EditorSession>();
    session->Track = _track->Data;
    session->Version = _version;
    session->Saved = _savedData;
    session->New = _newData;
    session->History = CommandHistory->Keep();
    session->Looked = CameraRig().Position();
    session->Heading = Owner().Get<StateRotateScreen>()->GetAngle();
    // If LookCloser has brought the camera near to a thing, the picture's size from before that is kept.
    session->Size = _sizeForRoads.value_or(Camera->OrthographicSize);
    EditorSession::Waiting = std::move(session);
}

void StateEditTrack::GoOnWith(EditorSession session) {
    CreateNewTrack(std::make_unique<TrackData>(std::move(session.Track)));
    _version = session.Version;
    _savedData = session.Saved;
    _newData = session.New;
    CommandHistory->GoOnWith(std::move(session.History), *_track);
    Owner().Get<StateRotateScreen>()->SetAngle(*this, session.Heading);
    CameraRig().SetPosition(session.Looked);
    Camera->OrthographicSize = session.Size;
}

bool StateEditTrack::AllowActions() const {
    const StateBase* active = StateManager->GetActiveState();
    const bool isMoving =
        dynamic_cast<const StateMoveTrackObject*>(active) || dynamic_cast<const StateMoveEnvironmentObject*>(active);
    return !isMoving;
}

// Ends the previous mode with all that goes on in it, begins the new mode and marks its button.
void StateEditTrack::ToMode(StateBase& mode) {
    StateManager->EndChildStates({this});
    StateManager->SetActiveState(&mode);
    const StateBase* modes[] = {StateTrackMode, StateObjectMode, StateEnvironmentMode};
    for (std::size_t i = 0; i < ModeMarks.size(); ++i) ModeMarks[i]->SetActive(modes[i] == &mode);
}

void StateEditTrack::ToTrackMode() {
    if (!AllowActions()) return;
    PanelTrackBlocks->Hide();  // until the player selects a piece of road
    StateTrackMode->Initialize(*this);
    ToMode(*StateTrackMode);
    // If LookCloser has brought the camera near to a thing, it goes as far away again as it was before.
    if (const auto before = std::exchange(_sizeForRoads, std::nullopt))
        GlideTo({CameraRig().Position(), std::max(*before, Camera->OrthographicSize)});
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
    GlideTo(Overview());
    _sizeForRoads.reset();  // ToTrackMode keeps this view
}

void StateEditTrack::EndStatesUntilMainModes() {
    StateManager->EndChildStates({this, StateTrackMode, StateObjectMode, StateEnvironmentMode});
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

void StateEditTrack::OnCommandHistoryChanged() {
    if (_track) {
        ShowLook(_track->Data);
        Board->Owner().Get<BoardPlants>()->MakeRoomFor(*_track);
        Stop(_saving);
        _saving = Start(SaveSoon());
    }
    RedoButton->SetActive(!CommandHistory->RedoDescription.empty());
    UndoButton->SetActive(!CommandHistory->UndoDescription.empty());
}

Object& StateEditTrack::CameraRig() const { return *Camera->Owner().Parent(); }

Vector3 StateEditTrack::ToGroundPosition(Vector2 touchPosition, float height) const {
    const Ray ray = Camera->ScreenToRay(touchPosition);
    const bool leadsDown = ray.Direction.Y < -1e-4f;
    if (!leadsDown) return {};
    const float along = (height - ray.Origin.Y) / ray.Direction.Y;
    return along < 0 ? Vector3{} : ray.Origin + ray.Direction * along;
}

std::optional<Vector3> StateEditTrack::OpenEnd() const {
    if (_track->Closed() || _track->TrackSegments().empty()) return std::nullopt;
    return _track->TrackSegments().back().GridPosition;
}

// The view in which all of the road lies between the screen's two bars, and `roundEnd` metres of land round its end.
StateEditTrack::View StateEditTrack::ViewOfRoad(float roundEnd) const {
    const Quaternion heading = CameraRig().Rotation(), back = heading.Inverse();
    Bounds area;  // of the road, as it would lie if the camera looked along z
    for (const TrackSegment& segment : _track->TrackSegments()) area.Add(back * segment.GridPosition);
    const Vector3 end = back * _track->TrackSegments().back().GridPosition;
    for (const float side : {-roundEnd, roundEnd}) area.Add(end + Vector3{side, 0, side});
    // Half the picture's height, in metres, at which the road fits between the bars, and between the picture's sides.
    const float sizeForDepth = area.Size().Z * 0.53f, sizeForWidth = area.Size().X * 0.4f;
    constexpr float LandAround = 45;  // metres of land that are seen around the road
    const float size = std::max(sizeForDepth, sizeForWidth) + LandAround;
    // The bottom bar is taller than the top bar, so the road lies a little above the middle of the picture.
    const Vector3 middle = heading * (area.Center() - Vector3::Forward * (size * 0.08f));
    return {{middle.X, 0, middle.Z}, size};
}

// The view of the whole road, but not too near when the road is short, and no farther away than the camera may go.
StateEditTrack::View StateEditTrack::Overview() const {
    View view = ViewOfRoad();
    view.Size = std::clamp(view.Size, NearestForRoad, Owner().Get<StateZoomScreen>()->MaxOrthographicSize);
    return view;
}

void StateEditTrack::GlideTo(View view) {
    Object& rig = CameraRig();
    const View before{rig.Position(), Camera->OrthographicSize};
    Tween::KillAll(&rig);
    Tween::To([] { return 0.0f; },
              [this, &rig, before, view](float part) {
                  rig.SetPosition(Lerp(before.Middle, view.Middle, part));
                  Camera->OrthographicSize = Lerp(before.Size, view.Size, part);
              },
              1.0f, 0.35f)
        .SetTarget(&rig);
}

void StateEditTrack::KeepRoadInView(float roundEnd) {
    const bool isClosed = _track->Closed();
    const View all = ViewOfRoad(isClosed ? 0 : roundEnd);
    const float now = Camera->OrthographicSize;
    const bool isAtDetail = now < all.Size * 0.6f;  // the player has gone near, to work on a part of the road
    const bool isTooLong = all.Size > Owner().Get<StateZoomScreen>()->MaxOrthographicSize;
    if (isAtDetail || isTooLong) {
        if (const auto end = OpenEnd()) KeepInView(*end);
        return;
    }
    // A closed road fills the picture. While the road is open, the camera only goes farther away.
    GlideTo({all.Middle, isClosed ? std::max(all.Size, NearestForRoad) : std::max(now, all.Size)});
}

// Clamps the value. When `low` is above `high`, there is too little room: then the result lies half-way between them.
static float Within(float value, float low, float high) {
    return low > high ? (low + high) / 2 : std::clamp(value, low, high);
}

// The point of the picture nearest to `at` that has `round` metres of land on each side. Both points are in pixels.
Vector2 StateEditTrack::SpotWithRoom(Vector2 at, float round) const {
    // Shares of the picture's width or height. The point itself keeps out of the margins, and the land round it out of
    // the two bars.
    constexpr float SideMargin = 0.2f, EndMargin = 0.3f;
    constexpr float LowerBarEnds = 0.17f, UpperBarBegins = 0.85f;
    const Rectangle picture = Camera->PixelArea();
    const float pixelsPerMetre = picture.Height / (2 * Camera->OrthographicSize);
    const float roomAside = round * pixelsPerMetre;
    // Seen at a slant, the land looks shorter up and down the picture. But a sign, one of the editor's round marks, may
    // stand at the land's far end. Signs face the camera, and keep their full height.
    const float slant = std::abs((Camera->Owner().Rotation() * Vector3::Forward).Y);
    const float toSignsMiddle = std::max(0.0f, round - SignSize);  // metres of land; SignSize is the sign's radius
    const float roomAhead = (toSignsMiddle * slant + SignSize) * pixelsPerMetre;
    const float left = std::max(picture.Width * SideMargin, roomAside);
    const float bottom = std::max(picture.Height * EndMargin, picture.Height * LowerBarEnds + roomAhead);
    const float top = std::min(picture.Height * (1 - EndMargin), picture.Height * UpperBarBegins - roomAhead);
    return {Within(at.X, left, picture.Width - left), Within(at.Y, bottom, top)};
}

void StateEditTrack::KeepInView(Vector3 place, float round) {
    const Vector3 seen = Camera->WorldToScreen(place);
    const Vector2 at{seen.X, seen.Y};
    const Vector3 way = ToGroundPosition(at) - ToGroundPosition(SpotWithRoom(at, round));
    const bool isInView = Length(way) < 1;
    if (isInView) return;
    Object& rig = CameraRig();
    Tween::KillAll(&rig);
    Tween::To([&rig] { return rig.Position(); }, [&rig](Vector3 position) { rig.SetPosition(position); },
              rig.Position() + way, 0.35f)
        .SetTarget(&rig);
}

void StateEditTrack::LookCloser(Vector3 place, float size) {
    View view{place, size};
    // The road's open end comes into the picture, too, if it lies close by.
    if (const auto end = OpenEnd()) {
        constexpr float LargestForDetails = 90;  // metres
        // Half the picture's height, in metres, at which the thing and the road's end both lie between the bars.
        const float sizeForBoth = Distance(place, *end) * 0.7f + 20;
        if (sizeForBoth <= LargestForDetails) view = {(place + *end) / 2, std::max(size, sizeForBoth)};
    }
    const bool isCloseAlready = Camera->OrthographicSize <= view.Size;
    const float landAround = view.Size / 4;
    if (isCloseAlready) return KeepInView(view.Middle, landAround);
    if (!_sizeForRoads) _sizeForRoads = Camera->OrthographicSize;
    GlideTo({{view.Middle.X, 0, view.Middle.Z}, view.Size});
}

bool StateEditTrack::EndsCameraGesture(GestureKind kind) {
    return kind == GestureKind::DragEnd || kind == GestureKind::TwistEnd || kind == GestureKind::PinchEnd ||
           kind == GestureKind::Cancel;
}

bool StateEditTrack::IsScreenManipulationState(const StateBase* state) const {
    return dynamic_cast<const StateRotateScreen*>(state) || dynamic_cast<const StateZoomScreen*>(state) ||
           dynamic_cast<const StatePanScreen*>(state);
}

// Begins and ends the moves of the camera. A mode calls this for each gesture that it doesn't use itself.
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
        // Every gesture of two fingers begins as a zoom. Once the fingers twist, StateRotateScreen takes over.
        const bool hasBegun = dynamic_cast<StateZoomScreen*>(active) || dynamic_cast<StateRotateScreen*>(active);
        if (hasBegun) return;
        if (isCameraMoving) active->EndState();
        auto& zoom = *Owner().Get<StateZoomScreen>();
        zoom.Initialize(*this, *Owner().Get<StateRotateScreen>());
        StateManager->SetActiveState(&zoom);
        zoom.UpdateState();  // now, since a step of the mouse wheel is a gesture that lasts only this frame
    } else if (EndsCameraGesture(kind) && isCameraMoving) {
        active->EndState();
    }
}

// Nothing for a track that nobody has rated.
static std::optional<RatingInfo> RatingOf(const std::string& trackId) {
    std::optional<RatingInfo> found;
    OwnTracks::Service().LoadRating(trackId, [&](const RatingInfo& rating) { found = rating; }, [](const auto&) {});
    return found;
}

bool StateEditTrack::SaveWithoutPicture() {
    const std::string data = WriteTrackData(_track->Data);
    if (data == _savedData) return true;
    const bool isUntouched = data == _newData;  // all changes of a new track were undone: the player has made nothing
    const bool isStored = isUntouched ? DeleteFile() : WriteFile();
    if (isStored) _savedData = data;
    return isStored;
}

bool StateEditTrack::DeleteFile() {
    bool isDeleted = false;
    OwnTracks::Service().DeleteTrack(
        _track->Data.Id, [&] { isDeleted = true; },
        [&](const std::string& error) { LogError("The track can't be deleted: " + error); });
    return isDeleted;
}

bool StateEditTrack::WriteFile() {
    TrackService::PlayerTrackData track;
    track.trackData = _track->Data;
    track.trackData.SetTrackVersion(_version + 1);
    if (const auto rating = RatingOf(track.trackData.Id)) {
        SetProperty(track.trackData, "averageRating", static_cast<float>(rating->Average));
        SetProperty(track.trackData, "votes", static_cast<int>(rating->Votes));
    }
    bool isSaved = false;
    OwnTracks::Service().SaveTrack(
        track, [&] { isSaved = true; },
        [&](const std::string& error) { LogError("The track can't be saved: " + error); });
    if (!isSaved) return false;
    _wasToldNotSaved = false;  // if the track can't be saved later, the player must be told again
    ++_version;
    return true;
}

bool StateEditTrack::Save() {
    const int versionBefore = _version;
    if (!SaveWithoutPicture()) return false;
    const bool isFileWritten = _version != versionBefore;
    if (!isFileWritten) return true;
    Owner().Get<TrackPhotographer>()->Photograph(*_track);
    UpdateTrackInfoText();
    return true;
}

// Stores the work and takes the track's picture soon after each change: a game that is being closed has no time for
// pictures.
Routine StateEditTrack::SaveSoon() {
    co_await Seconds(0.5f);
    if (_track) Save();
}

void StateEditTrack::OnPaused(bool isPaused) {
    if (isPaused && _track) SaveWithoutPicture();
}

// Stores the work also when the game is closed from within the editor.
void StateEditTrack::OnDestroyed() {
    if (_track) SaveWithoutPicture();
}

static void TellNotSaved() {
    if (auto* notices = InGameNotificationPanel::Instance()) notices->ShowTranslatedNotification("Editor/Not Saved", 2);
    SoundManager::PlayUISound("UI_main_btn_denied");
}

// Saves the track, and returns whether the player may leave it. If it can't be saved, he may leave only when he tries
// again.
bool StateEditTrack::SaveToLeave() {
    if (Save() || _wasToldNotSaved) return true;
    _wasToldNotSaved = true;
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
    if (AllowActions() && SaveToLeave()) Owner().Get<TrackPhotographer>()->WhenDone([this] { BeginAnew(); });
}

void StateEditTrack::BeginAnew() {
    EndStatesUntilMainModes();
    const bool wasTrackMode = StateManager->GetActiveState() == StateTrackMode;
    StateManager->EndChildStates({this});
    _track->Owner().Destroy();
    _track = nullptr;
    UpdateTrackInfoText();  // the old track's text mustn't stay if CreateNewTrack fails
    CreateNewTrack(nullptr);
    if (wasTrackMode)
        ToTrackMode();
    else
        ToObjectMode();  // also when StateEnvironmentMode was active
}

void StateEditTrack::OnClickButtonExit() {
    if (AllowActions() && Exit && SaveToLeave()) Owner().Get<TrackPhotographer>()->WhenDone(Exit);
}

void StateEditTrack::OnPlayTrackPressed() {
    if (!AllowActions()) return;
    StateManager->EndChildStates({this});
    if (!PlayTrack || !_track->Closed()) return ToTrackMode();  // there the player can close the road
    // Also takes the track's picture, which is shown while the race loads. If the track can't be saved, KeepSession
    // still keeps it for the way back.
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
