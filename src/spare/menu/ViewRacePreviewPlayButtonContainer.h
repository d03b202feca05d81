#pragma once

#include "core/UseEngine.h"
#include "protocol/RaceType.h"

namespace engine {
class Button;
class Text;
}  // namespace engine

namespace vexa {

// Starts the race that a preview shows. The race of a daily event costs a ticket.
class ViewRacePreviewPlayButtonContainer : public Component {
public:
    Ref<Object> inspDefaultPlayButton, inspEventContainerButtonContainer;
    Ref<Button> inspEventPlayButton;
    Ref<Text> inspTicketAmountDisplay;

    void Initialize(RaceType raceType, std::function<void()> onPlayClicked);
    void OnPlayButtonClicked();
    // Shows an advertisement, and gives the player a ticket for it.
    void OnBuyWithAdsClicked();
    // Offers a ticket to a player without one.
    void ShowResourcePopup();
    // Locks the event's button if the player has no ticket, and unlocks it if he has one. If this is never called, a
    // press without a ticket offers him one.
    void TogglePlayButtonInteractability();

    static void Describe(auto& type) {
        using T = ViewRacePreviewPlayButtonContainer;
        type.Field("inspDefaultPlayButton", &T::inspDefaultPlayButton);
        type.Field("inspEventContainerButtonContainer", &T::inspEventContainerButtonContainer);
        type.Field("inspEventPlayButton", &T::inspEventPlayButton);
        type.Field("inspTicketAmountDisplay", &T::inspTicketAmountDisplay);
    }

private:
    void ApproveEventRace();  // starts the event's race for a ticket
    void ShowTicketAmount();

    RaceType _raceType = RaceType::Championship;
    std::function<void()> _onPlayClicked;
    bool _isPressed = false;  // the race is about to start: further presses do nothing
};

}  // namespace vexa
