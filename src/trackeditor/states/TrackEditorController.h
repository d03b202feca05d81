#pragma once

#include <memory>

#include "career/RaceObject.h"
#include "core/flow/BaseController.h"

namespace vexa {

class StateEditTrack;

// The track editor's scene: one state that edits, and the ways out of it.
class TrackEditorController : public BaseController {
public:
    Ref<vexa::StateEditTrack> StateEditTrack;

    void Initialize(vexa::MainController& mainController) override;
    // Starts the editor when its scene was opened by itself, without a menu before it.
    void OnStart() override;

    // A test drive against the rivals of a quick race; the way back leads to the editor.
    static std::shared_ptr<RaceObject> MakeRace(TrackData track);

    static void Describe(auto& type) { type.Field("StateEditTrack", &TrackEditorController::StateEditTrack); }

private:
    void ToEditTrackMode();
    void ToPlayTrackMode();
    void ToMainMenu();
};

}  // namespace vexa
