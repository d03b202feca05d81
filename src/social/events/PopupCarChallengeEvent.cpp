#include "social/events/PopupCarChallengeEvent.h"

#include <algorithm>

#include "backend/second/Backend.h"
#include "core/values/Constants.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/TimeUtils.h"
#include "core/widgets/LocalizedButton.h"
#include "core/widgets/ProgressBar.h"
#include "engine/base/Localization.h"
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

// A language that joins its words joins all of them: "Akari-TG5-Challenge".
static std::string TitleFor(std::string car) {
    const std::string word = Localization::Translate("Events/Challenge/Title");
    if (!word.starts_with('-')) return car + " " + word;
    std::ranges::replace(car, ' ', '-');
    return car + word;
}

// The race button names the car that the player has chosen: the challenge doesn't change it.
static std::string RaceText() {
    const auto car = PlayerData::Self->PlayerBuilds.ActiveBuild()->Car;
    if (!car) return Localization::Translate("Menu/Race");
    const std::string lent = LentShare(*car);  // "+20%": the power that the challenge lends to its own car
    return Localization::Translate("Events/Challenge/Race", car->BaseData()->Name()) +
           (lent.empty() ? "" : "  ·  " + lent);
}

void PopupCarChallengeEvent::Initialize(PopupBaseContent&) {
    const CarValues* car = Event().FeaturedCar();
    if (!car) throw std::logic_error("the event has no car");
    inspPopUpTitle->Value = TitleFor(car->Name());
    Car->Sprite = car->CardIcon;
    CarGround->Tint = car->Rarity->ColorShadow;  // stars and text are pale
    League->Sprite = car->League->IconInCardSmall;
    Stars->Sprite = car->Rarity->Stars;
    RarityName->Value = car->Rarity->Name();
    RaceButton->Owner().Get<LocalizedButton>()->SetLocalizedText(RaceText());
    const auto& places = Event().RaceEventRewards.PlacementRewards;
    for (std::size_t i = 0; i < places.size(); ++i) {
        Object& row = i < Places->Children().size() ? *Places->Children()[i] : Make(PlaceRow, Places);
        row.Get<UIEventRewardItem>()->Set(places[i]);
    }
    const auto showKind = [this](const Toggle* chosen) {
        PlacesView->SetActive(chosen && chosen->Id == "Prizes");
        LeaderboardView->SetActive(!PlacesView->ActiveSelf());
    };
    Kinds->Changed.Replace(showKind);
    Kinds->Select("Leaders");
    showKind(Kinds->Current());  // also when that kind was chosen already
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
    // Also writes into PositionText what the player reads about his place.
    OwnPlace->Set(Event().RaceEventRewards.GetPlacementReward(info.Position, participants, PositionText->Value));
    ShowLeaderboard();
}

void PopupCarChallengeEvent::ShowLeaderboard() {
    if (!Event().Leaderboard) return;
    Leaderboard->ScoreOf = [](const PlayerItemData& player) { return ToMoneyFormat(player.Trophies); };
    constexpr bool isRanking = false;  // the rows show the challenge's points
    Leaderboard->SetItems(LeaderboardController::RowsOf(*Event().Leaderboard, isRanking));
}

void PopupCarChallengeEvent::SetEventMilestoneView(Image& reward, ProgressBar& bar, Text* amount) {
    const bool isActive = Event().EventStatus() == RaceEventStatus::Active;
    bar.Owner().SetActive(isActive);
    reward.Owner().SetActive(isActive);
    if (!isActive) return;
    const int points = Event().ActiveRaceEvent->Points;
    const std::vector<RaceEventReward> unclaimed = Event().GetUnclaimedMilestoneRewards();
    const RaceEventReward* next =
        unclaimed.empty() ? Event().RaceEventRewards.GetNextReward(points) : &unclaimed.front();
    reward.Owner().SetActive(next != nullptr);
    if (amount) amount->Value = next && next->Reward.Amount > 1 ? ToMoneyFormat(next->Reward.Amount) : "";
    if (!next) return bar.SetMaxedProgression(Localization::Translate("Events/Challenge/All Won"));
    reward.Sprite = UIRewardItem::PictureOf(next->Reward);
    if (!unclaimed.empty()) return bar.SetMaxedProgression(ToMoneyFormat(points));
    const RaceEventReward* achieved = Event().RaceEventRewards.GetAchievedReward(points);
    const int from = achieved ? achieved->PointsRequired : 0;
    bar.ChangeToDefaultBarGraphics();
    bar.SetProgressionInstantWithBarTextOnly(
        static_cast<float>(points - from) / static_cast<float>(next->PointsRequired - from),
        ToMoneyFormat(points) + " / " + ToMoneyFormat(next->PointsRequired));
}

static void Show(const Ref<Button>& button, bool isShown) {
    if (button->Owner().ActiveSelf() != isShown) button->Owner().SetActive(isShown);
}

void PopupCarChallengeEvent::OnFrame() {
    PopupBase::OnFrame();
    const RaceEventStatus status = Event().EventStatus();
    if (status == RaceEventStatus::None) return Deactivate();
    const Backend* backend = Backend::Instance();
    const bool isReachable = backend && backend->IsOnline;
    Notice->Value = Event().Leaderboard
                        ? ""
                        : Localization::Translate(isReachable ? "Menu/Rankings/Loading" : "Menu/Rankings/Unreachable");
    const bool isActive = status == RaceEventStatus::Active;
    Bonus->Value = Localization::Translate(isActive ? "Events/Challenge/Points" : "Events/Challenge/Over");
    const bool hasReward = !isActive || !Event().GetUnclaimedMilestoneRewards().empty();
    TimeLeft->Value = isActive ? TimeUtils::GetDuration(TimeUtils::RemainingTime(Event().EndsAt()))
                               : Localization::Translate("Events/Challenge/Ended");
    Show(ClaimButton, hasReward);
    Show(RaceButton, !hasReward);
    Show(OfferButton, IsEventOfferAvailable());
    // On a keyboard, O presses that button.
    if (OfferButton->IsActive() && Input::IsDown(Key::O) && PopupManager->ActivePopup() == this)
        OnFeaturedCarPanelClick();
}

void PopupCarChallengeEvent::OnClaimButtonClick() {
    std::vector<RewardDataDTO> rewards;
    const bool isOver = Event().EventStatus() == RaceEventStatus::Ended;
    if (isOver)
        rewards = Event().ClaimPlacementRewards();
    else if (const auto milestone = Event().ClaimReward())
        rewards = {milestone->Reward};
    // The final places aren't known yet.
    if (rewards.empty()) return Event().RefreshLeaderboard();
    Deactivate();
    ShowRewards(
        rewards, Constants::RESOURCE_ITEM_TYPE_EVENTRACE, isOver ? std::function<void()>() : [] { ShowRaceEvent(); });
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
