#include "career/events/EventRaceManager.h"

#include <algorithm>

#include "backend/ServerAPI.h"
#include "career/CompetitorData.h"
#include "career/CupManager.h"
#include "career/events/EventTickets.h"
#include "core/flow/MainController.h"
#include "core/ports/Shop.h"
#include "core/values/Constants.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "gamedata/EventTierCalculator.h"
#include "player/MailRewards.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerDataParser.h"
#include "player/record/StatsManager.h"
#include "protocol/GhostData.h"
#include "track/records/LoadTrack.h"

namespace vexa {

using Ghosts = RaceEventData::Ghosts;

static constexpr const char* HotLaps = "hot_laps";  // the EventId of practice laps, on every track
// The longest wait between the tap and the race, by the clock on the wall: the server answers in its own time.
static constexpr std::chrono::seconds LongestWait{30};

static std::string DriverOf(const GhostDTO& ghost) { return ghost.Player ? ghost.Player->Id : std::string(); }

// From 0; -1 when the player isn't there.
static int PlaceOf(const std::string& playerId, const Ghosts& leaderboard) {
    const auto found = std::ranges::find(leaderboard, playerId, DriverOf);
    return found == leaderboard.end() ? -1 : static_cast<int>(found - leaderboard.begin());
}

RaceEventData::RaceEventData(const PlayerMailboxMessageDTO& place)
    : EventState(vexa::EventState::Reward), EventRewardData(place) {
    UniqueId = place.EventPlacement->UniqueId;
    EventId = place.EventPlacement->EventId;
    EventName = place.EventPlacement->EventName;
    VIPEvent = place.EventPlacement->VipEvent;
}

void RaceEventData::AddData(const EventDTO& record) {
    if (record.EventData) {
        const EventDataDTO& data = *record.EventData;
        UniqueId = data.UniqueId;
        EventId = data.EventId;
        EventName = data.Name;
        TrackId = data.TrackId;
        EndTime = data.EndDate;
        MaxSpec = data.MaxSPEC;
        LeagueId = data.LeagueId;
        VIPEvent = data.VIPEvent;
        TimeLimit = data.TimeLimit;
    }
    EventState = record.EventPool ? vexa::EventState::Active : vexa::EventState::Joinable;
    if (record.EventPool) {
        PoolId = record.EventPool->PoolId;
        PoolRank = record.EventPool->PoolRank;
        Participants = record.EventPool->EventParticipants;
    }
    if (record.PlayerGhost) PlayerGhost = record.PlayerGhost;
    if (!record.Leaderboard.empty()) SetLeaderboard(record.Leaderboard);
    CloseWhenDue();
}

bool RaceEventData::CloseWhenDue() {
    const bool isOpen = EventState == vexa::EventState::Active || EventState == vexa::EventState::Joinable;
    const bool isDue = CooldownStart() <= 0;  // seconds until then
    if (!isOpen || !isDue) return false;
    EventState = vexa::EventState::Cooldown;
    return true;
}

double RaceEventData::CooldownStart() const {
    return TimeUtils::RemainingTime(EndTime - Constants::EVENT_COOLDOWN_PERIOD);
}
double RaceEventData::RemainingTime() const {
    return TimeUtils::RemainingTime(EndTime + Constants::EVENT_PENDING_PERIOD);
}

int RaceEventData::PlayerPosition() const {
    return Leaderboard && PlayerData::Self ? PlaceOf(PlayerData::Self->Profile.Id, *Leaderboard) + 1 : 0;
}

void RaceEventData::SetLeaderboard(Ghosts ghosts) {
    std::ranges::stable_sort(ghosts, {}, &GhostDTO::Time);
    Leaderboard = std::move(ghosts);
}

void RaceEventData::SetPlayerGhost(const GhostDTO& ghost) {
    PlayerGhost = ghost;
    Ghosts ghosts = Leaderboard.value_or(Ghosts());
    std::erase_if(ghosts, [&](const GhostDTO& other) { return DriverOf(other) == DriverOf(ghost); });
    ghosts.push_back(ghost);
    ghosts.back().GhostData.clear();  // lists don't show it
    SetLeaderboard(std::move(ghosts));
}

EventRaceManager& EventRaceManager::Instance() {
    static EventRaceManager& manager = *new EventRaceManager;
    return manager;
}

void EventRaceManager::GetEventRaces(std::function<void()> callback) {
    ServerAPI::VexaEventAPI::GetEvents([this, callback = std::move(callback)](const auto& result) {
        HandleEventDTOs(result.Data);
        ServerAPI::MailboxAPI::GetMessages([this, callback](const auto& messages) {
            PlayerData::Self->Mailbox.PlayerMessages = messages.Data;
            GetRewardsFromMailbox();
            if (callback) callback();
        });
    });
}

static void SortByEnd(std::vector<std::shared_ptr<RaceEventData>>& events) {
    std::ranges::stable_sort(events, {}, &RaceEventData::EndTime);
}

void EventRaceManager::HandleEventDTOs(const std::vector<EventDTO>& records) {
    const auto before = std::exchange(_dailyEvents, {});
    for (const EventDTO& record : records) {
        // A known event is changed, not replaced: screens and races hold on to it.
        const auto known = std::ranges::find_if(before, [&](const auto& event) {
            return record.EventData && event->UniqueId == record.EventData->UniqueId;
        });
        if (known != before.end()) (*known)->AddData(record);
        _dailyEvents.push_back(known != before.end() ? *known : std::make_shared<RaceEventData>(record));
    }
    SortByEnd(_dailyEvents);
}

std::vector<std::shared_ptr<RaceEventData>> EventRaceManager::AvailableDailyEvents() const {
    auto events = _dailyEvents;
    // VIP events come last while they run.
    std::ranges::stable_partition(
        events, [](const auto& event) { return !event->VIPEvent || event->EventState == EventState::Reward; });
    return events;
}

void EventRaceManager::GetRewardsFromMailbox() {
    // Drops those of an earlier call: their letters bring them again until they are paid.
    std::erase_if(_dailyEvents, [](const auto& event) { return event->EventState == EventState::Reward; });
    for (const PlayerMailboxMessageDTO& message : PlayerData::Self->Mailbox.PlayerMessages)
        if (message.EventPlacement && message.EventPlacement->Placement > 0 && !MailRewards::IsPaid(message.MessageId))
            _dailyEvents.push_back(std::make_shared<RaceEventData>(message));
    SortByEnd(_dailyEvents);
}

void EventRaceManager::JoinEventRace(std::function<void()> callback, std::shared_ptr<RaceEventData> event) {
    const std::string id = event->EventId;
    ServerAPI::VexaEventAPI::JoinEvent(
        [event = std::move(event), callback = std::move(callback)](const auto& result) {
            if (event->PoolId.empty()) StatsManager::Instance().Count(StatIds::DAILY_RACE_EVENT_RACES_PARTICIPATED);
            event->AddData(result.Data);
            event->EventState = EventState::Active;  // also when the answer brings no pool
            callback();
        },
        id);
}

bool EventRaceManager::StartEventRace(std::shared_ptr<RaceEventData> event) {
    const auto track = ReadShippedTrack(event->TrackId);
    if (!track || event->CooldownStart() <= 0 || (event->VIPEvent && !PlayerData::Self->Profile.IsVIP)) return false;
    if (EventTickets::Count() < 1) {
        constexpr int Missing = 1, Needed = 1;
        Ask<Shop>().OfferMissing(MissingResourceType::EventTicket, Missing, Needed,
                                 [this, event] { StartEventRace(event); });
        return false;
    }
    ActiveDailyEvent = event;
    _wantedUntil = std::chrono::steady_clock::now() + LongestWait;
    const auto race = MakeRace(*track);
    const auto go = [this, event, race] { StartWithGhosts(event, race); };
    if (event->PoolId.empty())
        JoinEventRace(go, event);
    else
        go();
    return true;
}

void EventRaceManager::StartWithGhosts(std::shared_ptr<RaceEventData> event, std::shared_ptr<RaceObject> race) {
    _preparedRace = race;
    const auto start = [this, event, race] {
        // The player has chosen something else meanwhile, or no longer expects a race.
        const bool isInMenu = World::Instance().SceneName() == Gval::MenuSceneName;
        if (ActiveDailyEvent != event || _preparedRace.lock() != race || !isInMenu) return;
        if (std::chrono::steady_clock::now() > _wantedUntil) return;
        _preparedRace.reset();
        if (event->IsDaily() && !EventTickets::Pay()) return;
        MainController& main = *MainController::Instance();
        main.ActiveRaceObject = race;
        main.SwitchToRaceScene(race->BaseData.LeagueId);
    };
    GetEventLeaderboard(event, [this, event, race, start] { GetOpponents(start, event, race); });
}

std::shared_ptr<RaceObject> EventRaceManager::MakeRace(const TrackData& track) const {
    RaceInfo info;
    info.TrackData = track;
    info.RaceType = RaceType::VexaEvent;
    auto race = std::make_shared<RaceObject>(info);
    race->BaseData.LeagueId = CupManager::Instance().ActiveLeague->Id;
    race->Player.SelectedCar = &PlayerData::Self->PlayerBuilds.ActiveCar();
    return race;
}

std::shared_ptr<RaceObject> EventRaceManager::OpenHotLaps(const TrackData& track) {
    ActiveDailyEvent = std::make_shared<RaceEventData>();
    ActiveDailyEvent->EventId = HotLaps;
    ActiveDailyEvent->PoolId = ActiveDailyEvent->TrackId = track.Id;  // all who practise there are one pool
    ActiveDailyEvent->TimeLimit = Limits::HotLapSeconds;
    return MakeRace(track);
}

void EventRaceManager::StartHotLaps(const std::string& trackId) {
    const auto track = ReadShippedTrack(trackId);
    if (!track) return;
    const auto race = OpenHotLaps(*track);
    _wantedUntil = std::chrono::steady_clock::now() + LongestWait;
    StartWithGhosts(ActiveDailyEvent, race);
}

void EventRaceManager::GetEventLeaderboard(std::shared_ptr<RaceEventData> event, std::function<void()> callback) {
    event->Leaderboard.reset();
    const std::string pool = event->PoolId;
    ServerAPI::VexaEventAPI::GetLeaderboard(
        [event = std::move(event), callback = std::move(callback)](const auto& result) {
            event->SetLeaderboard(result.Data);
            const int own = PlaceOf(PlayerData::Self->Profile.Id, *event->Leaderboard);
            if (own >= 0) event->PlayerGhost = (*event->Leaderboard)[static_cast<std::size_t>(own)];
            if (callback) callback();
        },
        pool);
}

static GhostDTO MakePlayersGhost(const RaceEventData& event, float seconds, const GhostData& lap) {
    const PlayerData& player = *PlayerData::Self;
    const PlayerProfile& profile = player.Profile;
    GhostDTO ghost;
    PlayerDataParser().GenerateGhostDTO(ghost, lap.Text(), event.TrackId, seconds);
    ghost.Id = profile.Id;
    ghost.EventGhostData = {event.EventId, event.PoolId};
    PlayerDTO& driver = ghost.Player.emplace();
    driver.Id = profile.Id;
    driver.Profile = {CompetitorData::NameOf(player),
                      profile.CountryCode,
                      profile.Avatar,
                      profile.IsCheater,
                      profile.IsVIP,
                      profile.ShortId};
    driver.TeamInformation = {player.TeamInfo.TeamId, player.TeamInfo.TeamName, {}};
    driver.Setups.emplace().CarBuilds = {PlayerDataParser().CompressCarPartBuild(*player.PlayerBuilds.ActiveBuild())};
    return ghost;
}

bool EventRaceManager::Submit(const std::shared_ptr<RaceEventData>& event, float seconds, const GhostData& lap) {
    const GhostDTO ghost = MakePlayersGhost(*event, seconds, lap);
    if (event->IsDaily()) StatsManager::Instance().Count(StatIds::DAILY_RACE_EVENT_RESULT_SUBMITTED);
    event->SetPlayerGhost(ghost);
    constexpr bool WantsLeaderboard = true;
    ServerAPI::VexaEventAPI::SendGhost([event](const auto& result) { event->SetLeaderboard(result.Data); }, ghost,
                                       WantsLeaderboard);
    const bool stillCounts = !event->IsDaily() || TimeUtils::RemainingTime(event->EndTime) > 0;
    return stillCounts;
}

std::vector<std::string> EventRaceManager::PickGhostsFromLeaderboard(const RaceEventData& event,
                                                                     const std::string& playerId) {
    constexpr int Usual = 4, InMidfield = 5;  // ghosts to race against, beside the player's own
    std::vector<std::string> picked;
    if (!event.Leaderboard) return picked;
    const Ghosts& ghosts = *event.Leaderboard;
    const int count = static_cast<int>(ghosts.size()), own = PlaceOf(playerId, ghosts);
    const bool hasLap = own >= 0;
    const auto add = [&](int index) {
        if (index < 0 || index >= count || index == own) return;
        const std::string& id = ghosts[static_cast<std::size_t>(index)].Id;
        if (std::ranges::find(picked, id) == picked.end()) picked.push_back(id);
    };
    // Goes through the leaderboard from `from` in steps of 1 or -1, until `wanted` are picked in all.
    const auto fill = [&](int from, int step, int wanted) {
        for (int i = from; i >= 0 && i < count && static_cast<int>(picked.size()) < wanted; i += step) add(i);
    };
    if (own == 0) {
        fill(1, 1, Usual);
        return picked;
    }
    // The best driver, and the slowest of each tier above the player's: TierStartingIndexes holds the slowest ones.
    add(0);
    EventTierCalculator tiers;
    tiers.CalculateEventTierPoolInfo(count);
    const int tiersAbove = hasLap ? tiers.CalculatePlayerEventTier(own + 1, count) - 1
                                  : static_cast<int>(tiers.TierStartingIndexes.size()) - 1;
    for (int tier = 0; tier < tiersAbove; ++tier) add(tiers.TierStartingIndexes[static_cast<std::size_t>(tier)]);
    if (hasLap) {
        fill(own - 1, -1, InMidfield);
        fill(own + 1, 1, InMidfield);
    } else {
        fill(count - 1, -1, Usual);
    }
    return picked;
}

std::vector<std::size_t> EventRaceManager::PlacesInSight(const RaceEventData& event, std::size_t rows) {
    const int count = event.Leaderboard ? static_cast<int>(event.Leaderboard->size()) : 0;
    const int own = std::max(0, event.PlayerPosition() - 1);
    std::vector<std::size_t> places;
    if (count == 0 || rows == 0) return places;
    places.push_back(0);
    // The other rows stand around the player, as far as the list goes.
    const int others = std::min(static_cast<int>(rows), count) - 1;
    const int first = std::clamp(own - others / 2, 1, count - others);
    for (int i = 0; i < others; ++i) places.push_back(static_cast<std::size_t>(first + i));
    return places;
}

RaceInfo::Opponents EventRaceManager::DriversInSight(const RaceEventData& event, std::size_t rows) {
    RaceInfo::Opponents drivers;
    for (const std::size_t place : PlacesInSight(event, rows))
        drivers.push_back(MakeOpponent((*event.Leaderboard)[place], *event.Leaderboard));
    return drivers;
}

std::shared_ptr<OpponentData> EventRaceManager::MakeOpponent(const GhostDTO& ghost, const Ghosts& leaderboard) {
    auto opponent = std::make_shared<OpponentData>();
    opponent->Time = ghost.Time;
    opponent->PoolSize = static_cast<int>(leaderboard.size());
    opponent->EventPosition = PlaceOf(DriverOf(ghost), leaderboard) + 1;
    if (!ghost.Player) return opponent;
    const PlayerDTO& driver = *ghost.Player;
    opponent->UserId = driver.Id;
    if (driver.Profile) {
        opponent->Name = driver.Profile->Name;
        opponent->Avatar = driver.Profile->Avatar;
        opponent->CountryCode = driver.Profile->CountryCode;
        opponent->VIP = driver.Profile->IsVIP;
    }
    if (driver.TeamInformation) opponent->ClanName = driver.TeamInformation->TeamName;
    if (driver.Setups) {
        const auto builds = PlayerDataParser().DecompressCarPartBuildForOpponent(driver.Setups->CarBuilds);
        if (!builds.empty()) opponent->Build = *builds.front();
    }
    if (!ghost.GhostData.empty()) opponent->GhostData = std::make_shared<GhostData>(GhostData::Parse(ghost.GhostData));
    return opponent;
}

std::shared_ptr<OpponentData> EventRaceManager::MakePlayer() {
    auto made = std::make_shared<OpponentData>(*PlayerData::Self);
    made->Name = CompetitorData::NameOf(*PlayerData::Self);
    return made;
}

// Leaves out a driver whose lap can't be read.
static void AddGhost(RaceInfo::Opponents& opponents, const GhostDTO& ghost, const Ghosts& leaderboard) {
    try {
        const auto opponent = EventRaceManager::MakeOpponent(ghost, leaderboard);
        if (opponent->GhostData && opponent->Build.Car) opponents.push_back(opponent);
    } catch (const std::exception& failure) {
        LogError("The ghost " + ghost.Id + " can't be read: " + failure.what());
    }
}

void EventRaceManager::SetOpponents(RaceObject& race, const RaceEventData& event, const Ghosts& ghosts) {
    RaceInfo::Opponents opponents;
    for (const GhostDTO& ghost : ghosts) AddGhost(opponents, ghost, event.Leaderboard.value_or(Ghosts()));
    std::ranges::stable_sort(opponents, {}, [](const auto& opponent) { return opponent->Time; });
    race.BaseData.Opponents = opponents;
    race.RaceInfo.OpponentData = std::make_shared<RaceInfo::Opponents>(std::move(opponents));
}

void EventRaceManager::GetOpponents(std::function<void()> callback, std::shared_ptr<RaceEventData> event,
                                    std::shared_ptr<RaceObject> race) {
    std::vector<std::string> wanted = PickGhostsFromLeaderboard(*event, PlayerData::Self->Profile.Id);
    if (event->PlayerGhost) wanted.push_back(event->PlayerGhost->Id);
    const std::string pool = event->PoolId;
    ServerAPI::VexaEventAPI::GetGhostsWithIds(
        [=](const auto& result) {
            SetOpponents(*race, *event, result.Data);
            callback();
        },
        pool, wanted);
}

}  // namespace vexa
