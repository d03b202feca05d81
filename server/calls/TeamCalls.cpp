#include <algorithm>

#include "protocol/CallWords.h"
#include "protocol/ChatRecords.h"
#include "protocol/Endpoints.h"
#include "protocol/TeamRecords.h"
#include "server/Clock.h"
#include "server/calls/Calls.h"

namespace server {

using vexa::CallWords, vexa::Endpoints, vexa::ServerErrorType;

static constexpr std::size_t MostTasks = 100;  // in one call; the boards of a week have fewer

// The team that the call is about. Calls with a CallWords::Id name their team there instead.
static const std::string& TeamOf(const Call& call) { return call.Data[CallWords::Team].AsString(); }
static bool IsOwnTeam(const Call& call, const std::string& team) {
    return !team.empty() && call.Kept.Teams.Of(call.Player) == team;
}

// The record of a team, as this player may see it: only members see the team's board and the requests to join. Empty
// when there is no such team.
static Json TeamFor(const Call& call, const std::string& id) {
    auto team = call.Kept.Teams.Find(id, Clock::Now());
    if (!team) return Json::Object();
    if (!IsOwnTeam(call, id)) {
        team->TeamCollaboration.reset();
        team->TeamMemberRequests.reset();
    }
    return Wire(*team);
}

// A call without an id asks for the player's own team: his game may not know yet which team has taken him in.
static Json GetTeam(const Call& call) {
    const std::string& id = call.Data[CallWords::Id].AsString();
    return TeamFor(call, id.empty() ? call.Kept.Teams.Of(call.Player) : id);
}

static Json Members(const Call& call) { return Wire(call.Kept.Teams.Lists.MembersOf(TeamOf(call), Clock::Now())); }

static Json Create(const Call& call) {
    const auto sent = call.As<vexa::TeamSendData<vexa::TeamDTO>>(ServerErrorType::TEAM);
    const std::string id = call.Kept.Teams.Create(call.Player, sent.Data, Clock::Now());
    return id.empty() ? Json::Object() : TeamFor(call, id);
}

static Json JoinTeam(const Call& call) {
    const std::string& id = call.Data[CallWords::Id].AsString();
    // A member asks again when the first answer got lost.
    const bool isMember =
        IsOwnTeam(call, id) || (call.MayJoin(id) && call.Kept.Teams.Join(call.Player, id, Clock::Now()));
    return isMember ? TeamFor(call, id) : Json::Object();
}

static Json SearchTeams(const Call& call) {
    return Wire(call.Kept.Teams.Lists.Search(call.As<vexa::TeamSearchFilter>(ServerErrorType::TEAM), call.Player,
                                             Clock::Now()));
}

static Json TopTeams(const Call& call) {
    constexpr std::int64_t MostShown = 100, MostSkipped = 1000;
    const std::int64_t limit = std::clamp<std::int64_t>(call.Data[CallWords::Limit].AsInt(), 0, MostShown);
    const std::int64_t skip = std::clamp<std::int64_t>(call.Data[CallWords::Skip].AsInt(), 0, MostSkipped);
    return Wire(call.Kept.Teams.Lists.Top(limit, skip, call.Data[CallWords::Country].AsString(), Clock::Now()));
}

// Each removed member gets a letter.
static Json SendAway(const Call& call, const std::string& team, const std::vector<std::string>& members) {
    const std::int64_t now = Clock::Now();
    if (!call.Kept.Teams.Kick(call.Player, team, members, now)) return DoneOrDeclined(false);
    // A mailbox takes only one letter with the same `about`. With the time in it, a member who is removed a second time
    // gets a second letter.
    const std::string about = team + "@" + std::to_string(now);
    const std::string name = call.Kept.Teams.Lists.NameOf(team);
    for (const std::string& member : members)
        call.Kept.Mail.Write(member, {"removed", about, name, call.Sender()}, now);
    return DoneOrDeclined(true);
}

static Json Kick(const Call& call) {
    const std::string &team = call.Data[CallWords::Id].AsString(), &member = call.Data[CallWords::Member].AsString();
    return member == call.Player ? DoneOrDeclined(call.Kept.Teams.Leave(member, team, Clock::Now()))
                                 : SendAway(call, team, {member});
}

static Json KickInactive(const Call& call) {
    if (call.Data[CallWords::Members].Size() > Teams::Capacity) return DoneOrDeclined(false);
    std::vector<std::string> members;
    for (const Json& id : call.Data[CallWords::Members].Items()) members.push_back(id.AsString());
    return SendAway(call, TeamOf(call), members);
}

// Answers with all members as they are after the change; with none when the change was declined.
static Json ChangeMember(const Call& call) {
    const auto sent = call.As<vexa::TeamSendData<vexa::TeamMemberDTO>>(ServerErrorType::TEAM);
    const std::string team = sent.TeamId.value_or("");
    if (!call.Kept.Teams.ChangeRole(call.Player, team, sent.Data.MemberId, sent.Data.MemberRole)) return Json::Array();
    // The team may be gone by now: its last members can leave while this call is answered.
    const auto found = call.Kept.Teams.Find(team, Clock::Now());
    return found ? Wire(found->TeamMembers) : Json::Array();
}

static Json Change(const Call& call) {
    return DoneOrDeclined(call.Kept.Teams.Change(call.Player, call.As<vexa::TeamDTO>(ServerErrorType::TEAM)));
}

// The invited player gets a letter. One who had applied is a member at once, and the letter says so.
static Json Invite(const Call& call) {
    const std::string &team = call.Data[CallWords::InvitingTeam].AsString(),
                      &invited = call.Data[CallWords::Invited].AsString();
    if (!call.MayInvite(invited) || !call.Kept.Teams.Invite(call.Player, team, invited, Clock::Now()))
        return DoneOrDeclined(false);
    const char* note = call.Kept.Teams.Of(invited) == team ? "member" : "invited";
    // The same invitation brings one letter, however often it is sent. After the player has left a team, it brings
    // another letter.
    const std::int64_t leftAt = call.Kept.Teams.LastLeft(invited);
    const std::string about = leftAt == 0 ? team : team + "@" + std::to_string(leftAt);
    const auto found = call.Kept.Teams.Find(team, Clock::Now());
    if (found) call.Kept.Mail.Write(invited, {note, about, found->TeamName, call.Sender()}, Clock::Now());
    return DoneOrDeclined(true);
}
static Json Apply(const Call& call) {
    const std::string& team = TeamOf(call);
    return DoneOrDeclined(call.MayApply(team) && call.Kept.Teams.Apply(call.Player, team, Clock::Now()));
}
// Refuses a player who has asked to join, or takes back an invitation.
static Json Decline(const Call& call) {
    return DoneOrDeclined(call.Kept.Teams.Decline(call.Player, call.Data[CallWords::Id].AsString(),
                                                  call.Data[CallWords::Member].AsString()));
}

static Json Chat(const Call& call) {
    const std::string& team = TeamOf(call);
    return Wire(IsOwnTeam(call, team)
                    ? call.Kept.Teams.Chat.After(team, call.Data[CallWords::LastHeard].AsInt(), Clock::Now())
                    : vexa::TeamChatDTO());
}

static Json Say(const Call& call) {
    const std::string& team = TeamOf(call);
    const auto line = engine::FromJson<vexa::ChatMessageDTO>(call.Data[CallWords::ChatLine]);
    return DoneOrDeclined(IsOwnTeam(call, team) &&
                          call.Kept.Teams.Chat.Say(team, call.Player, line.Message, line.Id, Clock::Now()));
}

// Answers with the team's boards of this week. A player who isn't in the team gets an empty record.
static Json Tasks(const Call& call) {
    const std::string& team = TeamOf(call);
    return call.Kept.Teams.JoinedAt(call.Player, team) ? Wire(call.Kept.Teams.Boards.Of(team, Clock::Now()))
                                                       : Wire(vexa::TeamCollaborationDTO());
}

// Counts what a race has brought for the team's tasks. If the team removed the player before the race ended, nothing is
// counted.
static Json CountWork(const Call& call) {
    const auto sent = call.As<vexa::TeamBoardTaskUpdateWrapper>(ServerErrorType::TEAM);
    if (sent.Tasks.size() > MostTasks) throw Refusal(ServerErrorType::TEAM, "no race counts for so many tasks");
    if (const auto joined = call.Kept.Teams.JoinedAt(call.Player, sent.TeamId))
        call.Kept.Teams.Boards.Count(sent.TeamId, call.Player, *joined, sent.Tasks, sent.Id, Clock::Now());
    return Tasks(call);  // the boards of the same team: TeamId is sent as CallWords::Team
}

// True when the player was in the team as the boards of this week began.
static bool TakesPart(const Call& call) {
    const auto joined = call.Kept.Teams.JoinedAt(call.Player, TeamOf(call));
    return joined && *joined <= TeamBoards::WeekOf(Clock::Now());
}

static Json ClaimTask(const Call& call) {
    return DoneOrDeclined(TakesPart(call) &&
                          call.Kept.Teams.Boards.ClaimTask(TeamOf(call), call.Player,
                                                           call.Data[CallWords::Task].AsString(), Clock::Now()));
}

static Json ClaimBoard(const Call& call) {
    return DoneOrDeclined(TakesPart(call) &&
                          call.Kept.Teams.Boards.ClaimBoard(TeamOf(call), call.Player,
                                                            static_cast<int>(call.Data[CallWords::Board].AsInt(-1)),
                                                            Clock::Now()));
}

// `Acknowledge`, `EmptyList` and `EmptyRecord` stand for what the server doesn't do so far.
std::span<const Endpoint> TeamCalls() {
    static constexpr Endpoint calls[] = {
        {Endpoints::TEAM_CHECK_DUPLICATE, &EmptyRecord},
        {Endpoints::TEAM_GET_TEAM, &GetTeam},
        {Endpoints::TEAM_GET_TEAMS, &EmptyList},
        {Endpoints::TEAM_GET_MEMBERS, &Members},
        {Endpoints::TEAM_CREATE, &Create},
        {Endpoints::TEAM_DELETE, &Acknowledge},
        {Endpoints::TEAM_UPDATE, &Change},
        {Endpoints::TEAM_KICK, &Kick},
        {Endpoints::TEAM_KICK_INACTIVE, &KickInactive},
        {Endpoints::TEAM_UPDATE_MEMBER, &ChangeMember},
        {Endpoints::TEAM_INVITE, &Invite},
        {Endpoints::TEAM_DECLINE, &Decline},
        {Endpoints::TEAM_APPLY, &Apply},
        {Endpoints::TEAM_JOIN, &JoinTeam},
        {Endpoints::TEAM_FIND, &SearchTeams},
        {Endpoints::TEAM_TOP, &TopTeams},
        {Endpoints::TEAM_ADD_CHEST_WIN, &Acknowledge},
        {Endpoints::CHAT_GET_CHAT, &Chat},
        {Endpoints::CHAT_SEND_MESSAGE, &Say},
        {Endpoints::CHAT_REQUEST_DONATION, &Acknowledge},
        {Endpoints::BOARD_GET, &Tasks},
        {Endpoints::BOARD_CLAIM, &ClaimBoard},
        {Endpoints::BOARD_CLAIM_TASK, &ClaimTask},
        {Endpoints::BOARD_UPDATE_TASK, &CountWork},
    };
    return calls;
}

}  // namespace server
