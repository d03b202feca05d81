#include <algorithm>
#include <iterator>

#include "protocol/CallWords.h"
#include "protocol/Endpoints.h"
#include "protocol/EventRecords.h"
#include "server/Clock.h"
#include "server/calls/Calls.h"
#include "server/calls/PublicRecords.h"

namespace server {

using vexa::CallWords, vexa::Endpoints;

// Players and those whom the server made up, the fastest first.
static Json::List Leaderboard(const Call& call, const std::string& pool) {
    Json::List laps = call.Kept.Ghosts.Leaderboard(pool, call.Player);
    const int trophies = call.Kept.Events.TrophiesOf(call.Player, pool);
    Json::List others = call.Kept.Events.Laps(pool, trophies, Clock::Now());
    std::ranges::move(others, std::back_inserter(laps));
    std::ranges::stable_sort(laps, {}, [](const Json& lap) { return lap["T"].AsNumber(); });
    return laps;
}

static Json KeepGhost(const Call& call) {
    const auto sent = call.As<vexa::GhostWrapperDTO>(ServerErrorType::VEXAEVENT);
    const std::string pool = sent.Ghost.EventGhostData ? sent.Ghost.EventGhostData->PoolId : "";
    const auto event = call.Kept.Events.OpenPool(pool, Clock::Now());
    // A player who drove on past the end has done nothing wrong, but his lap doesn't count.
    if (!event && call.Kept.Events.IsOver(pool, Clock::Now()))
        return sent.SendLeaderboards ? Json::Array(Leaderboard(call, pool)) : Json::Array();
    if (!event) call.Kept.Events.KeepRegulars(pool, Clock::Now());
    if (!call.Kept.Ghosts.Keep(call.Player, PublicRecord(call.Kept, call.Player, Clock::Now()), sent.Ghost,
                               event ? event->Track : pool))
        throw Refusal(ServerErrorType::VEXAEVENT, "this lap can't be");
    return sent.SendLeaderboards ? Json::Array(Leaderboard(call, pool)) : Json::Array();
}

static Json Board(const Call& call) { return Json::Array(Leaderboard(call, call.Data[CallWords::Pool].AsString())); }

static Json GhostsWithIds(const Call& call) {
    constexpr std::size_t MostAsked = 10;
    if (call.Data[CallWords::Ghosts].Size() > MostAsked)
        throw Refusal(ServerErrorType::VEXAEVENT, "too many ghosts at once");
    const std::string& pool = call.Data[CallWords::Pool].AsString();
    Json::List ghosts = call.Kept.Ghosts.WithIds(pool, call.Data[CallWords::Ghosts]);
    const int trophies = call.Kept.Events.TrophiesOf(call.Player, pool);
    for (const Json& id : call.Data[CallWords::Ghosts].Items()) {
        if (Json ghost = call.Kept.Events.Drive(pool, trophies, id.AsString(), Clock::Now()); !ghost.IsNull())
            ghosts.push_back(std::move(ghost));
    }
    return Json::Array(std::move(ghosts));
}

static Json RecordOf(const Call& call, const HotLapEvents::Event& event) {
    vexa::EventDTO record;
    record.EventData = call.Kept.Events.Describe(event);
    if (!call.Kept.Events.HasJoined(call.Player, event)) return engine::ToJson(record, engine::JsonStyle::Wire);
    record.EventPool = {event.Id(), event.Pool(), 0, {}};
    Json written = engine::ToJson(record, engine::JsonStyle::Wire);
    Json::List laps = Leaderboard(call, event.Pool());
    const auto own = std::ranges::find(laps, call.Player, [](const Json& lap) { return lap["PD"]["_id"].AsString(); });
    if (own != laps.end()) written.Set("PG", *own);
    written.Set("L", Json::Array(std::move(laps)));
    return written;
}

static Json Current(const Call& call) {
    Json::List events;
    for (const HotLapEvents::Event& event : call.Kept.Events.At(Clock::Now())) events.push_back(RecordOf(call, event));
    return Json::Array(std::move(events));
}

static Json Join(const Call& call) {
    for (const HotLapEvents::Event& event : call.Kept.Events.At(Clock::Now())) {
        if (event.Id() != call.Data[CallWords::Event].AsString()) continue;
        call.Kept.Events.Join(call.Player, call.Kept.Players.Trophies(call.Player), event);
        return RecordOf(call, event);
    }
    throw Refusal(ServerErrorType::VEXAEVENT, "this event is over");
}

std::span<const Endpoint> EventCalls() {
    static constexpr Endpoint calls[] = {
        {Endpoints::EVENT_GET_EVENTS, &Current},
        {Endpoints::EVENT_GET, &Nothing},
        {Endpoints::EVENT_JOIN, &Join},
        {Endpoints::EVENT_SEND_GHOST, &KeepGhost},
        {Endpoints::EVENT_GET_OPPONENTS, &EmptyList},
        {Endpoints::EVENT_GET_LEADERBOARD, &Board},
        {Endpoints::EVENT_GHOSTS_WITH_IDS, &GhostsWithIds},
    };
    return calls;
}

}  // namespace server
