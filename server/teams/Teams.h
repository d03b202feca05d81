#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "protocol/Limits.h"
#include "protocol/TeamRecords.h"
#include "server/Brake.h"
#include "server/Database.h"
#include "server/PlayerCards.h"
#include "server/people/People.h"
#include "server/teams/TeamBoards.h"
#include "server/teams/TeamChat.h"
#include "server/teams/TeamLists.h"

namespace server {

// Keeps the members of each team, and decides what they may do there. Some teams belong to people whom the server makes
// up. Players can join these teams, too.
//
// What the rules don't allow is declined and changes nothing. That is no error: the game offers only what seems
// allowed, but another member may have been faster. `player` is always the one who asks.
class Teams {
public:
    static constexpr int Capacity = vexa::Limits::TeamMembers;

    // Make `Players` first: the database sums up each team's trophies from the table that `Players` makes.
    Teams(Database& database, const People& people, Mail& mail);

    // Called after the machine's clock was set. Corrects dates that a wrong clock has put into the future.
    void FollowClock();

    TeamLists Lists;
    TeamChat Chat;
    TeamBoards Boards;

    // The team of a player; empty when he has none.
    std::string Of(const std::string& player);
    // The names of the teams of all ranked players, by the players' ids.
    std::unordered_map<std::string, std::string> NamesByPlayer();
    // Sends all members of the player's team the rewards that they didn't take from the boards of past weeks.
    void SendPastRewards(const std::string& player, std::int64_t now);
    // Writes the id and name of the player's team into `link`, a part of the player's record.
    void WriteLink(const std::string& player, engine::Json& link);
    // The team with its members and its board; missing when it doesn't exist.
    std::optional<vexa::TeamDTO> Find(const std::string& team, std::int64_t now);

    // Answers the new team's id; empty when declined. The game may choose the id itself, in `sent`. When it asks again
    // with this id because the answer got lost, it is told the same id, and no second team is made.
    std::string Create(const std::string& player, const vexa::TeamDTO& sent, std::int64_t now);
    bool Join(const std::string& player, const std::string& team, std::int64_t now);
    bool Leave(const std::string& player, const std::string& team, std::int64_t now);
    bool Kick(const std::string& player, const std::string& team, const std::vector<std::string>& members,
              std::int64_t now);
    bool ChangeRole(const std::string& player, const std::string& team, const std::string& member,
                    vexa::TeamRoles role);
    bool Change(const std::string& player, const vexa::TeamDTO& sent);  // the team's name, emblem and rules
    // Invites a player to the team. If he has already asked to join, he becomes a member at once.
    bool Invite(const std::string& player, const std::string& team, const std::string& invited, std::int64_t now);
    // Asks to join a team whose leader decides. If `player` was invited, he is a member at once.
    bool Apply(const std::string& player, const std::string& team, std::int64_t now);
    // Refuses a player who has asked to join, or takes back his invitation.
    bool Decline(const std::string& player, const std::string& team, const std::string& declined);

    // The date from which the player counts for the team's boards; missing when he is no member.
    std::optional<std::int64_t> JoinedAt(const std::string& player, const std::string& team);
    // When the player last left a team; 0 when he never has.
    std::int64_t LastLeft(const std::string& player);

private:
    // In both functions, `wish` is a team as a player wants it to be. Clean drops the characters that its name and
    // description may not hold. IsSound is true when all its values are allowed.
    static vexa::TeamDTO Clean(vexa::TeamDTO wish);
    static bool IsSound(const vexa::TeamDTO& wish);
    std::optional<vexa::TeamRoles> RoleOf(const std::string& player, const std::string& team);
    bool Leads(const std::string& player, const std::string& team);  // as its leader or an admin
    // True when `player`, a leader or admin, may send `member` away. An admin may send another admin away only when
    // that admin is idle.
    bool MayKick(const std::string& player, const std::string& team, const std::string& member, std::int64_t now);
    bool IsIdle(const std::string& player, std::int64_t now);  // hasn't played for long
    bool IsInvited(const std::string& player, const std::string& team);
    bool HasAsked(const std::string& player, const std::string& team);
    // True when the player may become a member now: the team isn't full, he is in no team yet, and he has enough
    // trophies for this team.
    bool HasRoomFor(const std::string& player, const std::string& team, std::int64_t now);
    // True when players who call from the address `home` may still join without an invitation.
    bool IsOpenFrom(const std::string& home, const std::string& team, std::int64_t now);
    // Makes the player a member if HasRoomFor allows it. False when he hasn't become one.
    bool Admit(const std::string& player, const std::string& team, std::int64_t now);
    // Called when a member leaves. Sends him the rewards that he could still take from this week's boards. If he joined
    // only lately, what he has done for the boards doesn't count any more. Returns true when he has got any reward from
    // this week's boards, just now or earlier.
    bool SettleBoards(const std::string& player, const std::string& team, std::int64_t now);
    // Takes a member out of the team. When the leader goes, another member becomes the leader. When the last member
    // goes, the team is dissolved.
    void Remove(const std::string& player, const std::string& team, vexa::ChatEventType how, std::int64_t now);
    void Dissolve(const std::string& team);

    Database& _database;
    PlayerCards _cards;
    const People& _people;
    // Counts the members that each team has sent away, separately for each network address from which they had joined.
    // When a team has sent away three members from one address in a day, players from that address need an invitation
    // to join this team.
    Brake _removed{3, 86400};
};

}  // namespace server
