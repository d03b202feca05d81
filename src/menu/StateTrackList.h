#pragma once

#include "core/flow/StateWithView.h"
#include "engine/ui/Toggle.h"
#include "gamedata/TrackAssetData.h"

namespace vexa {

// The page with a card for each track. It shows either the tracks of the career or those that the player has made. A
// touch on a card starts a race on the career's track, or opens the player's own track in the editor.
class StateTrackList : public StateWithView {
public:
    Ref<Object> List;
    std::string TrackCard;   // the template of a track's card
    std::string NewCard;     // the template of the card that begins a new track
    Ref<Toggle> HotLaps;     // against ghosts instead of rivals
    Ref<Toggle> Own;         // the tracks that the player made himself, to work on
    Ref<Object> Invitation;  // to make a first track

    void OnCreated() override;
    void OnStateActivated() override;
    void OnFrame() override;

    // Begins a new track, in the editor.
    void BeginTrack() { OpenEditor(""); }

    static void Describe(auto& type) {
        StateWithView::Describe(type);
        type.Field("List", &StateTrackList::List);
        type.Field("TrackCard", &StateTrackList::TrackCard);
        type.Field("NewCard", &StateTrackList::NewCard);
        type.Field("HotLaps", &StateTrackList::HotLaps);
        type.Field("Own", &StateTrackList::Own);
        type.Field("Invitation", &StateTrackList::Invitation);
    }

private:
    // Shows one card in each frame. On the first visit each card reads files: if all cards came in one frame, the
    // picture would stop for a moment.
    Routine ShowCards();
    // Lists the career's tracks or the player's own, whichever are chosen.
    void ShowKind();
    void TellDamaged();  // names the player's tracks whose files can't be read
    void ShowTexts();
    Object& MakeCard(const TrackData& track);
    void RaceOn(const std::string& trackId);
    // An empty id begins a new track.
    void OpenEditor(const std::string& trackId);

    std::vector<TrackData> _tracks;  // the career's or the player's own
    bool _showsOwn = false;
    float _leastCardHeight = 0;  // on a tall screen the career's cards are higher
    RoutineHandle _showing;
};

}  // namespace vexa
