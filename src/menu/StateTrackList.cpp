#include "menu/StateTrackList.h"

#include "career/CupManager.h"
#include "engine/Call.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "gamedata/MasterCatalog.h"
#include "track/LoadTrack.h"
#include "track/TrackOutline.h"

namespace vexa {

static RegisterComponent<StateTrackList> registered("StateTrackList");
static RegisterCall<&StateTrackList::Close> closes("StateTrackList.Close");

void StateTrackList::OnStateActivated() {
    StateWithView::OnStateActivated();
    if (List->Children().empty()) MakeCards();
}

void StateTrackList::MakeCards() {
    for (const TrackAssetData& asset : MasterCatalog::AllTracks()) {
        const auto track = ReadShippedTrack(asset.Id);
        if (!track) continue;
        Object& card = *Instantiate(TrackCard, List);
        card.Name = asset.Id;
        card.Find("Name")->Get<Text>()->Value = track->TranslatedName();
        card.Find("Outline")->Get<TrackOutline>()->SetTrack(*track);
        const bool isForest = track->TrackTheme == TrackTheme::Forest;
        card.Get<Image>()->Sprite = isForest ? "panel-green" : "panel-orange";
        card.Get<Button>()->Clicked.Add([id = asset.Id] { CupManager::Instance().StartRaceOn(id); });
    }
}

}  // namespace vexa
