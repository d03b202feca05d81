/*
 * Fills one card of the daily event list and keeps its clock running. OnCreation may run many
 * times on the same card: it sets what all cards share, then calls ShowResult for an event whose
 * reward waits or ShowEvent for any other, and ShowTime last. A routine started when the card is
 * enabled calls ShowTime each second, which also redraws the card when its event has just closed.
 * A press on the button goes back to the list's owner through the callback given to OnCreation.
 */
#include "social/events/UIEventSelectItem.h"

#include "backend/GameConfig.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/TextIcons.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Localization.h"
#include "engine/scene/Make.h"
#include "gamedata/EventTierCalculator.h"
#include "gamedata/MasterCatalog.h"
#include "player/MailRewards.h"
#include "player/record/PlayerData.h"
#include "progression/rewards/UIRewardItem.h"
#include "track/display/PlacePanel.h"

namespace vexa {

static const RegisterComponent<EventSelectRewardInfoItem> rewardRegistered("EventSelectRewardInfoItem");
static const RegisterComponent<UIEventSelectItem> registered("UIEventSelectItem");

std::string EventNameOf(const std::string& name) {
    // An event without a term is shown under the name that was passed in.
    return Localization::Find("Events/Daily/Name/" + name).value_or(name);
}

// One crate needs no number.
static std::string AmountOf(const RewardDataDTO& reward) {
    return reward.RewardType == RewardType::Chest && reward.Amount == 1 ? "" : UIRewardItem::AmountOf(reward);
}

void EventSelectRewardInfoItem::Init(const RewardDataDTO& reward, int tierIndex, bool isPlayersTier) {
    static const Color Highlighted{240 / 255.0f, 140 / 255.0f, 60 / 255.0f, 1}, Plain{0, 0, 0, 0.25f};
    const auto& shares = GameConfig::EventTierCalculatorConfig.TierDistributionPercentages;
    const auto tier = static_cast<std::size_t>(tierIndex);
    // `tierIndex` counts from 0, the icons from 1.
    Tier->Sprite = MasterCatalog::GetEventPlacementIconByTier(tierIndex + 1);
    // The shares are fractions, so 0.1 becomes 10. The product is rounded, as a float just below a
    // whole number, such as 28.999998, would otherwise be cut to 28. A tier beyond the configured
    // shares counts as 100, which makes it the row for everyone.
    const int percentage = tier < shares.size() ? static_cast<int>(std::lround(shares[tier] * 100)) : 100;
    // "Top 10%" is meant roughly: the share is the tier's own, and those of the faster tiers aren't added.
    const std::string top = Localization::Translate("Events/Daily/Top") + ToPercentFormat(percentage);
    // The last row is for the top 100%. Some languages have a better word for that, such as "everyone".
    Percentage->Value = percentage < 100 ? top : Localization::Find("Events/Daily/Everyone").value_or(top);
    Reward->Sprite = UIRewardItem::PictureOf(reward);
    Amount->Value = AmountOf(reward);
    Frame->Tint = isPlayersTier ? Highlighted : Plain;
}

void UIEventSelectItem::OnCreation(Event event, std::function<void(Event)> onSelect) {
    _event = std::move(event);
    _onSelect = std::move(onSelect);
    const bool isReward = _event->EventState == EventState::Reward;
    // A waiting reward is never locked, so a player who is no longer a VIP can still claim what he
    // won in a VIP event.
    const bool isLocked = _event->VIPEvent && !isReward && !PlayerData::Self->Profile.IsVIP;
    const RacingLeague& league = MasterCatalog::GetLeague(_event->LeagueId);
    Header->Tint = league.LeagueColorDefault;
    Name->Value = Text::EscapeLine(EventNameOf(_event->EventName));
    VipMask->SetActive(isLocked);
    Select->Owner().SetActive(!isLocked);
    // The handler replaces the earlier one. If it were added instead, a card that has been filled
    // several times would report one press several times, and also for events it no longer shows.
    Select->Clicked.Replace([this] {
        // Switched off before the call, because the call may refill this card and switch the
        // button on again; the other way round, it would stay off. The event is passed by value,
        // so it too outlives a refill.
        Select->Interactable = false;
        // A copy is called, as the call may make the list fill this card anew, which replaces `_onSelect`.
        if (const auto select = _onSelect) select(_event);
    });
    // Both kinds of content are set on each fill, since the card may have shown the other kind
    // before.
    Claim->SetActive(isReward);
    for (const Ref<Object>& part : {Rewards, Ref<Object>(&PlayerTime->Owner()), Ref<Object>(&Place->Owner())})
        part->SetActive(!isReward);
    if (isReward)
        ShowResult();
    else
        ShowEvent();
    // Comes after the card is filled, as it may find that the event has just closed and call
    // ShowEvent once more.
    ShowTime();
}

void UIEventSelectItem::ShowResult() {
    // Needs an event in the Reward state that carries reward data with a placement; both are read
    // without a check.
    const EventPlacementDTO& result = *_event->EventRewardData->EventPlacement;
    const std::vector<RewardDataDTO> rewards = MailRewards::RewardsOf(result);
    ClaimPlace->Value = ToPositionFormat(result.Placement) + "\n<size=55%>" +
                        Localization::Translate("Events/Daily/Of") + std::to_string(result.PoolSize);
    if (!rewards.empty()) {
        ClaimPicture->Sprite = UIRewardItem::PictureOf(rewards.front());
        ClaimAmount->Value = AmountOf(rewards.front());
    }
    // ShowEvent may have left the mark on and the button off when this card showed another event.
    New->SetActive(false);
    Select->Interactable = true;
    SelectText->Value = Localization::Translate("General/Buttons/Claim");
}

// The text on the button with which the player joins an event, or races in it. A race costs a ticket.
static std::string RaceButtonText(EventState state) {
    // Checked first, so a closed event says so whether or not the player had joined it. Of the
    // states that remain, each one but Joinable counts as joined.
    if (state == EventState::Cooldown) return Localization::Translate("General/Terms/Closed");
    const bool hasJoined = state != EventState::Joinable;
    return Localization::Translate(hasJoined ? "General/Terms/Race" : "General/Terms/Participate") + "  1" +
           TextIcons::Ticket;
}

void UIEventSelectItem::ShowEvent() {
    if (MasterCatalog::TrackExists(_event->TrackId)) Place->Show(MasterCatalog::GetTrack(_event->TrackId).Data());
    New->SetActive(_event->EventState == EventState::Joinable);
    // Also switches the button back on after a press, unless the event is closed.
    Select->Interactable = _event->EventState != EventState::Cooldown;
    SelectText->Value = RaceButtonText(_event->EventState);

    const int drivers = _event->Leaderboard ? static_cast<int>(_event->Leaderboard->size()) : 0;
    const int position = _event->PlayerPosition();  // from 1; 0 without a lap
    // The lap and the position are looked at separately: a lap without a position shows the time
    // alone, and without a lap the text is DNS whatever the position.
    if (_event->PlayerGhost) {
        const std::string positionText = position ? "   " + ToPositionFormat(position) : "";
        PlayerTime->Value = ToLapTimeFormat(_event->PlayerGhost->Time) + positionText;
    } else {
        PlayerTime->Value = Localization::Translate("General/Terms/DNS");
    }
    Placement->Sprite = MasterCatalog::GetEventPlacementIconByPosition(static_cast<float>(position), drivers);

    const std::vector<RewardDataDTO>& rewards = MailRewards::OfEvents(_event->VIPEvent);
    const int tier = EventTierCalculator().CalculatePlayerEventTier(position, drivers);  // from 1; 0 without a lap
    // When this card is filled anew, it keeps its rows and only changes what they show. No row is ever left over, as
    // all events have equally many rewards.
    for (std::size_t i = 0; i < rewards.size(); ++i) {
        Object& row = i < Rewards->Children().size() ? *Rewards->Children()[i] : Make(RewardRow, Rewards);
        // Tiers count from 1 and rows from 0: a player in tier 2 gets the row with i = 1
        // highlighted. Tier 0 matches no row.
        row.Get<EventSelectRewardInfoItem>()->Init(rewards[i], static_cast<int>(i), tier == static_cast<int>(i) + 1);
    }
}

void UIEventSelectItem::OnEnabled() { Start(CountDown()); }

Routine UIEventSelectItem::CountDown() {
    while (true) {
        // The card can be enabled before OnCreation has given it an event, and ShowTime needs one.
        if (_event) ShowTime();
        co_await Seconds(1);
    }
}

void UIEventSelectItem::ShowTime() {
    // Comes first because it may change the state by which the text below is chosen. The button
    // and its text depend on the state too, so ShowEvent has to set them again.
    const bool hasJustClosed = _event->CloseWhenDue();
    if (hasJustClosed) ShowEvent();
    if (_event->EventState == EventState::Reward)
        Timer->Value = Localization::Translate("Events/Daily/Over");
    else if (_event->EventState == EventState::Cooldown)
        Timer->Value = Localization::Translate("Menu/Event Select/Next Event In") +
                       TimeUtils::GetDuration(_event->RemainingTime());
    else {
        const double secondsUntilClosed = _event->CooldownStart();
        Timer->Value =
            Localization::Translate("Menu/Event Select/Ends In") + TimeUtils::GetDuration(secondsUntilClosed);
    }
}

}  // namespace vexa
