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

// In hot laps the player drives on a track alone, for the best lap. The cars beside him are ghosts: they replay the
// best laps of others. Hot laps are either an event or practice. Players who have joined an event are in a pool, whose
// leaderboard ranks their best laps. Practice works like an event, but costs no ticket and never ends.

using Ghosts = RaceEventData::Ghosts;

static constexpr const char* PracticeId = "hot_laps";  // the EventId of practice, on every track
// When the server takes longer than this to send the ghosts, the player no longer expects the race.
static constexpr std::chrono::seconds LongestWait{30};

// On a long leaderboard, most laps come without their `Player`. Then the lap's `Id` is the driver's.
static std::string DriverIdOf(const GhostDTO& ghost) { return ghost.Player ? ghost.Player->Id : ghost.Id; }

// The player's place on the leaderboard, from 0; -1 when he isn't on it.
static int PlaceOf(const std::string& playerId, const Ghosts& leaderboard) {
    const auto found = std::ranges::find(leaderboard, playerId, DriverIdOf);
    return found == leaderboard.end() ? -1 : static_cast<int>(found - leaderboard.begin());
}

RaceEventData::RaceEventData(const PlayerMailboxMessageDTO& letter)
    : EventState(vexa::EventState::Reward), EventRewardData(letter) {
    UniqueId = letter.EventPlacement->UniqueId;
    EventId = letter.EventPlacement->EventId;
    EventName = letter.EventPlacement->EventName;
    VIPEvent = letter.EventPlacement->VipEvent;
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
    EventState = vexa::EventState::Joinable;
    if (record.EventPool) {
        EventState = vexa::EventState::Active;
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
    const double secondsStillOpen = CooldownStart();
    if (!isOpen || secondsStillOpen > 0) return false;
    EventState = vexa::EventState::Cooldown;
    return true;
}

double RaceEventData::CooldownStart() const {
    return TimeUtils::RemainingTime(EndTime - Constants::EVENT_COOLDOWN_PERIOD);
}
double RaceEventData::RemainingTime() const {
    const std::int64_t nextEvent = EndTime + Constants::EVENT_PENDING_PERIOD;
    return TimeUtils::RemainingTime(nextEvent);
}

int RaceEventData::PlayerPosition() const {
    if (!Leaderboard || !PlayerData::Self) return 0;
    return PlaceOf(PlayerData::Self->Profile.Id, *Leaderboard) + 1;
}

void RaceEventData::SetLeaderboard(Ghosts ghosts) {
    std::ranges::stable_sort(ghosts, {}, &GhostDTO::Time);
    Leaderboard = std::move(ghosts);
}

void RaceEventData::SetPlayerGhost(const GhostDTO& ghost) {
    PlayerGhost = ghost;
    Ghosts ghosts = Leaderboard.value_or(Ghosts());
    std::erase_if(ghosts, [&](const GhostDTO& other) { return DriverIdOf(other) == DriverIdOf(ghost); });
    ghosts.push_back(ghost);
    ghosts.back().GhostData.clear();  // the recorded drive: a leaderboard needs only the time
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

using EventList = std::vector<std::shared_ptr<RaceEventData>>;

// Events that are over come first: their EndTime is 0.
static void SortByEnd(EventList& events) { std::ranges::stable_sort(events, {}, &RaceEventData::EndTime); }

// Null when the record tells of a new event.
static std::shared_ptr<RaceEventData> FindEvent(const EventList& events, const EventDTO& record) {
    if (!record.EventData) return nullptr;
    const auto isSame = [&](const auto& event) { return event->UniqueId == record.EventData->UniqueId; };
    const auto found = std::ranges::find_if(events, isSame);
    return found == events.end() ? nullptr : *found;
}

void EventRaceManager::HandleEventDTOs(const std::vector<EventDTO>& records) {
    const EventList before = std::exchange(_dailyEvents, {});
    for (const EventDTO& record : records) {
        std::shared_ptr<RaceEventData> event = FindEvent(before, record);
        // A known event is changed, not replaced: screens and races hold on to it.
        if (event)
            event->AddData(record);
        else
            event = std::make_shared<RaceEventData>(record);
        _dailyEvents.push_back(std::move(event));
    }
    SortByEnd(_dailyEvents);
}

std::vector<std::shared_ptr<RaceEventData>> EventRaceManager::AvailableDailyEvents() const {
    EventList events = _dailyEvents;
    // VIP events that still run move to the end of the list: they aren't open to everybody.
    std::ranges::stable_partition(
        events, [](const auto& event) { return !event->VIPEvent || event->EventState == EventState::Reward; });
    return events;
}

void EventRaceManager::GetRewardsFromMailbox() {
    // An event that is over is listed as long as its reward waits in the mailbox.
    std::erase_if(_dailyEvents, [](const auto& event) { return event->EventState == EventState::Reward; });
    for (const PlayerMailboxMessageDTO& message : PlayerData::Self->Mailbox.PlayerMessages) {
        const bool tellsPlace = message.EventPlacement && message.EventPlacement->Placement > 0;
        if (tellsPlace && !MailRewards::IsPaid(message.MessageId))
            _dailyEvents.push_back(std::make_shared<RaceEventData>(message));
    }
    SortByEnd(_dailyEvents);
}

void EventRaceManager::JoinEventRace(std::function<void()> callback, std::shared_ptr<RaceEventData> event) {
    const std::string id = event->EventId;
    ServerAPI::VexaEventAPI::JoinEvent(
        [event = std::move(event), callback = std::move(callback)](const auto& result) {
            const bool isFirstJoin = event->PoolId.empty();
            if (isFirstJoin) StatsManager::Instance().Count(StatIds::DAILY_RACE_EVENT_RACES_PARTICIPATED);
            event->AddData(result.Data);
            event->EventState = EventState::Active;  // AddData sets this only when the answer names the player's pool
            callback();
        },
        id);
}

bool EventRaceManager::StartEventRace(std::shared_ptr<RaceEventData> event) {
    const auto track = ReadShippedTrack(event->TrackId);
    const double secondsStillOpen = event->CooldownStart();
    const bool isForPlayer = !event->VIPEvent || PlayerData::Self->Profile.IsVIP;
    if (!track || secondsStillOpen <= 0 || !isForPlayer) return false;
    if (EventTickets::Count() < 1) {
        constexpr int Missing = 1, Needed = 1;
        Ask<Shop>().OfferMissing(MissingResourceType::EventTicket, Missing, Needed,
                                 [this, event] { StartEventRace(event); });
        return false;
    }
    ActiveDailyEvent = event;
    _wantedUntil = std::chrono::steady_clock::now() + LongestWait;
    const auto race = MakeRace(*track);
    const auto start = [this, event, race] { StartWithGhosts(event, race); };
    const bool hasJoined = !event->PoolId.empty();
    if (hasJoined)
        start();
    else
        JoinEventRace(start, event);
    return true;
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

void EventRaceManager::StartWithGhosts(std::shared_ptr<RaceEventData> event, std::shared_ptr<RaceObject> race) {
    if (ActiveDailyEvent != event) return;  // the player has chosen another event since
    _preparedRace = race;
    // First comes the leaderboard, then the ghosts that are picked from it, then the race.
    const auto startRace = [this, event, race] {
        if (IsStillWanted(event, race)) GoToRace(*event, race);
    };
    const auto fetchGhosts = [this, event, race, startRace] { GetOpponents(startRace, event, race); };
    GetEventLeaderboard(event, fetchGhosts);
}

bool EventRaceManager::IsStillWanted(const std::shared_ptr<RaceEventData>& event,
                                     const std::shared_ptr<RaceObject>& race) const {
    const bool isLastChoice = ActiveDailyEvent == event && _preparedRace.lock() == race;
    const bool isInMenu = World::Instance().SceneName() == Gval::MenuSceneName;
    const bool isInTime = std::chrono::steady_clock::now() <= _wantedUntil;
    return isLastChoice && isInMenu && isInTime;
}

void EventRaceManager::GoToRace(const RaceEventData& event, const std::shared_ptr<RaceObject>& race) {
    _preparedRace.reset();
    if (event.IsDaily() && !EventTickets::Pay()) return;
    MainController& main = *MainController::Instance();
    main.ActiveRaceObject = race;
    main.SwitchToRaceScene(race->BaseData.LeagueId);
}

std::shared_ptr<RaceObject> EventRaceManager::OpenHotLaps(const TrackData& track) {
    ActiveDailyEvent = std::make_shared<RaceEventData>();
    ActiveDailyEvent->EventId = PracticeId;
    ActiveDailyEvent->TrackId = track.Id;
    ActiveDailyEvent->PoolId = track.Id;  // all players who practise on this track are in one pool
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
    if (!event.Leaderboard) return {};
    const Ghosts& ghosts = *event.Leaderboard;
    const int count = static_cast<int>(ghosts.size());
    const int own = PlaceOf(playerId, ghosts);
    const bool leads = own == 0, hasLap = own >= 0;
    // The player meets four ghosts besides his own, and a fifth when his lap has been beaten.
    const std::size_t wanted = hasLap && !leads ? 5 : 4;
    std::vector<std::string> picked;  // none of them comes twice
    const auto pick = [&](int place) {
        if (place < 0 || place >= count || place == own) return;
        const std::string& id = ghosts[static_cast<std::size_t>(place)].Id;
        if (std::ranges::find(picked, id) == picked.end()) picked.push_back(id);
    };
    // These two fill the race, one driver after the other, from the place `from` on.
    const auto pickFaster = [&](int from) {
        for (int place = from; place >= 0 && picked.size() < wanted; --place) pick(place);
    };
    const auto pickSlower = [&](int from) {
        for (int place = from; place < count && picked.size() < wanted; ++place) pick(place);
    };

    if (leads) {
        pickSlower(1);
        return picked;
    }
    // The leaderboard is cut into tiers, which earn different rewards. The player meets the best driver of all. In
    // each tier above his own, he meets the slowest driver, whom he must beat to climb there.
    pick(0);
    EventTierCalculator tiers;
    tiers.CalculateEventTierPoolInfo(count);
    const std::vector<int>& slowestPlaces = tiers.TierStartingIndexes;  // of each tier, from 0
    const int lastTier = static_cast<int>(slowestPlaces.size());
    const int ownTier = hasLap ? tiers.CalculatePlayerEventTier(own + 1, count) : lastTier;  // from 1
    for (int tier = 1; tier < ownTier; ++tier) pick(slowestPlaces[static_cast<std::size_t>(tier - 1)]);
    if (hasLap) {
        pickFaster(own - 1);
        pickSlower(own + 1);  // when too few are ahead of him
    } else {
        pickFaster(count - 1);  // without a lap he stands behind the last driver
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
    opponent->EventPosition = PlaceOf(DriverIdOf(ghost), leaderboard) + 1;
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
    race.BaseData.Opponents = opponents;  // a list of its own, which the race may put in another order
    race.RaceInfo.OpponentData = std::make_shared<RaceInfo::Opponents>(std::move(opponents));
}

void EventRaceManager::GetOpponents(std::function<void()> callback, std::shared_ptr<RaceEventData> event,
                                    std::shared_ptr<RaceObject> race) {
    std::vector<std::string> wanted = PickGhostsFromLeaderboard(*event, PlayerData::Self->Profile.Id);
    // The player also races against his own best lap.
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
