#pragma once

#include <vector>

#include "protocol/ChatRecords.h"
#include "social/list/TeamData.h"

namespace vexa {

// Players are given by their ids, here and below.
bool IsMember(const TeamData& team, const std::string& player);
// Empty when the player is no member.
std::optional<TeamRoles> RoleIn(const TeamData& team, const std::string& player);
// Whether the player is the team's leader or an admin. Both may let other players in.
bool Leads(const TeamData& team, const std::string& player);
// Whether somebody has come or gone since the team's record was made. Some of the events may be older than the record.
bool HaveMembersChanged(const TeamData& team, const std::vector<ChatEventDTO>& events);

// What a viewer of this role may do to another member.
TeamMemberActions ActionsOn(std::optional<TeamRoles> viewer, TeamRoles member);

// The rows of a member list, the most trophies first. With a viewer, they also say what he may do to each.
std::vector<TeamMemberData> MemberRows(const TeamData& team, const std::string& viewer = {});

// Whether the team has room and asks for no more than `trophies`. The server decides in the end.
bool CanJoin(const TeamData& team, int trophies);

// The ids of members who haven't played since that time, without the viewer and the leader.
std::vector<std::string> InactiveMembers(const TeamData& team, const std::string& viewer, std::int64_t since);

// The highest trophy requirement that a team may ask for.
int HighestTrophyRequirement();

}  // namespace vexa
