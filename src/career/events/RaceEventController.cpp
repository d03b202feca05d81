#include "career/events/RaceEventController.h"

#include <algorithm>

#include "backend/second/Backend.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Preferences.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "protocol/IsoDate.h"
#include "protocol/Limits.h"

namespace vexa {

static constexpr const char* AllCountries = "";
static constexpr const char* Filter = "1";  // a leaderboard may have several rankings; an event uses this one
static constexpr int NoOffset = 0;
static constexpr int PageAroundMe = 100, MostParticipants = 1000;  // entries of a ranking that are asked for
// What was paid for an event is marked by a modifier in the player's record. Its name is this word and the event's id.
// Its value is the number of milestones that were paid, or `Settled` when the whole event was paid.
static constexpr std::string_view Mark = "Challenge ";
static constexpr double Settled = 1000;
// How many marks of past events are kept. Such an event may come back when a wrong clock is set right: then its mark
// says what was paid.
static constexpr std::ptrdiff_t MarksKept = 8;
// Where the device keeps events with unpaid points, except the active one: that is in `Stored`.
static constexpr const char* SetAside = "raceEventsSetAside";

static std::string MarkOf(const std::string& eventId) { return std::string(Mark) + eventId; }

RaceEventController& RaceEventController::Instance() {
    static RaceEventController& controller = *new RaceEventController;
    return controller;
}

// How many milestones of the event were paid, as the player's record says; `Settled` when the whole event was paid.
static int PaidOf(const std::string& eventId) {
    const PlayerModifier* paid = PlayerData::Self->Progression.GetModifier(MarkOf(eventId));
    return paid ? static_cast<int>(paid->Value) : 0;
}

bool RaceEventController::IsSettled(const std::string& eventId) const { return PaidOf(eventId) >= Settled; }

static bool IsOwn(const RaceEventInfo& info) { return info.Player == PlayerData::Self->Profile.Id; }

// The events of all who play on this device.
static std::vector<RaceEventInfo> ReadAll() {
    std::vector<RaceEventInfo> events;
    if (const ParsedJson aside = ParseJson(Preferences::GetString(SetAside)); aside && aside.Value.IsArray())
        events = FromJson<std::vector<RaceEventInfo>>(aside.Value);
    if (const ParsedJson stored = ParseJson(Preferences::GetString(RaceEventController::Stored));
        stored && stored.Value.IsObject())
        events.push_back(FromJson<RaceEventInfo>(stored.Value));
    return events;
}

std::vector<RaceEventInfo> RaceEventController::Unsettled() const {
    std::vector<RaceEventInfo> events = ReadAll();
    std::erase_if(events, [&](const RaceEventInfo& info) { return !IsOwn(info) || IsSettled(info.Data.Id); });
    std::ranges::sort(events, {}, [](const RaceEventInfo& info) { return IsoDate::Read(info.Data.StartAt); });
    return events;
}

// The id of the event's car. `car` is what the backend calls it: its id or its name. A car that an update has withdrawn
// is replaced by the one that the player drives.
static std::string CarIdOf(const std::string& car) {
    const bool isId = MasterCatalog::GetCarAssetData(car).Id == car;  // an unknown id gives another car
    if (isId) return car;
    const auto& cars = MasterCatalog::AllCars();
    const auto named = std::ranges::find(cars, car, [](const CarValues* values) { return values->Name(); });
    const std::string id = named != cars.end() ? (*named)->Id : PlayerData::Self->PlayerBuilds.ActiveCar().Id;
    LogWarning("The event's car " + car + " is unknown; it becomes " + id);
    return id;
}

void RaceEventController::TakeUp(RaceEventInfo info) {
    info.Data.Car = CarIdOf(info.Data.Car);
    info.MilestoneRewardsClaimed = PaidOf(info.Data.Id);
    RaceEventRewards = vexa::RaceEventRewards::For(info.Data.Car);
    MasterCatalog::FeatureCar(info.Data.Car);
    ActiveRaceEvent = std::move(info);
}

void RaceEventController::Initialize() {
    ActiveRaceEvent.reset();
    Leaderboard.reset();
    UserItem.reset();
    // Takes up the first event that has begun. If it has ended without points for the player, tries the next.
    for (RaceEventInfo& info : Unsettled()) {
        const bool isToCome = TimeUtils::RemainingTime(IsoDate::Read(info.Data.StartAt)) > 0;
        if (isToCome) break;  // the events after it begin even later
        TakeUp(std::move(info));
        DropUnplayed();
        const bool wasDropped = !ActiveRaceEvent;
        if (!wasDropped) break;
    }
    OnEventUpdated();
}

std::int64_t RaceEventController::EndsAt() const {
    return ActiveRaceEvent ? IsoDate::Read(ActiveRaceEvent->Data.EndBefore) : 0;
}

RaceEventStatus RaceEventController::EventStatus() const {
    if (!ActiveRaceEvent) return RaceEventStatus::None;
    return TimeUtils::RemainingTime(EndsAt()) <= 0 ? RaceEventStatus::Ended : RaceEventStatus::Active;
}

const CarValues* RaceEventController::FeaturedCar() const {
    return ActiveRaceEvent ? &MasterCatalog::GetCarAssetData(ActiveRaceEvent->Data.Car) : nullptr;
}

bool RaceEventController::IsFeaturedCar(const std::string& carId) const {
    return ActiveRaceEvent && ActiveRaceEvent->Data.Car == carId;
}

void RaceEventController::StartEventIfAvailable(std::function<void()> callback) {
    Backend* backend = Backend::Instance();
    if (ActiveRaceEvent || !backend || !backend->HasLoggedIn) return;
    backend->GetEvents([this, callback = std::move(callback)](const EventResponse* events) {
        if (!events || !events->CurrentEvent || ActiveRaceEvent) return;
        StartEvent(*events->CurrentEvent);
        if (ActiveRaceEvent) RefreshLeaderboard(callback);
    });
}

void RaceEventController::DropUnplayed() {
    if (EventStatus() == RaceEventStatus::Ended && ActiveRaceEvent->Points == 0) Forget();
}

static void ForgetOldMarks(const std::string& running) {
    auto& modifiers = PlayerData::Self->Progression.Modifiers;
    const auto isOther = [&](const PlayerModifier& one) {
        return one.Id.starts_with(Mark) && one.Id != MarkOf(running);
    };
    while (std::ranges::count_if(modifiers, isOther) > MarksKept)
        modifiers.erase(std::ranges::find_if(modifiers, isOther));
}

void RaceEventController::StartEvent(const EventDefinition& event) {
    // An event that is over, or was paid, doesn't begin again.
    if (TimeUtils::RemainingTime(IsoDate::Read(event.EndBefore)) <= 0 || IsSettled(event.Id)) return;
    ForgetOldMarks(event.Id);
    const std::vector<RaceEventInfo> begun = Unsettled();
    const auto known = std::ranges::find(begun, event.Id, [](const RaceEventInfo& info) { return info.Data.Id; });
    if (known != begun.end()) {
        TakeUp(*known);
    } else {
        RaceEventInfo info;
        info.Data = event;
        info.Player = PlayerData::Self->Profile.Id;
        TakeUp(std::move(info));
        ActiveRaceEvent->OffersAvailableForPurchase = RaceEventRewards.Offers;
    }
    Save();
    OnEventUpdated();
}

// A board is named after its event, with '_' for '#'.
static std::string BoardOf(const EventDefinition& event) {
    std::string board = event.Id;
    std::ranges::replace(board, '#', '_');
    return board;
}

void RaceEventController::RefreshLeaderboard(std::function<void()> callback) {
    Backend* backend = Backend::Instance();
    if (!ActiveRaceEvent || !backend || !backend->HasLoggedIn) return;
    const std::string board = BoardOf(ActiveRaceEvent->Data);
    // The backend still takes points for some minutes after the end of the event.
    const bool isTooLate = TimeUtils::RemainingTime(EndsAt() + Limits::ChallengeOnItsWay) <= 0;
    const bool hasPointsToPost = ActiveRaceEvent->Points != 0 && !isTooLate;
    if (!hasPointsToPost) return GetLeaderboard(board, std::move(callback));
    backend->PostHighscore({board, Filter, static_cast<float>(ActiveRaceEvent->Points), /*metadata=*/{}},
                           [this, board, callback = std::move(callback)](const Backend::HttpRequest&) {
                               GetLeaderboard(board, callback);
                           });
}

void RaceEventController::GetLeaderboard(const std::string& board, std::function<void()> callback) {
    Backend& backend = *Backend::Instance();
    backend.ListHighscoresAtMe(
        board, AllCountries, Filter, NoOffset, PageAroundMe, [=, this](const Backend::HttpRequest& around) {
            const std::shared_ptr<LeaderboardResponse> aroundMe = Backend::Read<LeaderboardResponse>(around);
            if (!aroundMe) return LogWarning("Could not fetch AT ME highscores");
            const auto takeBest = [=, this](const Backend::HttpRequest& top) {
                const auto best = Backend::Read<LeaderboardResponse>(top);
                if (!best) return LogWarning("Could not fetch highscores");
                // Meanwhile the player may have been paid, and the next event may have begun.
                if (!ActiveRaceEvent || BoardOf(ActiveRaceEvent->Data) != board) return;
                Leaderboard = *best;
                _isFinal = EventStatus() == RaceEventStatus::Ended;
                UpdateEventData(*aroundMe);
                if (callback) callback();
            };
            Backend::Instance()->ListHighscores(board, AllCountries, Filter, NoOffset, MostParticipants, takeBest);
        });
}

void RaceEventController::UpdateEventData(const LeaderboardResponse& aroundMe) {
    const int me = Backend::Instance()->Me.Id;
    const auto own = std::ranges::find(aroundMe.Scores, me, [](const LeaderboardItem& item) { return item.User.Id; });
    UserItem = own == aroundMe.Scores.end() ? std::nullopt : std::optional(*own);
    ActiveRaceEvent->Position = UserItem ? static_cast<int>(own - aroundMe.Scores.begin()) + aroundMe.Start + 1 : -1;
    Save();
    OnEventUpdated();
}

std::vector<RaceEventReward> RaceEventController::GetUnclaimedMilestoneRewards() const {
    std::vector<RaceEventReward> unclaimed;
    if (!ActiveRaceEvent) return unclaimed;
    const auto& milestones = RaceEventRewards.milestoneRewards;
    for (auto i = static_cast<std::size_t>(ActiveRaceEvent->MilestoneRewardsClaimed); i < milestones.size(); ++i)
        if (milestones[i].PointsRequired <= ActiveRaceEvent->Points) unclaimed.push_back(milestones[i]);
    return unclaimed;
}

static void SetMark(const std::string& eventId, double value) {
    PlayerProgression& progression = PlayerData::Self->Progression;
    if (!progression.HasModifier(MarkOf(eventId))) progression.AddModifier(MarkOf(eventId), 0);
    progression.GetModifier(MarkOf(eventId))->Value = value;
}

std::optional<RaceEventReward> RaceEventController::ClaimReward() {
    std::vector<RaceEventReward> unclaimed = GetUnclaimedMilestoneRewards();
    if (unclaimed.empty()) return {};
    RaceEventReward& next = unclaimed.front();
    const std::string& eventId = ActiveRaceEvent->Data.Id;
    const int claimed = ++ActiveRaceEvent->MilestoneRewardsClaimed;
    SetMark(eventId, claimed);
    next.Reward.Claim = eventId + " " + std::to_string(claimed);
    OnEventUpdated();
    return next;
}

std::optional<RaceEventPlacementReward> RaceEventController::GetPlacementRewards() const {
    if (!ActiveRaceEvent || !Leaderboard) return {};
    std::string placeText;  // GetPlacementReward also tells what the player reads about his place; not needed here
    return RaceEventRewards.GetPlacementReward(ActiveRaceEvent->Position, static_cast<int>(Leaderboard->Scores.size()),
                                               placeText);
}

std::vector<RewardDataDTO> RaceEventController::ClaimPlacementRewards() {
    auto place = GetPlacementRewards();
    if (EventStatus() != RaceEventStatus::Ended || !place || !_isFinal) return {};
    std::vector<RewardDataDTO> rewards;
    while (const auto milestone = ClaimReward()) rewards.push_back(milestone->Reward);
    for (RewardDataDTO& reward : place->Rewards) {
        reward.Claim = ActiveRaceEvent->Data.Id + " place";
        rewards.push_back(reward);
    }
    SetMark(ActiveRaceEvent->Data.Id, Settled);
    // Forget removes the event only from this class. The device still stores it: should the mark and the rewards get
    // lost together, the player can claim the rewards again.
    Forget();
    return rewards;
}

void RaceEventController::Forget() {
    ActiveRaceEvent.reset();
    Leaderboard.reset();
    UserItem.reset();
    OnEventUpdated();
}

void RaceEventController::Save() const {
    if (!ActiveRaceEvent) return;
    // The device also keeps other events that may still owe a player something. The event that was active until now may
    // be one of them.
    std::vector<RaceEventInfo> others = ReadAll();
    std::erase_if(others, [&](const RaceEventInfo& info) {
        const bool isActiveOrPaid = info.Data.Id == ActiveRaceEvent->Data.Id || IsSettled(info.Data.Id);
        return info.Points == 0 || (IsOwn(info) && isActiveOrPaid);
    });
    Preferences::Set(SetAside, ToJson(others).Text());
    Preferences::Set(Stored, ToJson(*ActiveRaceEvent).Text());
}

double RaceEventController::AttributeFactor(const std::string& carId) {
    return IsActive() && IsFeaturedCar(carId) ? static_cast<double>(RaceEventRewards.AttributeFactor) : 1;
}

int RaceEventController::GetMilestonePoints(const std::string& carId, int points) {
    if (!IsActive()) return 0;
    return IsFeaturedCar(carId) ? static_cast<int>(static_cast<float>(points) * RaceEventRewards.PointsFactor) : points;
}

void RaceEventController::FinishRace(const std::string& carId, int points) {
    if (!IsActive()) return;
    ActiveRaceEvent->Points += GetMilestonePoints(carId, points);
    Save();
    OnEventUpdated();
    RefreshLeaderboard();
}

}  // namespace vexa
