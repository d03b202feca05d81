#include "protocol/Endpoints.h"
#include "protocol/EventRecords.h"
#include "server/calls/Calls.h"

namespace server {

using vexa::Endpoints;

static Json KeepGhost(const Call& call) {
    const auto sent = call.As<vexa::GhostWrapperDTO>(ServerErrorType::VEXAEVENT);
    if (!call.Kept.Ghosts.Keep(call.Player, sent.Ghost)) throw Refusal(ServerErrorType::VEXAEVENT, "this lap can't be");
    if (!sent.SendLeaderboards) return Json::Array();
    return Json::Array(call.Kept.Ghosts.Leaderboard(sent.Ghost.EventGhostData->PoolId));
}

static Json Board(const Call& call) { return Json::Array(call.Kept.Ghosts.Leaderboard(call.Data["PID"].AsString())); }

static Json GhostsWithIds(const Call& call) {
    return Json::Array(call.Kept.Ghosts.WithIds(call.Data["PID"].AsString(), call.Data["GID"]));
}

std::span<const Endpoint> EventCalls() {
    static constexpr Endpoint calls[] = {
        {Endpoints::EVENT_GET_EVENTS, &EmptyList},
        {Endpoints::EVENT_GET, &Nothing},
        {Endpoints::EVENT_JOIN, &Nothing},
        {Endpoints::EVENT_SEND_GHOST, &KeepGhost},
        {Endpoints::EVENT_GET_OPPONENTS, &EmptyList},
        {Endpoints::EVENT_GET_LEADERBOARD, &Board},
        {Endpoints::EVENT_GHOSTS_WITH_IDS, &GhostsWithIds},
    };
    return calls;
}

}  // namespace server
