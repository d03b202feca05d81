#include "protocol/Endpoints.h"
#include "server/calls/Calls.h"

namespace server {

using vexa::Endpoints;

static Json NoRivals(const Call&) {
    return Json::Object({{"oldRivals", Json::Array()},
                         {"newRivals", Json::Array()},
                         {"promotedRivals", Json::Array()},
                         {"demotedRivals", Json::Array()}});
}

std::span<const Endpoint> OtherCalls() {
    static constexpr Endpoint calls[] = {
        {Endpoints::CONFIGURATION, &Nothing},
        {Endpoints::FRIEND_INVITE, &Acknowledge},
        {Endpoints::HIGHSCORE_POST, &Acknowledge},
        {Endpoints::HIGHSCORE_GET, &Nothing},
        {Endpoints::LEAGUE_LEADERBOARDS, &EmptyList},
        {Endpoints::TRACK_LEADERBOARD, &EmptyList},
        {Endpoints::RIVAL_GET, &NoRivals},
        {Endpoints::MAILBOX_CLAIM, &Acknowledge},
        {Endpoints::MAILBOX_NEWSFEED, &EmptyList},
        {Endpoints::MAILBOX_PLAYER_GET, &EmptyList},
        {Endpoints::REPORT_SEND, &Acknowledge},
        {Endpoints::SOCIAL_ORVEL_LIKED, &Acknowledge},
        {Endpoints::SOCIAL_ADD_FB_FRIENDS, &EmptyList},
        {Endpoints::SOCIAL_ADD_FRIENDS, &EmptyList},
        {Endpoints::SOCIAL_REMOVE_FRIENDS, &Acknowledge},
        {Endpoints::SOCIAL_GET_FRIENDS, &EmptyList},
        {Endpoints::UNFINISHED_BY_TIMESTAMP, &EmptyList},
        {Endpoints::UNFINISHED_POST, &Acknowledge},
        {Endpoints::UNFINISHED_STATS, &EmptyList},
    };
    return calls;
}

}  // namespace server
