#pragma once

#include "core/StateWithView.h"
#include "gamedata/TrackAssetData.h"

namespace vexa {

// Every track of the career; a touch starts a race there.
class StateTrackList : public StateWithView {
public:
    Ref<Object> List;
    std::string TrackCard;  // a template

    void OnStateActivated() override;
    void Close() { EndState(); }

    static void Describe(auto& type) {
        StateWithView::Describe(type);
        type.Field("List", &StateTrackList::List);
        type.Field("TrackCard", &StateTrackList::TrackCard);
    }

private:
    // One a frame: what the first visit has to read doesn't stop the picture.
    Routine ShowCards();
    Object& MakeCard(const TrackAssetData& track);
};

}  // namespace vexa
