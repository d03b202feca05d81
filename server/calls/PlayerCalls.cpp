/*
 * Answers the calls about players: a caller stores and reads his own record, looks up others by id
 * or name, and pages through the ranking. PlayerCalls pairs each endpoint with its handler. The
 * handlers take ids, names and page bounds from the call's data, but who is calling comes from
 * call.Player.
 */
#include <algorithm>

#include "protocol/CallWords.h"
#include "protocol/Endpoints.h"
#include "protocol/PlayerRecords.h"
#include "server/Clock.h"
#include "server/calls/Calls.h"
#include "server/calls/PublicRecords.h"

namespace server {

using vexa::CallWords, vexa::Endpoints;

static Json Sync(const Call& call) {
    if (call.Data[CallWords::Id].AsString() != call.Player)
        throw Refusal(ServerErrorType::PLAYER, "only the player may change this record", StatusCode::UNAUTHORIZED);
    // The parsed record is dropped: Update gets the data as it was sent.
    call.As<vexa::PlayerDTO>(ServerErrorType::PLAYER);  // refuses what is no record
    return call.Kept.Players.Update(call.Player, call.Data);
}

// The caller's own record, whatever id he names: of other players he sees only what is public.
static Json Own(const Call& call) { return call.Kept.Players.RecordOf(call.Player); }
// The id may also belong to a made-up person, since PublicRecord looks among those first.
static Json Card(const Call& call) {
    return PublicRecord(call.Kept, call.Data[CallWords::Id].AsString(), Clock::Now());
}
static Json SameName(const Call& call) {
    return WithTeam(call.Kept, call.Kept.Players.PublicByName(call.Data[CallWords::Name].AsString()));
}

static Json Top(const Call& call) {
    constexpr std::int64_t MostShown = 100, MostSkipped = 10000;
    // A limit of 500 becomes 100, and one of -3 becomes 0. TopPlayers uses skip as an index into
    // its list, so neither number may be negative.
    const std::int64_t limit = std::clamp<std::int64_t>(call.Data[CallWords::Limit].AsInt(), 0, MostShown);
    const std::int64_t skip = std::clamp<std::int64_t>(call.Data[CallWords::Skip].AsInt(), 0, MostSkipped);
    const std::string& country = call.Data[CallWords::Country].AsString();
    return TopPlayers(call.Kept, limit, skip, country, Clock::Now());
}

std::span<const Endpoint> PlayerCalls() {
    // Static, because the returned span only points to the table.
    static constexpr Endpoint calls[] = {
        {Endpoints::SYNC_PLAYER, &Sync},
        {Endpoints::GET_PLAYER, &Own},
        {Endpoints::PLAYERCARD, &Card},
        {Endpoints::PLAYER_CHECK_DUPLICATE, &SameName},
        {Endpoints::TOP_PLAYERS, &Top},
        // For these, the server does nothing so far.
        {Endpoints::GET_AI_OPPONENTS, &EmptyList},
        {Endpoints::STATS_UPDATE, &Acknowledge},
    };
    return calls;
}

}  // namespace server
