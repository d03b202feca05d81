/*
 * Offers a pack for the featured car while its challenge is active, and keeps count of how many
 * the player may still buy. The count lives in the active event: the availability check and the
 * popup read it, and the handler set up by StartCountingOffers lowers it.
 */
#include "social/events/EventOffer.h"

#include "career/events/RaceEventController.h"
#include "gamedata/MasterCatalog.h"
#include "protocol/IsoDate.h"
#include "store/PopupStoreOffer.h"
#include "store/Purchaser.h"

namespace vexa {

static constexpr const char* RareOffer = "consumable_eventoffer_rare";
static constexpr const char* EpicOffer = "consumable_eventoffer_epic";

bool IsEventOfferAvailable() {
    const RaceEventController& event = RaceEventController::Instance();
    // The status is tested first, because the last condition reads through ActiveRaceEvent.
    return event.EventStatus() == RaceEventStatus::Active && event.FeaturedCar() &&
           Purchaser::Instance().IsInitialized() && event.ActiveRaceEvent->OffersAvailableForPurchase > 0;
}

void ShowEventOffer(std::function<void()> onCancel) {
    if (!IsEventOfferAvailable()) return;
    const RaceEventController& event = RaceEventController::Instance();
    // Epic and every rarity above it get the epic pack, all lower ones the rare pack.
    const bool isEpic = event.FeaturedCar()->RarityId() >= RarityId::Epic;
    PopupStoreOfferContent offer;
    offer.Product = isEpic ? EpicOffer : RareOffer;
    offer.ExpirationTime = event.EndsAt();
    offer.AvailableCount = event.ActiveRaceEvent->OffersAvailableForPurchase;
    offer.MaxAvailableCount = event.RaceEventRewards.Offers;
    offer.CancelAction = std::move(onCancel);
    ShowStoreOffer(std::move(offer));
}

void StartCountingOffers(Component& listener) {
    Purchaser::Instance().OnPurchaseCompleted.RemoveOwner(&listener);  // lest a purchase counts twice
    Purchaser::Instance().OnPurchaseCompleted.Add(&listener, [](const std::string& product) {
        RaceEventController& event = RaceEventController::Instance();
        if (!event.ActiveRaceEvent || (product != RareOffer && product != EpicOffer)) return;
        // With 1 left, this makes it 0, and IsEventOfferAvailable then returns false.
        --event.ActiveRaceEvent->OffersAvailableForPurchase;
        event.Save();
        event.OnEventUpdated();
    });
}

}  // namespace vexa
