#include <algorithm>
#include <iterator>

#include "protocol/CallWords.h"
#include "protocol/Endpoints.h"
#include "protocol/EventRecords.h"
#include "protocol/GhostWords.h"
#include "protocol/RecordWords.h"
#include "server/Clock.h"
#include "server/calls/Calls.h"
#include "server/calls/PublicRecords.h"

// Calls about hot laps. A ghost is a kept lap: others can race against its recording. A pool is a leaderboard of
// ghosts, to which the server adds laps of made-up people. Each event has a pool, and each track has one that is always
// open and bears the track's name.
namespace server {

using vexa::CallWords, vexa::Endpoints, vexa::GhostWords, vexa::RecordWords;

// The laps of players and of made-up people, the fastest first. The made-up people of an event are as far in their
// careers as the caller.
static Json::List Leaderboard(const Call& call, const std::string& pool) {
    Json::List laps = call.Kept.Ghosts.Leaderboard(pool, call.Player);
    const int trophies = call.Kept.Events.TrophiesOf(call.Player, pool);
    Json::List madeUp = call.Kept.Events.Laps(pool, trophies, Clock::Now());
    std::ranges::move(madeUp, std::back_inserter(laps));
    std::ranges::stable_sort(laps, {}, [](const Json& lap) { return lap[GhostWords::Time].AsNumber(); });
    return laps;
}

static Json GetLeaderboard(const Call& call) {
    return Json::Array(Leaderboard(call, call.Data[CallWords::Pool].AsString()));
}

static void Keep(const Call& call, const vexa::GhostDTO& ghost, const std::string& pool) {
    HotLapEvents& events = call.Kept.Events;
    const auto event = events.OpenEvent(pool, Clock::Now());
    const std::string& track = event ? event->Track : pool;
    // The made-up people in a track's pool are its regulars. A quick lap brings new regulars, but only at midnight: so
    // those of today are noted before the lap is kept.
    if (!event) events.KeepRegularsOfToday(track, Clock::Now());
    const Json driver = PublicRecord(call.Kept, call.Player, Clock::Now());
    // The ghost itself names the pool in which it is kept.
    if (!call.Kept.Ghosts.Keep(call.Player, driver, ghost, track))
        throw Refusal(ServerErrorType::VEXAEVENT, "this lap can't be");
}

static Json KeepGhost(const Call& call) {
    const auto sent = call.As<vexa::GhostWrapperDTO>(ServerErrorType::VEXAEVENT);
    const std::string pool = sent.Ghost.EventGhostData ? sent.Ghost.EventGhostData->PoolId : "";
    // A player who drove on past the event's end has done nothing wrong, but his lap doesn't count.
    const bool counts = !call.Kept.Events.IsOver(pool, Clock::Now());
    if (counts) Keep(call, sent.Ghost, pool);
    return sent.SendLeaderboards ? Json::Array(Leaderboard(call, pool)) : Json::Array();
}

static Json GhostsWithIds(const Call& call) {
    constexpr std::size_t MostAsked = 10;
    const std::string& pool = call.Data[CallWords::Pool].AsString();
    const Json& ids = call.Data[CallWords::Ghosts];
    if (ids.Size() > MostAsked) throw Refusal(ServerErrorType::VEXAEVENT, "too many ghosts at once");
    Json::List ghosts = call.Kept.Ghosts.WithIds(pool, ids);
    // Some of the ids may be those of made-up people.
    const int trophies = call.Kept.Events.TrophiesOf(call.Player, pool);
    for (const Json& id : ids.Items()) {
        Json ghost = call.Kept.Events.LapOf(pool, trophies, id.AsString(), Clock::Now());
        if (!ghost.IsNull()) ghosts.push_back(std::move(ghost));
    }
    return Json::Array(std::move(ghosts));
}

// The event as the caller sees it. It comes with the laps only when he has joined it.
static Json EventRecord(const Call& call, const HotLapEvents::Event& event) {
    vexa::EventDTO record;
    record.EventData = call.Kept.Events.Describe(event);
    if (!call.Kept.Events.HasJoined(call.Player, event)) return Wire(record);
    record.EventPool = {.EventId = event.Id(), .PoolId = event.Pool()};
    Json written = Wire(record);
    // The laps are JSON already, so they are put in as they are.
    static constexpr const char *PlayerGhost = "PG", *AllGhosts = "L";  // keys of an EventDTO
    Json::List laps = Leaderboard(call, event.Pool());
    const auto own = std::ranges::find(
        laps, call.Player, [](const Json& lap) { return lap[GhostWords::Driver][RecordWords::Id].AsString(); });
    if (own != laps.end()) written.Set(PlayerGhost, *own);
    written.Set(AllGhosts, Json::Array(std::move(laps)));
    return written;
}

static Json GetEvents(const Call& call) {
    Json::List events;
    for (const HotLapEvents::Event& event : call.Kept.Events.EventsAt(Clock::Now()))
        events.push_back(EventRecord(call, event));
    return Json::Array(std::move(events));
}

static Json Join(const Call& call) {
    for (const HotLapEvents::Event& event : call.Kept.Events.EventsAt(Clock::Now())) {
        if (event.Id() != call.Data[CallWords::Event].AsString()) continue;
        call.Kept.Events.Join(call.Player, call.Kept.Players.Trophies(call.Player), event);
        return EventRecord(call, event);
    }
    throw Refusal(ServerErrorType::VEXAEVENT, "this event is over");
}

// `EmptyRecord` and `EmptyList` stand for what the server doesn't do so far.
std::span<const Endpoint> EventCalls() {
    static constexpr Endpoint calls[] = {
        {Endpoints::EVENT_GET_EVENTS, &GetEvents},
        {Endpoints::EVENT_GET, &EmptyRecord},
        {Endpoints::EVENT_JOIN, &Join},
        {Endpoints::EVENT_SEND_GHOST, &KeepGhost},
        {Endpoints::EVENT_GET_OPPONENTS, &EmptyList},
        {Endpoints::EVENT_GET_LEADERBOARD, &GetLeaderboard},
        {Endpoints::EVENT_GHOSTS_WITH_IDS, &GhostsWithIds},
    };
    return calls;
}

}  // namespace server
