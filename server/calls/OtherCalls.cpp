#include "protocol/Endpoints.h"
#include "server/Clock.h"
#include "server/calls/Calls.h"
#include "server/people/PublicRecords.h"

namespace server {

using vexa::Endpoints;

// Half a group: the game fills it up with drivers who can be met in its cups.
static constexpr std::size_t RivalsAtOnce = 12;

static Json Rivals(const Call& call) {
    const auto trophies = static_cast<int>(call.Kept.Players.Own(call.Player)["P"]["T"].AsInt());
    return Json::Object({{"oldRivals", Json::Array()},
                         {"newRivals", Json::Array(PeopleNear(call.Kept.People, trophies, RivalsAtOnce, Clock::Now()))},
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

// The invited player reads who would like to race with him, once from each.
static Json InviteFriend(const Call& call) {
    const std::string invited =
        call.Kept.Players.WhoHasNumber(call.As<vexa::FriendDTO>(ServerErrorType::PLAYER).InvitedFriendId);
    const vexa::PlayerDTO inviter = engine::FromJson<vexa::PlayerDTO>(call.Kept.Players.Own(call.Player));
    if (invited.empty() || invited == call.Player || !inviter.Profile) return IsDone(false);
    std::string name = inviter.Profile->Name;
    std::erase_if(name, [](char sign) { return sign == '<' || sign == '>'; });
    vexa::PlayerMailboxMessageDTO letter;
    letter.MessageId = "friend-" + call.Player;
    letter.Type = vexa::MailboxMessageType::PLAYERMAILBOX;
    letter.Header = name + " would like to be your friend";
    letter.Message = "Look for each other in a team or in the rankings, or send an invitation back: the number is " +
                     std::to_string(inviter.Profile->ShortId) + ".";
    letter.TimeStamp = Clock::Now();
    call.Kept.Base.Transaction([&] {
        call.Kept.Mail.Put(invited, letter);
        return true;
    });
    return IsDone(true);
}

std::span<const Endpoint> OtherCalls() {
    static constexpr Endpoint calls[] = {
        {Endpoints::CONFIGURATION, &Nothing},
        {Endpoints::FRIEND_INVITE, &InviteFriend},
        {Endpoints::HIGHSCORE_POST, &Acknowledge},
        {Endpoints::HIGHSCORE_GET, &Nothing},
        {Endpoints::LEAGUE_LEADERBOARDS, &EmptyList},
        {Endpoints::TRACK_LEADERBOARD, &EmptyList},
        {Endpoints::RIVAL_GET, &Rivals},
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
