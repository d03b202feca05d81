#pragma once

#include <map>

#include "protocol/TeamRecords.h"

namespace vexa {

// The player's work for his team's boards in one week, as far as the server hasn't confirmed it yet. The device keeps
// this work, so that the next start of the game can still send it.
struct TeamWork {
    std::string Player, Team;
    std::int64_t Week = 0;                  // when the week ends, in unix seconds
    std::map<std::string, double> Counted;  // amounts by the task's id, not sent to the server yet
    TeamBoardTaskUpdateWrapper OnTheWay;    // sent to the server, but not answered yet

    bool IsNone() const { return Counted.empty() && OnTheWay.Tasks.empty(); }
    bool IsForSameBoards(const TeamWork& other) const {
        return Player == other.Player && Team == other.Team && Week == other.Week;
    }

    // Empty when the device keeps no work, or the work can't be read.
    static TeamWork Read();
    // Stores this work on the device, in place of the work stored before. If this work is empty, nothing stays stored.
    void Keep() const;

    static void Describe(auto& type) {
        type.Field("Player", &TeamWork::Player);
        type.Field("Team", &TeamWork::Team);
        type.Field("Week", &TeamWork::Week);
        type.Field("Counted", &TeamWork::Counted);
        type.Field("OnTheWay", &TeamWork::OnTheWay);
    }
};

}  // namespace vexa
