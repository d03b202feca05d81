#pragma once

#include <functional>
#include <map>
#include <string>

#include "backend/Rewards.h"
#include "core/UseEngine.h"
#include "race/rules/TrackItem.h"

namespace vexa {

class PlayerDataServiceClient;
struct PlayerDTO;
struct StoreProductData;

// Plays the game by its own rules, without a picture and without driving. The simulated player begins with a new
// player's record, races, opens everything he gets, and buys the best upgrade that he can pay. Only one can play at a
// time.
class SimulatedPlayer {
public:
    struct Habits {
        int BestPlace = 0, WorstPlace = 3;  // of his races, from 0; all places between them come equally often
        std::function<void()> DriveRace;    // drives the cup's next race; without it, the place is drawn
        bool Upgrades = true;
        bool ChangesCars = true;  // false: he races in his first car only
    };
    // What a day has brought.
    struct Day {
        int Races = 0;
        int Upgrades = 0;
        int CareerSteps = 0;                // rewards that the career gives for trophies
        std::vector<RewardDataDTO> Prizes;  // cards of a car, and crates better than silver
        int NewCars = 0;
        int NewLeagues = 0;
        int RivalsPassed = 0;  // rivals of the career who now have fewer trophies than he
        // How many goals he has reached, of all kinds together.
        int Goals() const { return Upgrades + CareerSteps + NewCars + NewLeagues; }
    };

    explicit SimulatedPlayer(Habits habits);
    SimulatedPlayer() : SimulatedPlayer(Habits()) {}
    ~SimulatedPlayer();

    // Drives the day's races in two visits, half a day apart. When `races` is 0, only the clock goes on.
    Day PlayDay(int races);
    void TakeBestCar();  // the car with the most power that may race

    static int Balance(const char* currency);
    static int CarCount();  // cars that can be driven
    static int OpenLeagueCount();
    int Upgrades() const { return _upgrades; }
    int RacesToFirstUpgrade() const { return _racesToFirstUpgrade; }
    std::map<std::string, int> ChestsFilled;  // silver and gold crates, which races fill, by id
    std::map<std::string, int> ChestsGiven;   // crates that were gifts, prizes or bought, by id

private:
    static constexpr int CoinsOnRoad = 12;  // that he picks up in a race
    // A league's crate is won by a victory in a certain car. In one visit, he drives at most this many races for it.
    static constexpr int CrateRaces = 3;

    void SignIn(const PlayerDTO& record);
    void ComeBack();  // begins a visit
    void OpenOwnedChests();
    void Grant(const RewardDataDTO& reward);
    // Also notes a large prize in the day's list.
    void GrantPrize(const RewardDataDTO& reward);
    void TakeKits();  // opens the kit of each new league: a crate that holds the league's first car
    void ChooseLeague();
    // The id of the car in which he should race for a league's crate; empty when there is no such crate to race for.
    std::string FindCrateCar();
    void Race();
    void ClaimLogin();
    void ClaimMedals();
    void ClaimObjectives();
    void ClaimHotLap();
    void GoShopping();
    // Buys the product, number `i` of its set in the shop. False when he can't.
    bool Buy(const std::string& set, std::size_t i, const StoreProductData& product);
    void BuyUpgrades();

    Habits _habits;
    Ref<PlayerDataServiceClient> _service;
    Day _day;
    const TrackItem _coin;                       // a coin on the road
    std::map<std::string, int> _drivenForCrate;  // races of this visit, by car: see CrateRaces
    int _races = 0;
    int _upgrades = 0;
    int _racesToFirstUpgrade = -1;  // -1 until he has bought an upgrade
};

}  // namespace vexa
