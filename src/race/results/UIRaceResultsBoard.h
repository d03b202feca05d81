#pragma once

#include "core/widgets/UICollection.h"
#include "race/results/UICompetitorItem.h"

namespace vexa {

// The list of those who raced, in order.
class UIRaceResultsBoard : public UICollection {
public:
    RaceResultType LeaderboardType = RaceResultType::CupRaceResult;
    std::string inspUILeaderboardItem;  // template of a row

    using UICollection::Initialize;
    void Initialize(const CupRows& competitors, bool displayImmediatly);
    void Initialize(const std::vector<std::shared_ptr<OpponentData>>& competitors, bool displayImmediatly);
    // Only the rows that show something new turn round.
    void Update(const CupRows& competitors);
    // Adds a row at the end, and shows it.
    void AddItemAndUpdate(std::shared_ptr<CupCompetitorData> cupCompetitorData);
    // All rows close at the same time, then open one after the other with the new list.
    void RefreshLeaderboard(const CupRows& competitors, RaceResultType resultsType);
    void RunCompetitorTrophiesProgression();
    // Puts all that still moves to its place.
    void EndMotion();

    static void Describe(auto& type) {
        type.Field("LeaderboardType", &UIRaceResultsBoard::LeaderboardType);
        type.Field("inspUILeaderboardItem", &UIRaceResultsBoard::inspUILeaderboardItem);
    }

private:
    UICompetitorItem& MakeRow();
    void Fill(UICompetitorItem& row, const CupCompetitorData& competitor, RaceResultType type, int index) const;

    CupRows _competitors;
};

}  // namespace vexa
