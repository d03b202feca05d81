#include "spare/menu/ViewRacePreviewPlayButtonContainer.h"

#include "career/events/EventRaceManager.h"
#include "career/events/EventTickets.h"
#include "core/flow/MainController.h"
#include "core/ports/Ads.h"
#include "core/ports/Shop.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Button.h"
#include "engine/ui/text/Text.h"

namespace vexa {

using Buttons = ViewRacePreviewPlayButtonContainer;

static const RegisterComponent<Buttons> registered("ViewRacePreviewPlayButtonContainer");
static const RegisterCall<&Buttons::OnPlayButtonClicked> plays("ViewRacePreviewPlayButtonContainer.Play");
static const RegisterCall<&Buttons::OnBuyWithAdsClicked> watches("ViewRacePreviewPlayButtonContainer.WatchAd");
static const RegisterCall<&Buttons::ShowResourcePopup> offers("ViewRacePreviewPlayButtonContainer.OfferTicket");

void Buttons::Initialize(RaceType raceType, std::function<void()> onPlayClicked) {
    _raceType = raceType;
    _onPlayClicked = std::move(onPlayClicked);
    const bool isEvent = raceType == RaceType::VexaEvent;
    inspEventContainerButtonContainer->SetActive(isEvent);
    inspDefaultPlayButton->SetActive(!isEvent);
    if (isEvent) ShowTicketAmount();
    _isPressed = false;
}

void Buttons::ShowTicketAmount() {
    inspTicketAmountDisplay->Value = ToMoneyFormat(EventTickets::Count(), Gval::CURRENCY_TICKET) + "\n<size=50%>" +
                                     Localization::Translate("Menu/Shop/Popup/Ticket Pack Title");
}

// A page may lock the button while the player has no ticket. If it doesn't, a press offers him one.
void Buttons::TogglePlayButtonInteractability() { inspEventPlayButton->Interactable = EventTickets::Count() > 0; }

void Buttons::OnPlayButtonClicked() {
    if (_isPressed) return;
    _isPressed = true;
    if (_raceType != RaceType::VexaEvent) return _onPlayClicked();
    if (EventTickets::Count() > 0) return ApproveEventRace();
    _isPressed = false;
    ShowResourcePopup();
}

// The ticket is paid only when the server has sent the ghosts, as there is no race without them. Until then the button
// stays pressed. It needn't be released after an error: a call to a lost server waits until the server is back, and if
// the server refuses the call, the game restarts.
void Buttons::ApproveEventRace() {
    EventRaceManager& events = EventRaceManager::Instance();
    const auto pay = [self = Ref<Buttons>(this)] {
        if (!self) return;
        const bool isPaid = EventTickets::Pay();
        self->_isPressed = isPaid;
        if (!isPaid) return;  // the ticket has gone meanwhile
        self->ShowTicketAmount();
        self->_onPlayClicked();
    };
    events.GetOpponents(pay, events.ActiveDailyEvent, MainController::Instance()->ActiveRaceObject);
}

void Buttons::ShowResourcePopup() {
    constexpr int Missing = 1, Needed = 1;
    Ask<Shop>().OfferMissing(MissingResourceType::EventTicket, Missing, Needed, [self = Ref<Buttons>(this)] {
        if (self) self->ShowTicketAmount();
    });
}

void Buttons::OnBuyWithAdsClicked() {
    Ask<Ads>().ShowAd(AdPlacement::TicketAd, [self = Ref<Buttons>(this)](ShowResult result) {
        if (result != ShowResult::Finished) return;
        EventTickets::GiveForAd();
        if (self) self->Initialize(self->_raceType, self->_onPlayClicked);
    });
}

}  // namespace vexa
