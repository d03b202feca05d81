#include "social/events/PopupCarChallengeEvent.h"

#include <algorithm>

#include "backend/second/Backend.h"
#include "core/values/Constants.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/TimeUtils.h"
#include "core/widgets/LocalizedButton.h"
#include "core/widgets/ProgressBar.h"
#include "engine/base/Localization.h"
#include "engine/input/Input.h"
#include "engine/scene/Call.h"
#include "engine/scene/Make.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Toggle.h"
#include "gamedata/MasterCatalog.h"
#include "garage/RacePower.h"
#include "player/PlayerItemData.h"
#include "player/record/PlayerData.h"
#include "progression/rewards/UIRewardItem.h"
#include "social/events/EventOffer.h"
#include "social/list/UIListScroller.h"
#include "social/rankings/LeaderboardController.h"
#include "store/crates/ShowRewards.h"

namespace vexa {

static const RegisterPopup<PopupCarChallengeEvent> registered("PopupCarChallengeEvent", "popups/car-challenge");
static const RegisterComponent<UIEventRewardItem> rowRegistered("UIEventRewardItem");
static const RegisterCall<&PopupCarChallengeEvent::OnClaimButtonClick> claims("PopupCarChallengeEvent.Claim");
static const RegisterCall<&PopupCarChallengeEvent::OnFeaturedCarPanelClick> offers("PopupCarChallengeEvent.Offer");

// In the challenge of a featured car, finished cups bring points. At some numbers of points lie milestones, and each
// pays a reward. When the challenge is over, the player's place among all players pays, too.

static RaceEventController& Event() { return RaceEventController::Instance(); }

static const RewardDataDTO* RewardOf(const RaceEventPlacementReward& place, RewardType type) {
    const auto found = std::ranges::find(place.Rewards, type, &RewardDataDTO::RewardType);
    return found == place.Rewards.end() ? nullptr : &*found;
}

void UIEventRewardItem::Set(const RaceEventPlacementReward& place) {
    if (Position)
        Position->Value = Localization::Find("Events/Challenge/Place/" + place.Position).value_or(place.Position);
    const auto show = [&](const Ref<Image>& picture, const Ref<Text>& count, const RewardDataDTO* reward) {
        picture->Owner().SetActive(reward != nullptr);
        count->Value = reward && reward->Amount > 1 ? "x" + std::to_string(reward->Amount) : "";
        if (reward) picture->Sprite = UIRewardItem::PictureOf(*reward);
    };
    show(Card, CardCount, RewardOf(place, RewardType::Car));
    show(Chest, ChestCount, RewardOf(place, RewardType::Chest));
}

// "Akari TG5 Challenge". Some languages join all the words: "Akari-TG5-Challenge".
static std::string TitleFor(std::string car) {
    const std::string word = Localization::Translate("Events/Challenge/Title");
    const bool joinsWords = word.starts_with('-');
    if (!joinsWords) return car + " " + word;
    std::ranges::replace(car, ' ', '-');
    return car + word;
}

// The text of the button that begins a race. It names the car that the player has chosen, which needn't be the featured
// car. For the featured car, the text ends with the power that the challenge adds to the car: "+20%".
static std::string RaceText() {
    const auto car = PlayerData::Self->PlayerBuilds.ActiveBuild()->Car;
    if (!car) return Localization::Translate("Menu/Race");
    const std::string text = Localization::Translate("Events/Challenge/Race", car->BaseData()->Name());
    const std::string added = LentShare(*car);
    return added.empty() ? text : text + "  ·  " + added;
}

void PopupCarChallengeEvent::Initialize(PopupBaseContent&) {
    const CarValues* car = Event().FeaturedCar();
    if (!car) throw std::logic_error("the event has no car");
    inspPopUpTitle->Value = TitleFor(car->Name());
    Car->Sprite = car->CardIcon;
    CarGround->Tint = car->Rarity->ColorShadow;  // dark, as the stars and the text on it are pale
    League->Sprite = car->League->IconInCardSmall;
    Stars->Sprite = car->Rarity->Stars;
    RarityName->Value = car->Rarity->Name();
    RaceButton->Owner().Get<LocalizedButton>()->SetLocalizedText(RaceText());
    // Each row tells what a place pays. Rows that were made when the popup was last open are filled anew.
    const auto& places = Event().RaceEventRewards.PlacementRewards;
    for (std::size_t i = 0; i < places.size(); ++i) {
        Object& row = i < Places->Children().size() ? *Places->Children()[i] : Make(PlaceRow, Places);
        row.Get<UIEventRewardItem>()->Set(places[i]);
    }
    // Below, the player switches between the leaders and what the places pay. The leaders come first.
    const auto showChosen = [this](const Toggle* chosen) {
        const bool showsPrizes = chosen && chosen->Id == "Prizes";
        PlacesView->SetActive(showsPrizes);
        LeaderboardView->SetActive(!showsPrizes);
    };
    Kinds->Select("Leaders");
    showChosen(Kinds->Current());
    Kinds->Changed.Replace(showChosen);
    Event().OnEventUpdated.RemoveOwner(this);
    Event().OnEventUpdated.Add(this, [this] { Refresh(); });
    Refresh();
    Event().RefreshLeaderboard();
}

void PopupCarChallengeEvent::Refresh() {
    if (!Event().ActiveRaceEvent) return;
    const RaceEventInfo& info = *Event().ActiveRaceEvent;
    Points->Value = ToMoneyFormat(info.Points);
    SetEventMilestoneView(*NextReward, *Milestone, NextAmount);
    const int participants = Event().Leaderboard ? static_cast<int>(Event().Leaderboard->Scores.size()) : 0;
    std::string placeText;  // filled in by GetPlacementReward
    OwnPlace->Set(Event().RaceEventRewards.GetPlacementReward(info.Position, participants, placeText));
    PositionText->Value = placeText;
    ShowLeaderboard();
}

void PopupCarChallengeEvent::ShowLeaderboard() {
    if (!Event().Leaderboard) return;
    // This is no ranking by trophies: `Trophies` of each row holds the challenge's points.
    Leaderboard->ScoreOf = [](const PlayerItemData& player) { return ToMoneyFormat(player.Trophies); };
    Leaderboard->SetItems(LeaderboardController::RowsOf(*Event().Leaderboard, /*isRanking=*/false));
}

void PopupCarChallengeEvent::SetEventMilestoneView(Image& reward, ProgressBar& bar, Text* amount) {
    const bool isActive = Event().EventStatus() == RaceEventStatus::Active;
    bar.Owner().SetActive(isActive);
    reward.Owner().SetActive(isActive);
    if (!isActive) return;

    // A milestone that is reached, but not yet claimed, comes before the next one.
    const int points = Event().ActiveRaceEvent->Points;
    const std::vector<RaceEventReward> unclaimed = Event().GetUnclaimedMilestoneRewards();
    const RaceEventReward* milestone =
        unclaimed.empty() ? Event().RaceEventRewards.GetNextReward(points) : &unclaimed.front();
    reward.Owner().SetActive(milestone != nullptr);
    if (amount)
        amount->Value = milestone && milestone->Reward.Amount > 1 ? ToMoneyFormat(milestone->Reward.Amount) : "";
    if (!milestone) {
        bar.SetMaxedProgression(Localization::Translate("Events/Challenge/All Won"));
        return;
    }
    reward.Sprite = UIRewardItem::PictureOf(milestone->Reward);
    if (!unclaimed.empty()) {
        bar.SetMaxedProgression(ToMoneyFormat(points));
        return;
    }

    // The bar begins at the milestone that was reached last, and ends at the next one.
    const RaceEventReward* before = Event().RaceEventRewards.GetAchievedReward(points);
    const int from = before ? before->PointsRequired : 0;
    const int to = milestone->PointsRequired;
    bar.ChangeToDefaultBarGraphics();
    bar.SetProgressionInstantWithBarTextOnly(static_cast<float>(points - from) / static_cast<float>(to - from),
                                             ToMoneyFormat(points) + " / " + ToMoneyFormat(to));
}

void PopupCarChallengeEvent::OnFrame() {
    PopupBase::OnFrame();
    const RaceEventStatus status = Event().EventStatus();
    if (status == RaceEventStatus::None) return Deactivate();
    const bool isActive = status == RaceEventStatus::Active;
    // Tells that this car scores more and is stronger, or that the challenge is over.
    Bonus->Value = Localization::Translate(isActive ? "Events/Challenge/Points" : "Events/Challenge/Over");
    TimeLeft->Value = isActive ? TimeUtils::GetDuration(TimeUtils::RemainingTime(Event().EndsAt()))
                               : Localization::Translate("Events/Challenge/Ended");
    ShowNotice();
    // Once the challenge is over, there is always a reward to claim: the one for the player's place.
    const bool hasReward = !isActive || !Event().GetUnclaimedMilestoneRewards().empty();
    ClaimButton->Owner().SetActive(hasReward);
    RaceButton->Owner().SetActive(!hasReward);
    OfferButton->Owner().SetActive(IsEventOfferAvailable());
    // On a keyboard, the key O presses the offer's button.
    if (OfferButton->IsActive() && Input::WentDown(Key::O) && PopupManager->ActivePopup() == this)
        OnFeaturedCarPanelClick();
}

void PopupCarChallengeEvent::ShowNotice() {
    if (Event().Leaderboard) {
        Notice->Value = "";
        return;
    }
    const Backend* backend = Backend::Instance();
    const bool isReachable = backend && backend->IsOnline;
    Notice->Value = Localization::Translate(isReachable ? "Menu/Rankings/Loading" : "Menu/Rankings/Unreachable");
}

void PopupCarChallengeEvent::OnClaimButtonClick() {
    const bool isOver = Event().EventStatus() == RaceEventStatus::Ended;
    std::vector<RewardDataDTO> rewards;
    if (isOver)
        rewards = Event().ClaimPlacementRewards();
    else if (const auto milestone = Event().ClaimReward())
        rewards = {milestone->Reward};
    if (rewards.empty()) return Event().RefreshLeaderboard();  // the final places aren't known yet
    Deactivate();
    // While the challenge goes on, the player comes back to it afterwards.
    std::function<void()> afterwards;
    if (!isOver) afterwards = [] { ShowRaceEvent(); };
    ShowRewards(rewards, /*source=*/Constants::RESOURCE_ITEM_TYPE_EVENTRACE, afterwards);
}

void PopupCarChallengeEvent::OnFeaturedCarPanelClick() {
    Deactivate();
    ShowEventOffer([] { ShowRaceEvent(); });
}

bool ShowRaceEvent() {
    PopUpManager* manager = PopUpManager::Instance();
    return manager && Event().FeaturedCar() &&
           manager->Show<PopupCarChallengeEvent>(std::make_shared<PopupCarChallengeEventContent>());
}

}  // namespace vexa
