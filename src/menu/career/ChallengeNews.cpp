#include "menu/career/ChallengeNews.h"

#include "career/events/RaceEventController.h"
#include "core/popups/PopUpManager.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Preferences.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "menu/career/StateRaceView.h"
#include "menu/main/MenuController.h"
#include "player/record/PlayerData.h"
#include "social/events/EventOffer.h"
#include "social/events/PopupCarChallengeEvent.h"

namespace vexa {

static const RegisterComponent<ChallengeNews> registered("ChallengeNews");
static const RegisterCall<&ChallengeNews::OpenOffer> opensCarOffer("ChallengeNews.OpenOffer");

static constexpr const char* Presented = "PresentedRaceEvent";  // the id of the challenge that was shown last
// The midnight after the last offer. Until then, no other offer opens unasked.
static constexpr const char* NoOfferUntil = "OfferedUntil";

bool ChallengeNews::WasOfferedToday() {
    // A wrong clock may have stored a midnight that lies days ahead. EndOfDay puts that right.
    const std::int64_t midnight = TimeUtils::EndOfDay(Preferences::GetTime(NoOfferUntil));
    return TimeUtils::RemainingTime(midnight) > 0;
}

void ChallengeNews::NoteOffer() { Preferences::Set(NoOfferUntil, TimeUtils::GetNextResetServerTime()); }

void ChallengeNews::OnFrame() {
    if (!PlayerData::Self) return;
    ShowOfferButton();
    // The news stay allowed: Present remembers what it has shown.
    if (Allowed != News::None && IsPageFree()) Present();
}

bool ChallengeNews::IsPageFree() const {
    const auto* page = Owner().GetInParents<StateRaceView>();
    return page && page->IsFree();
}

void ChallengeNews::ShowOfferButton() {
    const bool isAvailable = IsEventOfferAvailable();
    if (isAvailable == Offer->ActiveSelf()) return;
    Offer->SetActive(isAvailable);
    Owner().Get<LayoutElement>()->Ignore = !isAvailable;  // what stands below moves up
    if (!isAvailable) return;
    const CarValues& car = *RaceEventController::Instance().FeaturedCar();  // never null while there is an offer
    OfferPicture->Sprite = car.CardIcon;
    OfferName->Value = car.Name();
}

void ChallengeNews::Present() {
    const RaceEventController& challenge = RaceEventController::Instance();
    if (!challenge.ActiveRaceEvent || !challenge.Leaderboard) return;
    const std::string id = challenge.ActiveRaceEvent->Data.Id;
    const bool takesPart = challenge.ActiveRaceEvent->Points > 0;
    const bool isOfferDue = MayOffer && takesPart && IsEventOfferAvailable() && !WasOfferedToday();
    // The next challenge begins only when the player has claimed this one's reward. Until then, each start of the game
    // tells him that this one has ended.
    if (challenge.EventStatus() == RaceEventStatus::Ended) {
        if (_endShown != id && ShowRaceEvent()) _endShown = id;
        return;
    }
    if (Allowed == News::OnlyEnd) return;
    if (Preferences::GetString(Presented) != id) {
        if (!ShowRaceEvent()) return;
        Preferences::Set(Presented, id);
        MayOffer = false;  // one popup for each visit to the menu is enough
    } else if (isOfferDue && !_offeredSinceStart.contains(id)) {
        _offeredSinceStart.insert(id);  // a game that runs past midnight doesn't open the same offer again
        NoteOffer();
        ShowEventOffer(/*onCancel=*/{});
    }
}

void ChallengeNews::OpenOffer() {
    if (IsPageFree()) ShowEventOffer(/*onCancel=*/{});
}

}  // namespace vexa
