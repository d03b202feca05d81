#pragma once

#include <string>
#include <vector>

#include "protocol/PlayerRecords.h"

namespace vexa {

// The server's answer to a call that asks for no data, but for a change. The server declines when the change isn't
// possible, as when a player wants to join a team that has just become full.
struct ServerMessageDTO {
    static constexpr const char* Done = "ok";
    static constexpr const char* Declined = "declined";

    std::string Message;
    bool IsDone() const { return Message == Done; }

    static void Describe(auto& type) { type.Field("Message", "M", &ServerMessageDTO::Message); }
};

// Players with about as many trophies as the caller. The server puts all of them into NewRivals, and leaves the other
// three lists empty.
struct RivalDTO {
    std::vector<PlayerDTO> OldRivals;
    std::vector<PlayerDTO> NewRivals;
    std::vector<PlayerDTO> PromotedRivals;
    std::vector<PlayerDTO> DemotedRivals;

    static void Describe(auto& type) {
        type.Field("OldRivals", "oldRivals", &RivalDTO::OldRivals);
        type.Field("NewRivals", "newRivals", &RivalDTO::NewRivals);
        type.Field("PromotedRivals", "promotedRivals", &RivalDTO::PromotedRivals);
        type.Field("DemotedRivals", "demotedRivals", &RivalDTO::DemotedRivals);
    }
};

// An invitation to be friends.
struct FriendDTO {
    std::string InviterId;
    int InvitedFriendId = 0;  // the short number that players tell each other

    static void Describe(auto& type) {
        type.Field("InviterId", "II", &FriendDTO::InviterId);
        type.Field("InvitedFriendId", "FI", &FriendDTO::InvitedFriendId);
    }
};

// The player's friends, and the players that have invited him.
struct FriendsDTO {
    std::vector<PlayerDTO> Friends;
    std::vector<PlayerDTO> Inviting;  // they wait for his answer

    static void Describe(auto& type) {
        type.Field("Friends", "F", &FriendsDTO::Friends);
        type.Field("Inviting", "I", &FriendsDTO::Inviting);
    }
};

enum class ReportType { TRACK, BUG, PLAYER };

struct ReportDTO {
    ReportType T{};
    std::string ReporterId;
    std::string ReportData;

    // The text of a report, which is the same for all types so far.
    static std::string ReportBuilder(ReportType, std::string report) { return report; }

    static void Describe(auto& type) {
        type.Field("T", &ReportDTO::T);
        type.Field("ReporterId", "RI", &ReportDTO::ReporterId);
        type.Field("ReportData", "RD", &ReportDTO::ReportData);
    }
};

}  // namespace vexa
