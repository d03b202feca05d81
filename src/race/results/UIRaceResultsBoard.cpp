#include "race/results/UIRaceResultsBoard.h"

#include "career/OpponentData.h"
#include "career/RaceSettlement.h"
#include "engine/scene/Make.h"
#include "player/record/PlayerData.h"

namespace vexa {

static RegisterComponent<UIRaceResultsBoard> registered("UIRaceResultsBoard");

static bool IsPlayer(const std::string& id) { return PlayerData::Self && PlayerData::Self->Profile.Id == id; }

UICompetitorItem& UIRaceResultsBoard::MakeRow() {
    auto& row = Make<UICompetitorItem>(inspUILeaderboardItem, &Owner());
    row.Hide(0);
    AddItem(row);
    return row;
}

void UIRaceResultsBoard::Fill(UICompetitorItem& row, const CupCompetitorData& competitor, RaceResultType type,
                              int index) const {
    const bool wasAlone = _competitors.size() == 1;
    const int position = wasAlone ? RaceSettlement::NoPlace : index;
    row.OnCreation(competitor, type, position, competitor.TrophyGain, IsPlayer(competitor.UserID));
    const bool hasFinished = competitor.End == RaceEnd::Home;
    if (type == RaceResultType::MultiplayerResult && !hasFinished) return row.ShowWithoutTime(competitor.End);
    // ShowTime shows a driver's gap to the winner's time. In the winner's own row it shows his whole time, because
    // there `winnersTime` is 0.
    const bool isWinner = index == 0;
    const float winnersTime = isWinner ? 0 : _competitors.front()->TotalTime;
    const bool showsTimes = type != RaceResultType::CupStandings;
    constexpr float NoTime = 0;  // for which ShowTime shows nothing
    row.ShowTime(showsTimes ? competitor.TotalTime : NoTime, winnersTime);
}

// The delays of a list that is displayed immediately, in seconds. All its rows appear together.
static constexpr float BeforeRows = 0.1f, BetweenRows = 0;

void UIRaceResultsBoard::Initialize(const CupRows& competitors, bool displayImmediatly) {
    _competitors = competitors;
    ClearAndDestroyCollectionItems();
    int index = 0;
    for (const auto& competitor : competitors) Fill(MakeRow(), *competitor, LeaderboardType, index++);
    if (displayImmediatly) Display(BeforeRows, BetweenRows);
}

// Shows the best laps in an event. This list never changes while it is shown, so it needs no `_competitors`.
void UIRaceResultsBoard::Initialize(const std::vector<std::shared_ptr<OpponentData>>& competitors,
                                    bool displayImmediatly) {
    ClearAndDestroyCollectionItems();
    for (const auto& competitor : competitors)
        MakeRow().OnCreation(*competitor, LeaderboardType, competitor->EventPosition, IsPlayer(competitor->UserId));
    if (displayImmediatly) Display(BeforeRows, BetweenRows);
}

static constexpr float Turn = 0.15f;  // seconds from the closing of a row to its opening

void UIRaceResultsBoard::TurnRound(UICompetitorItem& row, std::shared_ptr<CupCompetitorData> competitor,
                                   RaceResultType type, std::size_t index, float opensAfter) {
    constexpr bool open = true, closed = false;
    row.Flip(closed, 0).OnComplete([this, item = &row, competitor = std::move(competitor), type, index] {
        Fill(*item, *competitor, type, static_cast<int>(index));
    });
    row.Flip(open, opensAfter);
}

void UIRaceResultsBoard::Update(const CupRows& competitors) {
    constexpr bool displayImmediately = true;
    if (competitors.size() < _competitors.size()) return Initialize(competitors, displayImmediately);
    for (std::size_t i = 0; i < _competitors.size(); ++i) {
        const auto before = _competitors[i], now = competitors[i];
        _competitors[i] = now;
        const bool isSame =
            now->UserID == before->UserID && now->TotalTime == before->TotalTime && now->End == before->End;
        auto* row = dynamic_cast<UICompetitorItem*>(Items[i].Get());
        if (row && !isSame) TurnRound(*row, now, LeaderboardType, i, Turn);
    }
    for (std::size_t i = _competitors.size(); i < competitors.size(); ++i) AddItemAndUpdate(competitors[i]);
}

void UIRaceResultsBoard::AddItemAndUpdate(std::shared_ptr<CupCompetitorData> cupCompetitorData) {
    _competitors.push_back(std::move(cupCompetitorData));
    UICompetitorItem& row = MakeRow();
    Fill(row, *_competitors.back(), LeaderboardType, static_cast<int>(std::ssize(_competitors)) - 1);
    row.Show(/*delay=*/0.2f);
}

void UIRaceResultsBoard::RefreshLeaderboard(const CupRows& competitors, RaceResultType resultsType) {
    _competitors = competitors;
    for (std::size_t i = 0; i < std::min(Items.size(), competitors.size()); ++i) {
        // All rows close at the same time, so that nobody is seen in the old list and in the new one. They open one
        // after the other.
        const float opensAfter = static_cast<float>(i + 1) * Turn;
        auto* row = dynamic_cast<UICompetitorItem*>(Items[i].Get());
        if (row) TurnRound(*row, competitors[i], resultsType, i, opensAfter);
    }
}

void UIRaceResultsBoard::RunCompetitorTrophiesProgression() {
    constexpr float Seconds = 1;
    for (const auto& item : Items)
        if (auto* row = dynamic_cast<UICompetitorItem*>(item.Get())) row->RunProjectedCupTrophiesProgression(Seconds);
}

void UIRaceResultsBoard::EndMotion() {
    StopAllRoutines();
    ShowItems(0);
    for (const auto& item : Items)
        if (auto* row = dynamic_cast<UICompetitorItem*>(item.Get())) row->EndMotion();
}

}  // namespace vexa
