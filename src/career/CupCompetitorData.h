#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "career/CompetitorData.h"

namespace vexa {

// What has become of a driver in an online race.
enum class RaceEnd : std::uint8_t {
    Home,  // he has reached the finish
    StillRacing,
    NotHome,  // the race was over before he reached the finish
    Left,     // he has left the race
};

// A row of a cup's standings or of a race's results.
struct CupCompetitorData : CompetitorData {
    static constexpr int PlayersPriority = 1;  // the player's SortingPriority: above others with as many trophies

    int CupTrophies = 0;  // won in this cup; in an online race, which has no cup, equal to CarTrophies
    int CarTrophies = 0;  // won with his car before this cup or online race; 0 in the results of a career race
    // CarTrophies + CupTrophies at the end of the previous cup; -1 when the driver wasn't in that cup. Where possible,
    // an opponent's CarTrophies are set to this number, so that they don't jump from one cup to the next.
    int KeptTrophies = -1;
    int TrophyGain = 0;           // in the last race
    RaceEnd End = RaceEnd::Home;  // only in the results of an online race

    CupCompetitorData() = default;
    explicit CupCompetitorData(const OpponentData& opponent, int cupTrophies = 0);
    CupCompetitorData(const OpponentData& opponent, const PlayerLapTimes* lapTimes);
    explicit CupCompetitorData(const PlayerData& player, int cupTrophies = 0, float totalTime = 0);

    std::shared_ptr<CupCompetitorData> ShallowCopy() const { return std::make_shared<CupCompetitorData>(*this); }

    static void Describe(auto& type) {
        CompetitorData::Describe(type);
        type.Field("CupTrophies", &CupCompetitorData::CupTrophies);
        type.Field("CarTrophies", &CupCompetitorData::CarTrophies);
        type.Field("KeptTrophies", &CupCompetitorData::KeptTrophies);
        type.Field("TrophyGain", &CupCompetitorData::TrophyGain);
    }
};

using CupRows = std::vector<std::shared_ptr<CupCompetitorData>>;

// Most cup trophies first.
struct CupCompetitorDataComparer {
    static int Compare(const CupCompetitorData& a, const CupCompetitorData& b);
};

// Most car trophies first.
struct TotalTrophyComparer {
    static int Compare(const CupCompetitorData& a, const CupCompetitorData& b);
};

template <class Comparer>
void SortRows(CupRows& rows) {
    std::sort(rows.begin(), rows.end(), [](const auto& a, const auto& b) { return Comparer::Compare(*a, *b) < 0; });
}

}  // namespace vexa
