#pragma once

#include "core/flow/StateWithView.h"

namespace vexa {

// The login calendars, one for everybody and one for VIP players: a card for each day of play. The player's own
// calendar pays; the other shows what it would pay.
class LoginRewardTrackController : public StateFullView {
public:
    Ref<Object> DefaultTrack, VIPTrack;  // parents of the day cards
    Ref<Object> inspVIPMask;             // covers the VIP calendar for players who aren't VIP
    Ref<Object> inspBackButton;
    std::string RewardItemPrefab;

    // Opens the calendar over the race page when a reward waits and the player has done the first tutorials.
    static bool OpenIfDue();

    void OnStateActivated() override;
    void OnChildStateEnded(StateBase& childState) override;
    void UpdateState() override;
    // Does nothing while a reward waits: the player has to take it.
    void OnBackPressed() override;

    static void Describe(auto& type) {
        using T = LoginRewardTrackController;
        StateFullView::Describe(type);
        type.Field("DefaultTrack", &T::DefaultTrack);
        type.Field("VIPTrack", &T::VIPTrack);
        type.Field("inspVIPMask", &T::inspVIPMask);
        type.Field("inspBackButton", &T::inspBackButton);
        type.Field("RewardItemPrefab", &T::RewardItemPrefab);
    }

private:
    void SetRewardTrackItems();
    void ShowTrack(Object& parent, bool forVips);
    // Takes the rewards of all days that wait. After an advertisement, takes only the next one, doubled.
    void ClaimDays(bool isDoubled);

    bool _wasVip = false;  // when the cards were made
};

}  // namespace vexa
