#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "core/flow/StateManager.h"
#include "core/flow/StateWithView.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Gestures.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/text/Text.h"
#include "gamedata/tracks/GridGraph.h"
#include "track/build/TrackBuilder.h"
#include "trackeditor/rules/CommandHistory.h"
#include "trackeditor/states/EditorSession.h"

namespace vexa {

class EditorBoard;
class PanelTrackBlocks;
class StateEnvironmentMode;
class StateObjectMode;
class StateTrackMode;

// The track editor, with what its three modes share: the track and its history, the camera, and the buttons. The modes
// are for the road, for the things beside it, and for the land. Each is a state of its own, which lies over this one.
class StateEditTrack : public StateWithView {
public:
    Ref<Text> TextTrackInfo;
    Ref<vexa::TrackBuilder> TrackBuilder;  // made anew when the track's land or hour changes
    Ref<vexa::PanelTrackBlocks> PanelTrackBlocks;
    Ref<vexa::CommandHistory> CommandHistory;
    Ref<Object> UndoButton, RedoButton;
    Ref<CanvasGroup> SavedNote;
    Ref<engine::Camera> Camera;
    Ref<vexa::StateTrackMode> StateTrackMode;
    Ref<vexa::StateObjectMode> StateObjectMode;
    Ref<vexa::StateEnvironmentMode> StateEnvironmentMode;
    Ref<EditorBoard> Board;
    std::vector<Ref<Object>> ModeMarks;  // one on each mode's button; only that of the chosen mode is shown
    std::string NewTrack;                // content/<name>.json, the record with which a new track starts

    using Callback = std::function<void()>;
    Callback PlayTrack, Exit;
    void InitializeState(Callback onPlay, Callback onExit);

    vexa::Track* Track() const { return _track; }
    GridGraph& Path() const { return *_roadGrid; }                // the grid for roads
    GridGraph& PlacementGrid() const { return *_placementGrid; }  // the grid for things beside them
    // Whether the buttons work: not while something is being moved.
    bool AllowActions() const;

    // The modes change the track's record only with ChangeTrack and ExecuteCommand, so that the player can undo each
    // change. When `changeTrackData` returns false, it has changed nothing, and there is nothing to undo.
    bool ChangeTrack(const std::string& actionDescription, const std::function<bool(TrackData&)>& changeTrackData);
    // Runs a command that already holds the record before and after its change. With `storeCommand`, the player can
    // undo the command. Nothing is to be undone after a move to a bad spot: the command only builds the track anew.
    void ExecuteCommand(std::shared_ptr<CommandBase> command, bool storeCommand);
    // The point of the ground that the player sees at `touchPosition` on the screen. With a `height`, the point lies
    // that many metres above the ground. Where the player sees only the sky, the origin is returned.
    Vector3 ToGroundPosition(Vector2 touchPosition, float height = 0) const;

    // Signs are the round marks that the editor draws over the land. Some of them show where the road may go on: they
    // stand one cell, 60 metres, away from the road's end.
    static constexpr float SignSize = 16.2f;            // metres from a sign's middle to its edge
    static constexpr float SignsRound = 60 + SignSize;  // metres from the road's end to the far edge of such a sign
    // Moves the camera until that place, and `round` metres round it, lies between the screen's two bars.
    void KeepInView(Vector3 place, float round = SignsRound);
    // Moves the camera until all of the road, and `roundEnd` metres round its open end, lies between the bars. While
    // the player looks at the road from near, only its open end is kept in view.
    void KeepRoadInView(float roundEnd = 0);
    // Brings the camera near to a thing. `size` is half the picture's height then, in metres. The road's open end stays
    // in view if it is close by. The next ToTrackMode moves the camera away again.
    void LookCloser(Vector3 place, float size);

    void ToTrackMode();
    void ToObjectMode();
    void ToEnvironmentMode();
    // Ends what goes on within a mode: a choice, a move, or the drawing of a road.
    void EndStatesUntilMainModes();
    // Whether the player has ended a move of the camera with this gesture, by lifting his fingers.
    static bool EndsCameraGesture(GestureKind kind);
    // Whether that state moves, turns or zooms the camera.
    bool IsScreenManipulationState(const StateBase* state) const;

