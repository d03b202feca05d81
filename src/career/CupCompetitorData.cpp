#include "career/CupCompetitorData.h"

#include <tuple>

namespace vexa {

CupCompetitorData::CupCompetitorData(const OpponentData& opponent, int cupTrophies)
    : CompetitorData(opponent), CupTrophies(cupTrophies) {}

CupCompetitorData::CupCompetitorData(const OpponentData& opponent, const PlayerLapTimes* lapTimes)
    : CompetitorData(opponent, lapTimes) {}

CupCompetitorData::CupCompetitorData(const PlayerData& player, int cupTrophies, float totalTime)
    : CompetitorData(player, totalTime), CupTrophies(cupTrophies) {
    SortingPriority = PlayersPriority;  // above others with as many trophies
}

// Below 0 when A stands above B.
static int Compare(int trophiesA, int priorityA, int trophiesB, int priorityB) {
    const auto a = std::tie(trophiesA, priorityA), b = std::tie(trophiesB, priorityB);
    return a == b ? 0 : a > b ? -1 : 1;
}

int CupCompetitorDataComparer::Compare(const CupCompetitorData& a, const CupCompetitorData& b) {
    return vexa::Compare(a.CupTrophies, a.SortingPriority, b.CupTrophies, b.SortingPriority);
}

// "Total" means the car's trophies, not those of one cup.
int TotalTrophyComparer::Compare(const CupCompetitorData& a, const CupCompetitorData& b) {
    return vexa::Compare(a.CarTrophies, a.SortingPriority, b.CarTrophies, b.SortingPriority);
}

}  // namespace vexa
