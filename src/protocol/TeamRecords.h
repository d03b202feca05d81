#pragma once

#include <optional>
#include <string>
#include <vector>

#include "protocol/PlayerRecords.h"

namespace vexa {

enum class TeamRoles { Leader, Admin, Member };

enum class TeamAccess { Open, Request, Invite };

enum class TeamSearchTypes { CountryCode, TeamName, OpenForMe };

struct TeamMemberDTO {
    std::string MemberId;
    TeamRoles MemberRole{};
    int MemberDonations = 0;    // unused
    std::int64_t JoinDate = 0;  // unix seconds

    static void Describe(auto& type) {
        type.Field("MemberId", "MI", &TeamMemberDTO::MemberId);
        type.Field("MemberRole", "MR", &TeamMemberDTO::MemberRole);
        type.Field("MemberDonations", "MD", &TeamMemberDTO::MemberDonations);
        type.Field("JoinDate", "JD", &TeamMemberDTO::JoinDate);
    }
};

struct TeamSetupDTO {
    TeamAccess AccessLevel{};
    int TrophyRequirement = 0;  // trophies needed to join

    static void Describe(auto& type) {
        type.Field("AccessLevel", "A", &TeamSetupDTO::AccessLevel);
        type.Field("TrophyRequirement", "R", &TeamSetupDTO::TrophyRequirement);
    }
};

// A player who asks to join.
struct TeamMemberRequestDTO {
    std::string RequesterId;
    std::string RequesterName;
    int RequesterTrophies = 0;

    static void Describe(auto& type) {
        type.Field("RequesterId", "RI", &TeamMemberRequestDTO::RequesterId);
        type.Field("RequesterName", "RN", &TeamMemberRequestDTO::RequesterName);
        type.Field("RequesterTrophies", "RT", &TeamMemberRequestDTO::RequesterTrophies);
    }
};

// What one member has done for a task.
struct TeamBoardTaskParticipantDTO {
    std::string Id;
    bool RewardClaimed = false;
    double Amount = 0;

    static void Describe(auto& type) {
        type.Field("Id", "ID", &TeamBoardTaskParticipantDTO::Id);
        type.Field("RewardClaimed", "CR", &TeamBoardTaskParticipantDTO::RewardClaimed);
        type.Field("Amount", "A", &TeamBoardTaskParticipantDTO::Amount);
    }
};

// A task that the members do together.
struct TeamBoardTaskDTO {
    std::string Id;
    bool Completed = false;
    double Amount = 0;    // what all members together have done
    int Requirement = 0;  // the amount that completes it
    std::vector<TeamBoardTaskParticipantDTO> Participants;

    static void Describe(auto& type) {
        type.Field("Id", "ID", &TeamBoardTaskDTO::Id);
        type.Field("Completed", "C", &TeamBoardTaskDTO::Completed);
        type.Field("Amount", "A", &TeamBoardTaskDTO::Amount);
        type.Field("Requirement", "R", &TeamBoardTaskDTO::Requirement);
        type.Field("Participants", "P", &TeamBoardTaskDTO::Participants);
    }
};

struct TeamBoardDTO {
    bool Completed = false;
    std::vector<std::string> BoardClaimants;  // players who took the board's reward
    std::vector<TeamBoardTaskDTO> Tasks;

    static void Describe(auto& type) {
        type.Field("Completed", "C", &TeamBoardDTO::Completed);
        type.Field("BoardClaimants", "BCC", &TeamBoardDTO::BoardClaimants);
        type.Field("Tasks", "T", &TeamBoardDTO::Tasks);
    }
};

// A team's boards of this week.
struct TeamCollaborationDTO {
    int ActiveBoardIndex = 0;    // the first board that isn't completed; the last board when all are
    int TeamBoardTier = 0;       // how hard the boards are, and how well they pay
    int BoardsCleared = 0;       // how many of this week's boards are completed
    std::int64_t ResetDate = 0;  // when the week ends, in unix seconds
    std::vector<TeamBoardDTO> Boards;

