#include "protocol/Endpoints.h"
#include "server/Clock.h"
#include "server/calls/Calls.h"

namespace server {

using vexa::Endpoints;

static Json NoRivals(const Call&) {
    return Json::Object({{"oldRivals", Json::Array()},
                         {"newRivals", Json::Array()},
                         {"promotedRivals", Json::Array()},
                         {"demotedRivals", Json::Array()}});
}

static Json Messages(const Call& call) {
    call.Kept.Events.TellPlaces(call.Player, Clock::Now());
    call.Kept.Mail.DeliverLetters(call.Player, Clock::Now());
    return Json::Array(call.Kept.Mail.Of(call.Player));
}

static Json TakeMessage(const Call& call) {
    call.Kept.Mail.Remove(call.Player, call.Data["MI"].AsString());
    return Acknowledge(call);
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
        {Endpoints::MAILBOX_CLAIM, &TakeMessage},
        {Endpoints::MAILBOX_NEWSFEED, &EmptyList},
        {Endpoints::MAILBOX_PLAYER_GET, &Messages},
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
