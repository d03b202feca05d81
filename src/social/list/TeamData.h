#pragma once

#include <functional>

#include "core/widgets/ItemDataBaseModel.h"
#include "player/PlayerItemData.h"
#include "protocol/TeamRecords.h"

namespace vexa {

// A team as lists and pages show it.
struct TeamData : ItemDataBaseModel {
    std::string TeamName, TeamDescription, CountryCode, TeamEmblem;
    int TeamTrophies = 0;
    TeamSetupDTO TeamSetup;
    std::vector<TeamMemberDTO> TeamMembers;
    std::vector<TeamMemberRequestDTO> TeamMemberRequests;
    std::vector<PlayerDTO> TeamMembersExpanded;  // the members' player records
    std::vector<std::string> BannedMembersIds;
    std::optional<TeamCollaborationDTO> TeamCollaborationInfo;  // this week's boards, with tasks for the whole team

    TeamData() = default;
    explicit TeamData(const TeamDTO& record)
        : TeamName(record.TeamName),
          TeamDescription(record.TeamDescription),
          CountryCode(record.CountryCode),
          TeamEmblem(record.TeamEmblem),
          TeamTrophies(record.TeamTrophies),
          TeamSetup(record.TeamSetup),
          TeamMembers(record.TeamMembers),
          TeamMemberRequests(record.TeamMemberRequests.value_or(std::vector<TeamMemberRequestDTO>())),
          TeamMembersExpanded(record.TeamMembersExpanded.value_or(std::vector<PlayerDTO>())),
          BannedMembersIds(record.BannedMembersIds.value_or(std::vector<std::string>())),
          TeamCollaborationInfo(record.TeamCollaboration) {
        Id = record._id;
    }
};

// What the player may do to another member of his team.
enum class TeamMemberActions {
    NONE,
    ALL,    // what a leader may do: kick, promote and demote
    ADMIN,  // what an admin may do: kick
};

struct TeamMemberData : ItemDataBaseModel {
    TeamRoles MemberRole = TeamRoles::Member;
    int MemberDonations = 0;
    int Trophies = 0;
    int LeagueTier = 0;
    std::string Name, Avatar, CountryCode;
    bool VIP = false;
    TeamMemberActions PossibleActions = TeamMemberActions::NONE;

    TeamMemberData() = default;
    explicit TeamMemberData(const TeamMemberDTO& member)
        : MemberRole(member.MemberRole), MemberDonations(member.MemberDonations) {
        Id = member.MemberId;
    }
    // Adds what only the member's player record tells.
    void AddExpandedData(const PlayerDTO& player) {
        const PlayerItemData shown(player);
        Trophies = shown.Trophies;
        LeagueTier = shown.LeagueTier;
        Name = shown.Name;
        Avatar = shown.Avatar;
        CountryCode = shown.CountryCode;
        VIP = shown.VIP;
    }
};

// Somebody's best lap in an event.
struct GhostPlayerItemData : PlayerItemData {
    using PlayerItemData::PlayerItemData;
    float Time = 0;  // seconds; 0 without a lap
    int EventPlacement = 0;
    int PoolSize = 0;  // how many drivers took part
};

// A player about whom something can be decided, by one or two buttons in his row.
struct PlayerChoiceData : PlayerItemData {
    using PlayerItemData::PlayerItemData;
    struct Choice {
        std::string Label;  // a text term; without one there is no button
        std::function<void()> Do;
    };
    std::string Note;  // stands below his name
    Choice Yes, No;
};

}  // namespace vexa
