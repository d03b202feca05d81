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
    // Makes all rows anew. They stay hidden until Display is called, unless `displayImmediatly` is true.
    void Initialize(const CupRows& competitors, bool displayImmediatly);
    void Initialize(const std::vector<std::shared_ptr<OpponentData>>& competitors, bool displayImmediatly);
    // Shows newer results. A row turns round if another driver is on it now, or if the driver's time or his `End` (such
    // as StillRacing) has changed. All other rows stay as they are.
    void Update(const CupRows& competitors);
    // Adds a row at the end, and shows it.
    void AddItemAndUpdate(std::shared_ptr<CupCompetitorData> cupCompetitorData);
    // Shows another list in the same rows. All of them turn round.
    void RefreshLeaderboard(const CupRows& competitors, RaceResultType resultsType);
    // In each row, the number of trophies runs to its new value within a second, while the number that the competitor
    // has won or lost runs to 0.
    void RunCompetitorTrophiesProgression();
    // Ends all animations: rows that are still moving jump to their places.
    void EndMotion();

    static void Describe(auto& type) {
        type.Field("LeaderboardType", &UIRaceResultsBoard::LeaderboardType);
        type.Field("inspUILeaderboardItem", &UIRaceResultsBoard::inspUILeaderboardItem);
    }

private:
    UICompetitorItem& MakeRow();
    void Fill(UICompetitorItem& row, const CupCompetitorData& competitor, RaceResultType type, int index) const;
    // The row closes, is filled with the competitor, and opens again `opensAfter` seconds from now.
    void TurnRound(UICompetitorItem& row, std::shared_ptr<CupCompetitorData> competitor, RaceResultType type,
                   std::size_t index, float opensAfter);

    CupRows _competitors;  // whom the rows show, from the first place on
};

}  // namespace vexa
