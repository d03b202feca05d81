#pragma once

#include "core/flow/StateWithView.h"
#include "engine/ui/Toggle.h"
#include "gamedata/tracks/TrackAssetData.h"

namespace vexa {

// Every track of the career; a touch starts a race there.
class StateTrackList : public StateWithView {
public:
    Ref<Object> List;
    std::string TrackCard;  // a template
    Ref<Toggle> HotLaps;    // against ghosts instead of rivals

    void OnStateActivated() override;
    void Close() { EndState(); }

    static void Describe(auto& type) {
        StateWithView::Describe(type);
        type.Field("List", &StateTrackList::List);
        type.Field("TrackCard", &StateTrackList::TrackCard);
        type.Field("HotLaps", &StateTrackList::HotLaps);
    }

private:
    // One a frame: what the first visit has to read doesn't stop the picture.
    Routine ShowCards();
    Object& MakeCard(const TrackAssetData& track);
    void GoTo(const std::string& trackId);
};

}  // namespace vexa
