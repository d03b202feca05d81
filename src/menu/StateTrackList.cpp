#include "menu/StateTrackList.h"

#include "career/CupManager.h"
#include "career/EventRaceManager.h"
#include "engine/scene/Call.h"
#include "engine/ui/Button.h"
#include "engine/ui/motion/Tween.h"
#include "gamedata/MasterCatalog.h"
#include "track/display/PlacePanel.h"

namespace vexa {

static RegisterComponent<StateTrackList> registered("StateTrackList");
static RegisterCall<&StateTrackList::Close> closes("StateTrackList.Close");

void StateTrackList::OnStateActivated() {
    StateWithView::OnStateActivated();
    Start(ShowCards());
}

Routine StateTrackList::ShowCards() {
    const std::vector<TrackAssetData>& tracks = MasterCatalog::AllTracks();
    for (Object* card : List->Children()) card->SetLocalScale({});
    for (std::size_t i = 0; i < tracks.size(); ++i) {
        Object& card = i < List->Children().size() ? *List->Children()[i] : MakeCard(tracks[i]);
        Tween::KillAll(&card);
        Scale(card, 1, 0.3f).SetEase(Ease::OutBack).SetTarget(&card);
        co_await NextFrame();
    }
}

Object& StateTrackList::MakeCard(const TrackAssetData& track) {
    Object& card = *Instantiate(TrackCard, List);
    card.Name = track.Id;
    card.SetLocalScale({});
    card.Get<PlacePanel>()->Show(track.Data());
    card.Get<Button>()->Clicked.Add([this, id = track.Id] { GoTo(id); });
    return card;
}

void StateTrackList::GoTo(const std::string& trackId) {
    if (HotLaps->IsOn)
        EventRaceManager::Instance().StartHotLaps(trackId);
    else
        CupManager::Instance().StartRaceOn(trackId);
}

}  // namespace vexa
