#pragma once

#include "core/UseEngine.h"
#include "protocol/RaceType.h"

namespace engine {
class Button;
class Text;
}  // namespace engine

namespace vexa {

// Starts the race of a preview; that of a daily event costs a ticket.
class ViewRacePreviewPlayButtonContainer : public Component {
public:
    Ref<Object> inspDefaultPlayButton, inspEventContainerButtonContainer;
    Ref<Button> inspEventPlayButton;
    Ref<Text> inspTicketAmountDisplay;

    void Initialize(RaceType raceType, std::function<void()> onPlayClicked);
    void OnPlayButtonClicked();
    // Gives a ticket for an advertisement.
    void OnBuyWithAdsClicked();
    // Offers a ticket to a player without one.
    void ShowResourcePopup();
    // For pages that lock the event's button while there is no ticket, instead of offering one.
    void TogglePlayButtonInteractability();

    static void Describe(auto& type) {
        using T = ViewRacePreviewPlayButtonContainer;
        type.Field("inspDefaultPlayButton", &T::inspDefaultPlayButton);
        type.Field("inspEventContainerButtonContainer", &T::inspEventContainerButtonContainer);
        type.Field("inspEventPlayButton", &T::inspEventPlayButton);
        type.Field("inspTicketAmountDisplay", &T::inspTicketAmountDisplay);
    }

private:
    void ApproveEventRace();  // starts it for a ticket
    void ShowTicketAmount();

    RaceType _raceType = RaceType::Championship;
    std::function<void()> _onPlayClicked;
    bool _isPressed = false;  // the race is on its way
};

}  // namespace vexa