    static void Describe(auto& type) {
        type.Field("ActiveBoardIndex", "ABI", &TeamCollaborationDTO::ActiveBoardIndex);
        type.Field("TeamBoardTier", "TBT", &TeamCollaborationDTO::TeamBoardTier);
        type.Field("BoardsCleared", "BC", &TeamCollaborationDTO::BoardsCleared);
        type.Field("ResetDate", "RD", &TeamCollaborationDTO::ResetDate);
        type.Field("Boards", "B", &TeamCollaborationDTO::Boards);
    }
};

// A team. In a list of teams, the optional fields are empty. A player who looks at a single team also gets its
// TeamMembersExpanded. Only members of the team get its TeamMemberRequests and TeamCollaboration.
struct TeamDTO {
    std::string _id;
    std::string TeamName;
    std::string TeamDescription;
    std::string CountryCode;
    std::string TeamEmblem;
    int TeamTrophies = 0;
    TeamSetupDTO TeamSetup;
    std::vector<TeamMemberDTO> TeamMembers;
    std::optional<std::vector<TeamMemberRequestDTO>> TeamMemberRequests;
    std::optional<std::vector<PlayerDTO>> TeamMembersExpanded;  // the members' player records
    std::optional<std::vector<std::string>> BannedMembersIds;   // unused
    int TeamChestWins = 0;                                      // unused
    std::optional<TeamCollaborationDTO> TeamCollaboration;

    static void Describe(auto& type) {
        type.Field("_id", &TeamDTO::_id);
        type.Field("TeamName", "TN", &TeamDTO::TeamName);
        type.Field("TeamDescription", "TD", &TeamDTO::TeamDescription);
        type.Field("CountryCode", "CC", &TeamDTO::CountryCode);
        type.Field("TeamEmblem", "TE", &TeamDTO::TeamEmblem);
        type.Field("TeamTrophies", "TT", &TeamDTO::TeamTrophies);
        type.Field("TeamSetup", "TS", &TeamDTO::TeamSetup);
        type.Field("TeamMembers", "TM", &TeamDTO::TeamMembers);
        type.Field("TeamMemberRequests", "PMR", &TeamDTO::TeamMemberRequests);
        type.Field("TeamMembersExpanded", "TME", &TeamDTO::TeamMembersExpanded);
        type.Field("BannedMembersIds", "BM", &TeamDTO::BannedMembersIds);
        type.Field("TeamChestWins", "TCW", &TeamDTO::TeamChestWins);
        type.Field("TeamCollaboration", "TC", &TeamDTO::TeamCollaboration);
    }
};

struct TeamSearchFilter {
    TeamSearchTypes Type{};
    int PlayerTrophies = 0;
    int Limit = 0;
    int SkipAmount = 0;
    std::string TeamName;
    std::string CountryCode;

    static void Describe(auto& type) {
        type.Field("Type", "T", &TeamSearchFilter::Type);
        type.Field("PlayerTrophies", "PT", &TeamSearchFilter::PlayerTrophies);
        type.Field("Limit", "L", &TeamSearchFilter::Limit);
        type.Field("SkipAmount", "S", &TeamSearchFilter::SkipAmount);
        type.Field("TeamName", "TN", &TeamSearchFilter::TeamName);
        type.Field("CountryCode", "CC", &TeamSearchFilter::CountryCode);
    }
};

// One page of teams.
struct TeamWrapperDTO {
    bool ThereIsMore = false;
    std::vector<TeamDTO> Teams;

    static void Describe(auto& type) {
        type.Field("ThereIsMore", "TIM", &TeamWrapperDTO::ThereIsMore);
        type.Field("Teams", "T", &TeamWrapperDTO::Teams);
    }
};

struct TaskProgressUpdateDTO {
    std::string Id;
    double Amount = 0;  // progress to add

    static void Describe(auto& type) {
        type.Field("Id", "ID", &TaskProgressUpdateDTO::Id);
        type.Field("Amount", "A", &TaskProgressUpdateDTO::Amount);
    }
};

// What a member has done for his team's tasks since his last message.
struct TeamBoardTaskUpdateWrapper {
    std::string PlayerId;
    std::string TeamId;
    std::vector<TaskProgressUpdateDTO> Tasks;
    std::string Id;  // the id of this message, by which the server counts it only once even if it is sent twice

    static void Describe(auto& type) {
        type.Field("Id", "_id", &TeamBoardTaskUpdateWrapper::Id);
        type.Field("PlayerId", "PI", &TeamBoardTaskUpdateWrapper::PlayerId);
        type.Field("TeamId", "TI", &TeamBoardTaskUpdateWrapper::TeamId);
        type.Field("Tasks", "T", &TeamBoardTaskUpdateWrapper::Tasks);
    }
};

// The body of a call that makes a team or changes a member: T is the record of the team or the member.
template <class T>
struct TeamSendData {
    std::optional<std::string> PlayerId;
    std::optional<std::string> TeamId;
    T Data;

    static void Describe(auto& type) {
        type.Field("PlayerId", "PI", &TeamSendData::PlayerId);
        type.Field("TeamId", "TI", &TeamSendData::TeamId);
        type.Field("Data", "M", &TeamSendData::Data);
    }
};

}  // namespace vexa
