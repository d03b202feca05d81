#include "race/rules/SettleRace.h"

#include <algorithm>

#include "career/CupManager.h"
#include "career/RacePay.h"
#include "career/RankingSystem.h"
#include "core/ports/Ads.h"
#include "core/ports/Teams.h"
#include "core/values/Gval.h"
#include "engine/base/Require.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"
#include "race/drivers/OpponentCar.h"
#include "race/drivers/RivalPace.h"
#include "race/rules/RaceCollectibles.h"
#include "race/rules/SetUpRace.h"

namespace vexa {

static int CupTrophiesOf(const std::string& userId) {
    const auto row = CupManager::Instance().GetCupCompetitor(userId);
    return row ? row->CupTrophies : 0;
}

// The rating of a race compares the drivers' CarTrophies. In a career race these stay 0 for everybody, so that only the
// places count. Online, they are the trophies that a driver has won with his car.
static std::shared_ptr<CupCompetitorData> RowOf(const OpponentData& opponent, bool isOnline) {
    auto row = std::make_shared<CupCompetitorData>(opponent, CupTrophiesOf(opponent.UserId));
    if (isOnline) row->CupTrophies = row->CarTrophies = opponent.CarTrophies;
    return row;
}

static std::shared_ptr<CupCompetitorData> RowOfPlayer(const RaceObject& race, bool isOnline) {
    // The pay changes the trophies in the player's record. So a paid race keeps his row from before the pay.
    const auto& settled = race.Results.Settlement;
    const bool hasKeptRow = settled && !settled->Results.empty();
    if (hasKeptRow)
        return std::make_shared<CupCompetitorData>(*settled->Results[static_cast<std::size_t>(settled->PlayersPlace)]);
    auto row = std::make_shared<CupCompetitorData>(*PlayerData::Self, CupTrophiesOf(PlayerData::Self->Profile.Id));
    if (isOnline) row->CupTrophies = row->CarTrophies = PlayerData::Self->ActiveCarTrophies();
    return row;
}

void CalculateTrophyGains(const CupRows& results) {
    std::vector<RankingSystem::Player> players;
    int position = 0;
    for (const auto& row : results) players.emplace_back(row->UserID, row->CarTrophies, ++position);
    for (std::size_t i = 0; i < results.size(); ++i) {
        // On a copy: everybody is rated by the scores from before the race.
        RankingSystem::Player rated = players[i];
        RankingSystem::RankingCalculator::CalculateTrophies(rated, players);
        results[i]->TrophyGain = static_cast<int>(rated.RatingChange);
    }
}

// A rival who still drives when the player finishes is as far behind him as the list of places showed last.
static float TimeOf(const RaceObject& race, const PlayerLapTimes& lapTimes) {
    if (lapTimes.LapsFinished()) return lapTimes.TotalTime();
    const auto player = race.Results.LapTimesOf(*race.Player.PlayerCar);
    const bool isOnline = race.BaseData.RaceType == RaceType::Multiplayer;
    const bool hasCrossedStart = lapTimes.Competitor()->Driven > 0;
    const bool isGapKnown = !isOnline && player->LapsFinished() && hasCrossedStart;
    if (!isGapKnown) return CompetitorData::NotFinished;
    return player->TotalTime() + std::max(lapTimes.BehindPlayer, 0.0f);
}

// How an online race has ended for a driver. Returns `ifOnTheRoad` when he has neither finished nor left.
static RaceEnd EndOf(const PlayerLapTimes& lapTimes, RaceEnd ifOnTheRoad) {
    // LapsFinished doesn't tell this: when an online race is over, it is true for all cars.
    const bool hasFinished = lapTimes.TotalTime() < CompetitorData::NotFinished;
    if (hasFinished) return RaceEnd::Home;
    const bool hasLeft = !lapTimes.Competitor()->Owner().IsActive();
    return hasLeft ? RaceEnd::Left : ifOnTheRoad;
}

CupRows RateRace(const RaceObject& race, bool withThoseOnTheRoad) {
    const bool isOnline = race.BaseData.RaceType == RaceType::Multiplayer;
    // When an online race ends, all cars get a final position, also those that haven't finished.
    auto order = race.Results.FinalPositions;
    const std::size_t placed = order.size();  // the first cars in `order` are those with a final position
    // The other cars follow. They are always rated, too, because what a car gains depends on all cars.
    if (race.Results.LapTimes)
        for (const auto& lapTimes : *race.Results.LapTimes)
            if (std::ranges::find(order, lapTimes) == order.end()) order.push_back(lapTimes);
    if (withThoseOnTheRoad) {  // cars that have left the race come last
        const auto isThere = [](const auto& lapTimes) { return lapTimes->Competitor()->Owner().IsActive(); };
        std::stable_partition(order.begin() + static_cast<std::ptrdiff_t>(placed), order.end(), isThere);
    }
    // A list with the cars on the road is shown while the race goes on. Any other list counts as final.
    const RaceEnd endOnTheRoad = withThoseOnTheRoad ? RaceEnd::StillRacing : RaceEnd::NotHome;
    CupRows rows;
    for (const auto& lapTimes : order) {
        const CarBaseData* car = lapTimes->Competitor();
        if (const auto* opponent = dynamic_cast<const OpponentCar*>(car))
            rows.push_back(RowOf(*opponent->Data, isOnline));
        else if (dynamic_cast<const PlayerCar*>(car))
            rows.push_back(RowOfPlayer(race, isOnline));
        else
            continue;
        rows.back()->TotalTime = TimeOf(race, *lapTimes);
        if (isOnline) rows.back()->End = EndOf(*lapTimes, endOnTheRoad);
    }
    CalculateTrophyGains(rows);
    for (const auto& row : rows)
        if (row->End == RaceEnd::Left) row->TrophyGain = 0;  // a driver who has left is shown without a gain
    if (!withThoseOnTheRoad) rows.resize(std::min(placed, rows.size()));
    return rows;
}

// Each ghost has the time that it was recorded with. Nobody gains trophies by them.
static CupRows RankGhosts(const RaceObject& race) {
    const float own = race.Results.LapTimesOf(*race.Player.PlayerCar)->TotalTime();
    CupRows rows{
        std::make_shared<CupCompetitorData>(*PlayerData::Self, CupTrophiesOf(PlayerData::Self->Profile.Id), own)};
    for (const auto& ghost : race.BaseData.Opponents) {
        rows.push_back(std::make_shared<CupCompetitorData>(*ghost, CupTrophiesOf(ghost->UserId)));
        rows.back()->TotalTime = ghost->Time > 0 ? ghost->Time : CompetitorData::NotFinished;
    }
    std::ranges::stable_sort(rows, {}, [](const auto& row) { return row->TotalTime; });
    return rows;
}

// A driver's place, counted from 0. Only called for the player, who always has a row.
static int PlaceOf(const std::string& userId, const CupRows& rows) {
    const auto found = std::ranges::find(rows, userId, [](const auto& row) { return row->UserID; });
    return found == rows.end() ? 0 : static_cast<int>(found - rows.begin());
}

static std::vector<Currency> PickedCoins() {
    const auto* collectibles = World::Instance().FindFirst<RaceCollectibles>(InactiveToo);
    return collectibles ? collectibles->PickedCurrencies : std::vector<Currency>();
}

static RacePay PayOf(const RaceObject& race, const CupRows& results, int place) {
    return {.Place = place,
            .CarsBehind = static_cast<int>(results.size()) - place - 1,
            .Time = race.Results.LapTimesOf(*race.Player.PlayerCar)->TotalTime(),
            .Trophies = results[static_cast<std::size_t>(place)]->TrophyGain,
            .Coins = PickedCoins()};
}

static std::vector<RewardDataDTO> ListRewards(const std::vector<Currency>& pickedUp, const CupReward& reward,
                                              bool withFirstChest) {
    std::vector<RewardDataDTO> rewards{{"trophies", RewardType::Trophies, reward.Trophies}};
    if (withFirstChest) rewards.push_back({"dcGold", RewardType::Chest, 1});
    if (reward.Cards > 0) rewards.push_back({reward.CardsOf, RewardType::CardDrop, reward.Cards});
    if (reward.ChestPoints > 0)
        rewards.push_back({"silverChestPoints", RewardType::SilverChestPoints, reward.ChestPoints});
    // A beginner hears nothing of events yet.
    if (reward.MilestonePoints > 0 && StatsManager::Instance().IsCompleted(StatIds::TUTORIAL_CHEST_OPENING_COMPLETE))
        rewards.push_back({"eventMilestonePoints", RewardType::EventMilestonePoints, reward.MilestonePoints});
    for (const Currency& picked : pickedUp)
        if (picked.Amount > 0) rewards.push_back({picked.Id, RewardType::Currency, picked.Amount});
    return rewards;
}

// True when the menu is about to give the player his first crate, with which he learns how one is opened. The results
// already name it among his winnings.
static bool IsFirstChestDue() {
    const StatsManager& stats = StatsManager::Instance();
    return stats.IsCompleted(StatIds::TUTORIAL_QUICK_RACE_COMPLETE) &&
           !stats.IsCompleted(StatIds::TUTORIAL_CHEST_OPENING_COMPLETE) &&
           PlayerData::Self->Wallet.LootBoxData.GoldChestsUnlocked == 0;
}

static void MoveCupOn(const RaceObject& race, RaceSettlement& settled) {
    const bool withFirstChest = IsFirstChestDue();  // asked before the cup pays
    CupManager& cups = CupManager::Instance();
    // UpdateCupProgress begins the next cup after the last race, so the present cup is kept here.
    const std::shared_ptr<CupData> cup = cups.ActiveCupData;
    settled.RaceCounter = cup->RaceCounter();
    settled.IsSingleRace = cup->CupTracks.size() == 1;
    settled.Standings = cups.ReturnProjectedCupStandings(settled.Results);
    cups.UpdateCupStandings(settled.Results);
    for (const Currency& picked : PickedCoins()) AddTo(cup->PickedUp, picked);
    cups.UpdateCupProgress(race);
    const bool hasNextCupBegun = cups.ActiveCupData != cup;
    settled.IsLastRace = hasNextCupBegun;
    if (!settled.IsLastRace) return;
    settled.CupPlace = cups.LastReward->Place;
    settled.CupRewards = ListRewards(cup->PickedUp, *cups.LastReward, withFirstChest);
}

// Fills in what the panels show after an online race. The race is already paid, and CupManager::LastReward holds what
// the player got.
static void NoteOnlinePay(const RaceObject& race, RaceSettlement& settled) {
    const CupManager& cups = CupManager::Instance();
    // ReturnProjectedMultiplayerStandings overwrites the CupTrophies of the rows that it gets. So it gets copies.
    CupRows copies;
    for (const auto& row : settled.Results) copies.push_back(std::make_shared<CupCompetitorData>(*row));
    settled.Standings = cups.ReturnProjectedMultiplayerStandings(copies);
    settled.IsSingleRace = settled.IsLastRace = true;
    settled.CupPlace = settled.IsAlone() ? RaceSettlement::NoPlace : settled.PlayersPlace;
    settled.CupRewards = ListRewards(PickedCoins(), *cups.LastReward, /*withFirstChest=*/false);
}

void OweRace(const RaceObject& race) {
    const CupRows results = RateRace(race);
    // The player gets this pay at the next start if the game is killed before SettleRace has paid him.
    PayOf(race, results, PlaceOf(PlayerData::Self->Profile.Id, results)).Owe();
}

static void CountDrivenEvent() {
    CarStat car(PlayerData::Self->PlayerBuilds.ActiveCar().StatId);
    car.EventsDriven = 1;
    StatsManager::Instance().UpdateStat(car);
}

static void SettleAgainstDrivers(RaceObject& race, RaceSettlement& settled) {
    settled.Results = RateRace(race);
    settled.PlayersPlace = PlaceOf(PlayerData::Self->Profile.Id, settled.Results);
    race.Results.RaceWon = settled.PlayersPlace == 0 && !settled.IsAlone();
    const RacePay pay = PayOf(race, settled.Results, settled.PlayersPlace);
    if (race.BaseData.RaceType == RaceType::Multiplayer) {
        pay.PayOnline();
        NoteOnlinePay(race, settled);
    } else {
        pay.Pay();
        RivalPace::GetToKnowCarOf(*PlayerData::Self);
        MoveCupOn(race, settled);
    }
}

static void SettleAgainstGhosts(RaceObject& race, RaceSettlement& settled) {
    settled.Results = RankGhosts(race);
    settled.PlayersPlace = PlaceOf(PlayerData::Self->Profile.Id, settled.Results);
    race.Results.RaceWon = !race.BaseData.Opponents.empty() && settled.PlayersPlace == 0;
    MoveCupOn(race, settled);
}

const RaceSettlement& SettleRace(RaceObject& race) {
    if (race.Results.Settlement) return *race.Results.Settlement;
    Require(race.Player.PlayerCar, "a race is settled while the player's car stands in it");
    const auto settled = std::make_shared<RaceSettlement>();
    race.Results.Settlement = settled;
    race.RaceInfo.Completed = true;
    switch (race.BaseData.RaceType) {
        case RaceType::Championship:
        case RaceType::Multiplayer:
            SettleAgainstDrivers(race, *settled);
            Ask<Teams>().SendTeamBoardProgress();
            break;
        case RaceType::ChampionshipSprint:  // no cup has such a race yet
            SettleAgainstGhosts(race, *settled);
            break;
        case RaceType::VexaEvent:
            CountDrivenEvent();
            Ask<Teams>().SendTeamBoardProgress();
            break;
        default:  // practice and tests count for nothing
            break;
    }
    // The cup's next step is stored already. So the pay is stored at once, too, in case the game is killed now.
    ServicesController::PlayerDataService().KeepNow();
    return *settled;
}

static bool IsTripleOfferDue() {
    constexpr int RacesPerOffer = 3;
    const StatsManager& stats = StatsManager::Instance();
    const int played = static_cast<int>(stats.StatDictionary.at(StatIds::GAMES_PLAYED)->Amount);
    if (played <= 0 || played % RacesPerOffer != 0) return false;
    if (!stats.IsCompleted(StatIds::TUTORIAL_CHEST_OPENING_COMPLETE)) return false;
    return Ask<Ads>().IsVideoAvailable(AdPlacement::TripleSeasonPoints);
}

TripleOffer FindTripleOffer(const std::vector<RewardDataDTO>& rewards) {
    if (!IsTripleOfferDue()) return {};
    const auto amountOf = [&](RewardType type) {
        const auto reward = std::ranges::find(rewards, type, &RewardDataDTO::RewardType);
        return reward == rewards.end() ? 0 : reward->Amount;
    };
    const int points = amountOf(RewardType::SilverChestPoints);
    const int toAdd = points * (Gval::rewardMultiplier - 1);  // the points themselves are paid already
    // Races pay crate points out of a tank. These are left in it:
    const int inTank = PlayerData::Self->Wallet.LootBoxData.UnclaimedChestPoints;
    return {.CratePoints = points > 0 && toAdd <= inTank,
            .EventPoints = amountOf(RewardType::EventMilestonePoints) > 0};
}

}  // namespace vexa
