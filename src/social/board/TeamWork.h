#pragma once

#include <map>

#include "protocol/TeamRecords.h"

namespace vexa {

// What the player has done for his team's boards in one week, as far as the server may not know of it yet. The device
// keeps it for the next start.
struct TeamWork {
    std::string Player, Team;
    std::int64_t Week = 0;                  // when the week ends
    std::map<std::string, double> Counted;  // by task, not told yet
    TeamBoardTaskUpdateWrapper OnTheWay;    // told, not answered yet

    bool IsNone() const { return Counted.empty() && OnTheWay.Tasks.empty(); }
    bool IsForSameBoards(const TeamWork& other) const {
        return Player == other.Player && Team == other.Team && Week == other.Week;
    }

    // Empty when the device keeps no work, or the work can't be read.
    static TeamWork Read();
    void Keep() const;  // empty work takes the place of what was kept

    static void Describe(auto& type) {
        type.Field("Player", &TeamWork::Player);
        type.Field("Team", &TeamWork::Team);
        type.Field("Week", &TeamWork::Week);
        type.Field("Counted", &TeamWork::Counted);
        type.Field("OnTheWay", &TeamWork::OnTheWay);
    }
};

}  // namespace vexa
