#pragma once

#include "career/events/RaceEventController.h"
#include "core/popups/PopUpManager.h"

namespace engine {
class Button;
class Image;
class ToggleGroup;
}  // namespace engine

namespace vexa {

class ProgressBar;
class UIListScroller;

struct PopupCarChallengeEventContent : PopupBaseContent {};

// Shows a place in the challenge's ranking, such as "1st" or "Top 10%", and the reward for it.
class UIEventRewardItem : public Component {
public:
    Ref<Text> Position, CardCount, ChestCount;
    Ref<Image> Card, Chest;

    void Set(const RaceEventPlacementReward& place);

    static void Describe(auto& type) {
        type.Field("Position", &UIEventRewardItem::Position);
        type.Field("CardCount", &UIEventRewardItem::CardCount);
        type.Field("ChestCount", &UIEventRewardItem::ChestCount);
        type.Field("Card", &UIEventRewardItem::Card);
        type.Field("Chest", &UIEventRewardItem::Chest);
    }
};

// The challenge of the featured car: the next milestone, the leaders, and what the places pay.
class PopupCarChallengeEvent : public PopupBase {
public:
    Ref<Image> Car, CarGround, League, Stars;
    // Bonus tells that the car scores more and is stronger while the challenge lasts.
    Ref<Text> RarityName, Bonus, TimeLeft, Points, PositionText, NextAmount, Notice;
    Ref<ProgressBar> Milestone;
    Ref<Image> NextReward;
    Ref<Button> ClaimButton, RaceButton, OfferButton;
    Ref<UIEventRewardItem> OwnPlace;
    Ref<UIListScroller> Leaderboard;
    // Switches between the leaderboard and the rewards. The ids of its toggles are "Leaders" and "Prizes".
    Ref<ToggleGroup> Kinds;
    Ref<Object> LeaderboardView, PlacesView;
    Ref<Object> Places;    // the list in PlacesView, with a row for each place that pays
    std::string PlaceRow;  // the template of such a row, which has a UIEventRewardItem

    void Initialize(PopupBaseContent& content) override;
    void OnFrame() override;
    void OnClaimButtonClick();
    void OnFeaturedCarPanelClick();  // opens the offer of the car's cards

    // Shows the next milestone in the given widgets, for this popup and for the race page. Hides them when the event is
    // over, because no further milestone can be reached then.
    static void SetEventMilestoneView(Image& reward, ProgressBar& bar, Text* amount = nullptr);

    static void Describe(auto& type) {
        using P = PopupCarChallengeEvent;
        PopupBase::Describe(type);
        type.Field("Car", &P::Car);
        type.Field("CarGround", &P::CarGround);
        type.Field("League", &P::League);
        type.Field("Stars", &P::Stars);
        type.Field("RarityName", &P::RarityName);
        type.Field("Bonus", &P::Bonus);
        type.Field("TimeLeft", &P::TimeLeft);
        type.Field("Points", &P::Points);
        type.Field("PositionText", &P::PositionText);
        type.Field("NextAmount", &P::NextAmount);
        type.Field("Notice", &P::Notice);
        type.Field("Milestone", &P::Milestone);
        type.Field("NextReward", &P::NextReward);
        type.Field("ClaimButton", &P::ClaimButton);
        type.Field("RaceButton", &P::RaceButton);
        type.Field("OfferButton", &P::OfferButton);
        type.Field("OwnPlace", &P::OwnPlace);
        type.Field("Leaderboard", &P::Leaderboard);
        type.Field("Kinds", &P::Kinds);
        type.Field("LeaderboardView", &P::LeaderboardView);
        type.Field("PlacesView", &P::PlacesView);
        type.Field("Places", &P::Places);
        type.Field("PlaceRow", &P::PlaceRow);
    }

private:
    void Refresh();
    void ShowLeaderboard();
    void ShowNotice();  // why there is no leaderboard
};

// Opens the popup. False when no event is known, or there is nowhere to show it.
bool ShowRaceEvent();

}  // namespace vexa
