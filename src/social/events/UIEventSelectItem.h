#pragma once

#include <functional>

#include "backend/Rewards.h"
#include "career/events/EventRaceManager.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"

namespace vexa {

class PlacePanel;

// An event's name in the player's language. `name` is the event's name as the server sends it.
std::string EventNameOf(const std::string& name);

// What one tier of an event pays.
class EventSelectRewardInfoItem : public Component {
public:
    Ref<Image> Tier, Reward, Frame;
    Ref<Text> Percentage;  // how many of the players reach the tier: "Top 10%"
    Ref<Text> Amount;

    void Init(const RewardDataDTO& reward, int tierIndex, bool isPlayersTier);

    static void Describe(auto& type) {
        type.Field("Tier", &EventSelectRewardInfoItem::Tier);
        type.Field("Reward", &EventSelectRewardInfoItem::Reward);
        type.Field("Frame", &EventSelectRewardInfoItem::Frame);
        type.Field("Percentage", &EventSelectRewardInfoItem::Percentage);
        type.Field("Amount", &EventSelectRewardInfoItem::Amount);
    }
};

// A daily event, or the player's place in one that is over.
class UIEventSelectItem : public Component {
public:
    using Event = std::shared_ptr<RaceEventData>;

    Ref<PlacePanel> Place;  // shows the track on which the event is driven
    Ref<Image> Header;
    Ref<Text> Name, PlayerTime, Timer;
    Ref<Image> Placement;  // the medal for the player's position in the event
    Ref<Object> New;       // a mark, until the player has joined the event
    Ref<Object> VipMask;   // covers a VIP event when the player is no VIP
    Ref<Object> Rewards;
    Ref<Object> Claim;     // shown when the event is over: the player's position and its reward
    Ref<Text> ClaimPlace;  // the player's position
    Ref<Image> ClaimPicture;
    Ref<Text> ClaimAmount;
    Ref<Button> Select;
    Ref<Text> SelectText;
    std::string RewardRow;  // template of a row in Rewards, with an EventSelectRewardInfoItem

    void OnCreation(Event event, std::function<void(Event)> onSelect);

    void OnEnabled() override;

    static void Describe(auto& type) {
        using U = UIEventSelectItem;
        type.Field("Place", &U::Place);
        type.Field("Header", &U::Header);
        type.Field("Name", &U::Name);
        type.Field("PlayerTime", &U::PlayerTime);
        type.Field("Timer", &U::Timer);
        type.Field("Placement", &U::Placement);
        type.Field("New", &U::New);
        type.Field("VipMask", &U::VipMask);
        type.Field("Rewards", &U::Rewards);
        type.Field("Claim", &U::Claim);
        type.Field("ClaimPlace", &U::ClaimPlace);
        type.Field("ClaimPicture", &U::ClaimPicture);
        type.Field("ClaimAmount", &U::ClaimAmount);
        type.Field("Select", &U::Select);
        type.Field("SelectText", &U::SelectText);
        type.Field("RewardRow", &U::RewardRow);
    }

private:
    void ShowEvent();
    void ShowResult();  // of an event that is over
    // Shows how much time is left. When the time is up, the event is shown as closed.
    void ShowTime();
    Routine CountDown();

    Event _event;
    std::function<void(Event)> _onSelect;
};

}  // namespace vexa