    // Opens the track in the editor. When `trackData` is null, a new track begins.
    void CreateNewTrack(std::unique_ptr<TrackData> trackData);
    void UpdateTrackInfoText();
    // Keeps the editor's state for the way back from a test drive.
    void KeepSession();

    // The bar's buttons.
    void OnClickButtonNewTrack();
    void OnClickButtonExit();
    void OnPlayTrackPressed();
    void OnUndoPressed();
    void OnRedoPressed();
    void OnSavePressed();

    void OnCreated() override;
    void OnPaused(bool isPaused) override;
    void OnDestroyed() override;
    void OnStateActivated() override;
    void OnChildStateEnded(StateBase& childState) override {}
    void OnBackPressed() override { OnClickButtonExit(); }
    void UpdateState() override;
    void EndState() override;

    static void Describe(auto& type) {
        using S = StateEditTrack;
        StateWithView::Describe(type);
        type.Field("TextTrackInfo", &S::TextTrackInfo);
        type.Field("PanelTrackBlocks", &S::PanelTrackBlocks);
        type.Field("CommandHistory", &S::CommandHistory);
        type.Field("UndoButton", &S::UndoButton);
        type.Field("RedoButton", &S::RedoButton);
        type.Field("SavedNote", &S::SavedNote);
        type.Field("Camera", &S::Camera);
        type.Field("StateTrackMode", &S::StateTrackMode);
        type.Field("StateObjectMode", &S::StateObjectMode);
        type.Field("StateEnvironmentMode", &S::StateEnvironmentMode);
        type.Field("Board", &S::Board);
        type.Field("ModeMarks", &S::ModeMarks);
        type.Field("NewTrack", &S::NewTrack);
    }

private:
    // What the camera shows: the point on the ground in the middle of the picture, and half the picture's height in
    // metres.
    struct View {
        Vector3 Middle;
        float Size = 0;
    };

    void OpenTrack();                      // the one that was chosen in the list, or a new one
    void GoOnWith(EditorSession session);  // after a test drive
    // Lays out the land in the look that the record names. A look is a land at an hour of the day.
    void ShowLook(const TrackData& record);
    void OnCommandHistoryChanged();
    void ToMode(StateBase& mode);

    Object& CameraRig() const;  // the camera's parent
    // Where the road can be lengthened; nothing for a closed road.
    std::optional<Vector3> OpenEnd() const;
    View ViewOfRoad(float roundEnd = 0) const;
    View Overview() const;  // ViewOfRoad, but never too near or too far away
    // The spot on the screen, nearest to `at`, that has room for `round` metres of land on each side.
    Vector2 SpotWithRoom(Vector2 at, float round) const;
    void GlideTo(View view);  // within a moment

    // Stores the track and takes its picture, if anything has changed. False when it can't be stored.
    bool Save();
    // Writes the track's file, if anything has changed. When the player has undone all changes of a new track, deletes
    // the file instead. False when that can't be done.
    bool SaveWithoutPicture();
    bool WriteFile();
    bool DeleteFile();
    Routine SaveSoon();  // calls Save a moment after a change
    bool SaveToLeave();  // false when the player has to stay
    void BeginAnew();    // closes the track and begins a new one

    Ref<vexa::Track> _track;
    Ref<Object> _objectRoot;  // the parent of all that is edited
    std::shared_ptr<GridGraph> _roadGrid, _placementGrid;
    std::string _look;  // id of the look that is shown; empty when the track's record names none
    // Half the picture's height in metres, as it was before LookCloser. ToTrackMode goes back to it, and empties this.
    std::optional<float> _sizeForRoads;

    std::string _savedData;  // the record as it was stored last, or as it was opened
    std::string _newData;    // the record of a new track before its first change; empty for a track from a file
    int _version = 0;        // how often the track was saved
    // True when the player has wanted to leave, and was told that his track can't be saved.
    bool _wasToldNotSaved = false;
    RoutineHandle _saving;
};

}  // namespace vexa
