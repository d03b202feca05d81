#include <algorithm>

#include "protocol/CallWords.h"
#include "protocol/Endpoints.h"
#include "protocol/RecordWords.h"
#include "server/Clock.h"
#include "server/Names.h"
#include "server/calls/Calls.h"
#include "server/calls/PublicRecords.h"

namespace server {

using vexa::CallWords, vexa::Endpoints, vexa::RecordWords;

// The server sends only half a group of rivals. The game fills the other half with drivers of its cups.
static constexpr std::size_t RivalsAtOnce = 12;

static Json Rivals(const Call& call) {
    const auto trophies = static_cast<int>(
        call.Kept.Players.RecordOf(call.Player)[RecordWords::Progression][RecordWords::Trophies].AsInt());
    // A RivalDTO, in which only the list of new rivals is filled.
    return Json::Object({{"oldRivals", Json::Array()},
                         {"newRivals", Json::Array(PeopleNear(call.Kept.People, trophies, RivalsAtOnce, Clock::Now()))},
                         {"promotedRivals", Json::Array()},
                         {"demotedRivals", Json::Array()}});
}

// An invitation to become friends comes with a message. The message is dropped once its sender isn't among the
// `inviting` players any more: the invitation has been answered or taken back.
static void DropAnswered(Json::List& messages, const std::vector<std::string>& inviting) {
    static constexpr const char* MessageId = "_id";      // in a PlayerMailboxMessageDTO
    static constexpr std::string_view Kind = "friend-";  // such a message's id is this and its sender's id
    std::erase_if(messages, [&](const Json& message) {
        const std::string& id = message[MessageId].AsString();
        return id.starts_with(Kind) && std::ranges::find(inviting, id.substr(Kind.size())) == inviting.end();
    });
}

static Json Messages(const Call& call) {
    // Each of these may put something new into the mailbox.
    call.Kept.Events.TellPlaces(call.Player, Clock::Now());
    call.Kept.Teams.SendPastRewards(call.Player, Clock::Now());
    call.Kept.Mail.DeliverLetters(call.Player, Clock::Now());
    Json::List messages = call.Kept.Mail.Of(call.Player);
    DropAnswered(messages, call.Kept.Friends.Inviting(call.Player));
    return Json::Array(std::move(messages));
}

// The player has taken what lay in the message. So the server needn't keep the message any longer.
static Json TakeMessage(const Call& call) {
    call.Kept.Mail.Remove(call.Player, call.Data[CallWords::Message].AsString());
    return DoneOrDeclined(true);
}

static Json::List RecordsOf(const Call& call, const std::vector<std::string>& players) {
    Json::List records;
    for (const std::string& player : players)
        if (Json record = ListedRecord(call.Kept, player, Clock::Now()); !record.IsNull())
            records.push_back(std::move(record));
    return records;
}

static Json ListFriends(const Call& call) {
    static constexpr const char *Friends = "F", *Inviting = "I";  // in a FriendsDTO
    return Json::Object({{Friends, Json::Array(RecordsOf(call, call.Kept.Friends.Of(call.Player)))},
                         {Inviting, Json::Array(RecordsOf(call, call.Kept.Friends.Inviting(call.Player)))}});
}

// Tells the invited player by a message. When he has invited the caller before, the two become friends at once, and no
// message is needed.
static Json InviteFriend(const Call& call) {
    const auto invitation = call.As<vexa::FriendDTO>(ServerErrorType::PLAYER);
    // InvitedFriendId is the short number that players tell each other.
    const std::string invited = call.Kept.Players.WhoHasNumber(invitation.InvitedFriendId);
    const vexa::PlayerDTO inviter = engine::FromJson<vexa::PlayerDTO>(call.Kept.Players.RecordOf(call.Player));
    if (invited.empty() || !inviter.Profile || !call.MayInvite(invited)) return DoneOrDeclined(false);
    if (!call.Kept.Friends.Invite(call.Player, invited)) return DoneOrDeclined(false);
    if (call.Kept.Friends.AreFriends(call.Player, invited)) return DoneOrDeclined(true);
    // The mailbox takes only one note of this kind about the caller, however often he invites the same player.
    const Mail::Note note{
        .Kind = "friend", .About = call.Player, .Name = CleanName(inviter.Profile->Name), .Sender = call.Sender()};
    call.Kept.Mail.Write(invited, note, Clock::Now());
    return DoneOrDeclined(true);
}

static std::vector<std::string> IdsIn(const Call& call) {
    constexpr std::size_t Most = 100;
    std::vector<std::string> ids;
    for (const Json& id : call.Data[CallWords::Friends].Items())
        if (ids.size() < Most) ids.push_back(id.AsString());
    return ids;
}

// Adds only players that have invited the caller.
static Json AddFriends(const Call& call) {
    for (const std::string& inviter : IdsIn(call)) call.Kept.Friends.Accept(call.Player, inviter);
    return Json::Array(RecordsOf(call, call.Kept.Friends.Of(call.Player)));
}

static Json RemoveFriends(const Call& call) {
    for (const std::string& other : IdsIn(call)) call.Kept.Friends.Remove(call.Player, other);
    return DoneOrDeclined(true);
}

static Json News(const Call& call) { return Json::Array(call.Kept.Mail.News(Clock::Now())); }

// For calls with `Acknowledge`, `EmptyList` and `EmptyRecord` the server does nothing so far.
std::span<const Endpoint> OtherCalls() {
    static constexpr Endpoint calls[] = {
        {Endpoints::CONFIGURATION, &EmptyRecord},
        {Endpoints::FRIEND_INVITE, &InviteFriend},
        {Endpoints::HIGHSCORE_POST, &Acknowledge},
        {Endpoints::HIGHSCORE_GET, &EmptyRecord},
        {Endpoints::LEAGUE_LEADERBOARDS, &EmptyList},
        {Endpoints::TRACK_LEADERBOARD, &EmptyList},
        {Endpoints::RIVAL_GET, &Rivals},
        {Endpoints::MAILBOX_CLAIM, &TakeMessage},
        {Endpoints::MAILBOX_NEWSFEED, &News},
        {Endpoints::MAILBOX_PLAYER_GET, &Messages},
        {Endpoints::REPORT_SEND, &Acknowledge},
        {Endpoints::SOCIAL_ORVEL_LIKED, &Acknowledge},
        {Endpoints::SOCIAL_ADD_FB_FRIENDS, &EmptyList},
        {Endpoints::SOCIAL_ADD_FRIENDS, &AddFriends},
        {Endpoints::SOCIAL_REMOVE_FRIENDS, &RemoveFriends},
        {Endpoints::SOCIAL_GET_FRIENDS, &ListFriends},
        {Endpoints::UNFINISHED_BY_TIMESTAMP, &EmptyList},
        {Endpoints::UNFINISHED_POST, &Acknowledge},
        {Endpoints::UNFINISHED_STATS, &EmptyList},
    };
    return calls;
}

}  // namespace server
