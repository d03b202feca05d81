/*
 * Answers questions about a team from its record: who belongs to it, what each member may do, who
 * can join and who has been away. The checks on membership and rights rest on RoleIn, which
 * searches the member list, and MemberRows joins them with the player records into rows for
 * display. The team is only read, so the answers are as old as the record.
 */
#include "social/list/TeamRules.h"

#include <algorithm>
#include <map>

#include "backend/GameConfig.h"
#include "core/values/Constants.h"

namespace vexa {

std::optional<TeamRoles> RoleIn(const TeamData& team, const std::string& player) {
    const auto found = std::ranges::find(team.TeamMembers, player, &TeamMemberDTO::MemberId);
    return found == team.TeamMembers.end() ? std::nullopt : std::optional(found->MemberRole);
}

bool IsMember(const TeamData& team, const std::string& player) { return RoleIn(team, player).has_value(); }

bool Leads(const TeamData& team, const std::string& player) {
    const auto role = RoleIn(team, player);
    // For a player outside the team the role is empty, which equals neither value.
    return role == TeamRoles::Leader || role == TeamRoles::Admin;
}

bool HaveMembersChanged(const TeamData& team, const std::vector<ChatEventDTO>& events) {
    // Every event other than a JOIN means that the player has left the team.
    std::map<std::string, bool> isMember;  // after his last event
    // Later events overwrite earlier ones, so the events must come oldest first. A player who
    // joined and then left ends up as false, and if the record doesn't list him either, nothing
    // has changed.
    for (const ChatEventDTO& event : events) isMember[event.Sender.SenderId] = event.Type == ChatEventType::JOIN;
    return std::ranges::any_of(isMember, [&](const auto& one) { return IsMember(team, one.first) != one.second; });
}

// The roles alone don't tell whether viewer and member are the same person: a leader would get ALL
// for himself. MemberRows therefore rules out the viewer's own row.
TeamMemberActions ActionsOn(std::optional<TeamRoles> viewer, TeamRoles member) {
    if (viewer == TeamRoles::Leader) return TeamMemberActions::ALL;
    if (viewer == TeamRoles::Admin && member == TeamRoles::Member) return TeamMemberActions::ADMIN;
    return TeamMemberActions::NONE;
}

std::vector<TeamMemberData> MemberRows(const TeamData& team, const std::string& viewer) {
    std::vector<TeamMemberData> rows(team.TeamMembers.begin(), team.TeamMembers.end());
    // A member without a player record keeps an empty name and 0 trophies.
    for (const PlayerDTO& player : team.TeamMembersExpanded)
        if (const auto row = std::ranges::find(rows, player.Id, &TeamMemberData::Id); row != rows.end())
            row->AddExpandedData(player);
    if (!viewer.empty()) {
        const auto role = RoleIn(team, viewer);
        for (TeamMemberData& row : rows)
            row.PossibleActions = row.Id == viewer ? TeamMemberActions::NONE : ActionsOn(role, row.MemberRole);
    }
    // Stable, so members with equally many trophies stay in the team's order.
    std::ranges::stable_sort(rows, std::greater(), &TeamMemberData::Trophies);
    return rows;
}

bool CanJoin(const TeamData& team, int trophies) {
    return trophies >= team.TeamSetup.TrophyRequirement && team.TeamMembers.size() < Constants::MAX_AMOUNT_TEAM_MEMBERS;
}

std::vector<std::string> InactiveMembers(const TeamData& team, const std::string& viewer, std::int64_t since) {
    std::vector<std::string> members;
    for (const PlayerDTO& player : team.TeamMembersExpanded) {
        const auto role = RoleIn(team, player.Id);
        // Without account data nothing is known about the last login, so the player isn't listed.
        // A login exactly at `since` counts as active.
        if (!player.Account || player.Account->LastLogin >= since || player.Id == viewer) continue;
        // A player record whose id isn't in the member list has no role and is skipped.
        if (role && role != TeamRoles::Leader) members.push_back(player.Id);
    }
    return members;
}

int HighestTrophyRequirement() {
    const auto& steps = GameConfig::LeagueCalculatorConfig.LeagueClimbRequisites;  // trophies for each tier
    // Takes the last step for the highest, so the steps must rise from tier to tier.
    return steps.empty() ? 0 : steps.back();
}

}  // namespace vexa
