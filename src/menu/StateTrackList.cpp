#include "menu/StateTrackList.h"

#include <algorithm>
#include <cmath>

#include "career/CupManager.h"
#include "career/events/EventRaceManager.h"
#include "core/flow/MainController.h"
#include "core/popups/InGameNotificationPanel.h"
#include "core/ports/Ads.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/scene/Make.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layout.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "menu/PopupOwnTrack.h"
#include "menu/main/MenuController.h"
#include "menu/main/StateMainScreen.h"
#include "track/display/PlacePanel.h"
#include "track/records/OwnTracks.h"

namespace vexa {

static const RegisterComponent<StateTrackList> registered("StateTrackList");
static const RegisterCall<&StateTrackList::BeginTrack> begins("StateTrackList.BeginTrack");

// Makes a card so small that it can't be seen. ShowCards lets it grow when its turn comes.
static void HideCard(Object& card) { card.SetLocalScale({}); }

void StateTrackList::OnCreated() {
    StateWithView::OnCreated();
    Own->Changed.Add(this, [this](bool) { ShowKind(); });
    HotLaps->Changed.Add(this, [this](bool) { ShowTexts(); });
    _leastCardHeight = List->Get<GridLayout>()->CellSize.Y;
}

void StateTrackList::OnStateActivated() {
    StateWithView::OnStateActivated();
    ShowKind();
    ShowTexts();
}

// On a tall screen the cards of the career grow to fill the page, until they are square.
void StateTrackList::OnFrame() {
    if (!List->IsActive()) return;
    GridLayout& grid = *List->Get<GridLayout>();
    grid.CellSize.Y = _leastCardHeight;
    if (_showsOwn || _tracks.empty()) return;
    const float rows = std::ceil(static_cast<float>(_tracks.size()) / static_cast<float>(grid.Columns));
    const float room = List->Get<Rect>()->ParentRect()->Height() - grid.Padding.Top - grid.Padding.Bottom;
    // The height at which the rows fill the room. There is a gap below each row but the last.
    const float heightToFill = (room + grid.Spacing.Y) / rows - grid.Spacing.Y;
    grid.CellSize.Y = std::clamp(heightToFill, _leastCardHeight, grid.CellSize.X);
}

void StateTrackList::ShowKind() {
    const bool showedOwn = _showsOwn;
    _showsOwn = Own->IsOn;
    // The career's tracks never change, so their cards are kept for later visits. The player may have changed his
    // own tracks, so their cards are made anew each time.
    if (_showsOwn || showedOwn) {
        while (!List->Children().empty()) List->Children().back()->DestroyNow();
        _tracks.clear();
    }
    if (_showsOwn) {
        _tracks = OwnTracks::All();
        TellDamaged();
    } else if (_tracks.empty()) {
        for (const TrackAssetData& track : MasterCatalog::AllTracks()) _tracks.push_back(track.Data());
    }
    Invitation->SetActive(_showsOwn && _tracks.empty());
    Stop(_showing);
    _showing = Start(ShowCards());
}

void StateTrackList::TellDamaged() {
    const std::vector<std::string>& damaged = OwnTracks::Service().DamagedTracks;
    auto* notices = InGameNotificationPanel::Instance();
    if (damaged.empty() || !notices) return;
    std::string names = Text::EscapeLine(damaged.front());
    if (damaged.size() > 1) names += " (+" + std::to_string(damaged.size() - 1) + ")";
    constexpr int seconds = 6;
    notices->ShowNonTranslatedNotification(Localization::Translate("Editor/Damaged") + "\n" + names, seconds);
}

Routine StateTrackList::ShowCards() {
    // Cards that are left from an earlier visit are used again. They are always cards of the career's tracks, in the
    // order of `_tracks`: ShowKind has removed all others.
    const std::vector<Object*> oldCards = List->Children();
    for (Object* card : oldCards) HideCard(*card);
    const auto show = [](Object& card) {
        Tween::KillAll(&card);
        Scale(card, 1, 0.3f).SetEase(Ease::OutBack).SetTarget(&card);
    };
    if (_showsOwn) {
        Object& card = Make(NewCard, List);
        HideCard(card);
        card.Get<Button>()->Clicked.Add([this] { BeginTrack(); });
        show(card);
    }
    for (std::size_t i = 0; i < _tracks.size(); ++i) {
        co_await NextFrame();
        show(i < oldCards.size() ? *oldCards[i] : MakeCard(_tracks[i]));
    }
}

Object& StateTrackList::MakeCard(const TrackData& track) {
    Object& card = Make(TrackCard, List);
    card.Name = track.Id;
    HideCard(card);
    card.Get<PlacePanel>()->Show(track, !_showsOwn && HotLaps->IsOn);
    card.Get<Button>()->Clicked.Add([this, id = track.Id] { _showsOwn ? OpenEditor(id) : RaceOn(id); });
    if (_showsOwn) {
        Object& change = Make("trackeditor/change-track", &card);
        change.Get<Button>()->Clicked.Add([this, track] { ShowOwnTrack(track, [this] { ShowKind(); }); });
    }
    return card;
}

void StateTrackList::ShowTexts() {
    if (_showsOwn) return;
    const std::vector<Object*> cards = List->Children();
    for (std::size_t i = 0; i < std::min(cards.size(), _tracks.size()); ++i)
        cards[i]->Get<PlacePanel>()->ShowTexts(_tracks[i], HotLaps->IsOn);
}

void StateTrackList::OpenEditor(const std::string& trackId) {
    OwnTracks::Chosen = trackId;
    if (auto* menu = World::Instance().FindFirst<StateMainScreen>()) menu->OnClickButtonTrackEditor();
}

void StateTrackList::RaceOn(const std::string& trackId) {
    if (HotLaps->IsOn) return EventRaceManager::Instance().StartHotLaps(trackId);
    // An advertisement may come first, as before every race of the career.
    Ask<Ads>().ShowForcedAd([trackId] { CupManager::Instance().StartRaceOn(trackId); });
}

}  // namespace vexa
