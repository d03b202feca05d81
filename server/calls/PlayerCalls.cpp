#include <algorithm>

#include "protocol/Endpoints.h"
#include "protocol/PlayerRecords.h"
#include "server/Clock.h"
#include "server/calls/Calls.h"
#include "server/calls/PublicRecords.h"

namespace server {

using vexa::Endpoints;

static Json Sync(const Call& call) {
    if (call.Data["_id"].AsString() != call.Player)
        throw Refusal(ServerErrorType::PLAYER, "only the player may change this record", StatusCode::UNAUTHORIZED);
    call.As<vexa::PlayerDTO>(ServerErrorType::PLAYER);
    return call.Kept.Players.Update(call.Player, call.Data);
}

// Nobody learns another player's record by naming his id; he sees what is public.
static Json Own(const Call& call) { return call.Kept.Players.Own(call.Player); }
static Json Card(const Call& call) { return PublicRecord(call.Kept, call.Data["_id"].AsString(), Clock::Now()); }
static Json SameName(const Call& call) {
    return WithTeam(call.Kept, call.Kept.Players.PublicByName(call.Data["N"].AsString()));
}

static Json Top(const Call& call) {
    constexpr std::int64_t MostShown = 100, MostSkipped = 10000;
    const std::int64_t limit = std::clamp<std::int64_t>(call.Data["L"].AsInt(), 0, MostShown);
    const std::int64_t skip = std::clamp<std::int64_t>(call.Data["S"].AsInt(), 0, MostSkipped);
    const std::string& country = call.Data["CC"].AsString();
    return TopPlayers(call.Kept, limit, skip, country, Clock::Now());
}

std::span<const Endpoint> PlayerCalls() {
    static constexpr Endpoint calls[] = {
        {Endpoints::SYNC_PLAYER, &Sync},         {Endpoints::GET_PLAYER, &Own},
        {Endpoints::PLAYERCARD, &Card},          {Endpoints::PLAYER_CHECK_DUPLICATE, &SameName},
        {Endpoints::TOP_PLAYERS, &Top},          {Endpoints::GET_AI_OPPONENTS, &EmptyList},
        {Endpoints::STATS_UPDATE, &Acknowledge},
    };
    return calls;
}

}  // namespace server
