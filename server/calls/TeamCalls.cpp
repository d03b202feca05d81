#include <algorithm>

#include "protocol/ChatRecords.h"
#include "protocol/Endpoints.h"
#include "protocol/TeamRecords.h"
#include "server/Clock.h"
#include "server/calls/Calls.h"
#include "server/people/PublicRecords.h"

namespace server {

using vexa::Endpoints;

// No player has a team yet.
static Json NoTeams(const Call&) { return engine::ToJson(vexa::TeamWrapperDTO(), engine::JsonStyle::Wire); }
static Json EmptyChat(const Call&) { return engine::ToJson(vexa::TeamChatDTO(), engine::JsonStyle::Wire); }
static Json NoBoards(const Call&) { return engine::ToJson(vexa::TeamCollaborationDTO(), engine::JsonStyle::Wire); }

static Json Top(const Call& call) {
    const std::int64_t limit = std::clamp<std::int64_t>(call.Data["L"].AsInt(), 0, 100);
    const std::int64_t skip = std::clamp<std::int64_t>(call.Data["S"].AsInt(), 0, 1000);
    return TopTeams(call.Kept.People, limit, skip, call.Data["CC"].AsString(), Clock::Now());
}

std::span<const Endpoint> TeamCalls() {
    static constexpr Endpoint calls[] = {
        {Endpoints::TEAM_CHECK_DUPLICATE, &Nothing},
        {Endpoints::TEAM_GET_TEAM, &Nothing},
        {Endpoints::TEAM_GET_TEAMS, &EmptyList},
        {Endpoints::TEAM_GET_MEMBERS, &EmptyList},
        {Endpoints::TEAM_CREATE, &Nothing},
        {Endpoints::TEAM_DELETE, &Acknowledge},
        {Endpoints::TEAM_UPDATE, &Acknowledge},
        {Endpoints::TEAM_KICK, &Acknowledge},
        {Endpoints::TEAM_KICK_INACTIVE, &Acknowledge},
        {Endpoints::TEAM_UPDATE_MEMBER, &EmptyList},
        {Endpoints::TEAM_INVITE, &Acknowledge},
        {Endpoints::TEAM_DECLINE, &Acknowledge},
        {Endpoints::TEAM_APPLY, &Acknowledge},
        {Endpoints::TEAM_JOIN, &Nothing},
        {Endpoints::TEAM_FIND, &NoTeams},
        {Endpoints::TEAM_TOP, &Top},
        {Endpoints::TEAM_ADD_CHEST_WIN, &Acknowledge},
        {Endpoints::CHAT_GET_CHAT, &EmptyChat},
        {Endpoints::CHAT_SEND_MESSAGE, &Acknowledge},
        {Endpoints::CHAT_REQUEST_DONATION, &Acknowledge},
        {Endpoints::BOARD_GET, &NoBoards},
        {Endpoints::BOARD_CLAIM, &Acknowledge},
        {Endpoints::BOARD_CLAIM_TASK, &Acknowledge},
        {Endpoints::BOARD_UPDATE_TASK, &NoBoards},
    };
    return calls;
}

}  // namespace server
