/*
 * Carries one simulated career forward day by day on the global record PlayerData::Self, which the
 * helpers here read and change in place. PlayDay moves the clock, and each visit with races
 * reloads the record, opens the waiting crates and races. After the second visit come the day's
 * claims and then the shop, so that claimed coins and gems can be spent the same day. Rewards,
 * crates and purchases are followed by BuyUpgrades, so later choices see the improved cars. _day
 * gathers what the day brings, while the crate maps and upgrade counters run on over the whole
 * career.
 */
#include "reports/SimulatedPlayer.h"

#include <algorithm>

#include "backend/ContentVersionConstants.h"
#include "career/CupManager.h"
#include "career/Leagues.h"
#include "career/RivalsManager.h"
#include "core/values/Constants.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Random.h"
#include "engine/scene/Make.h"
#include "gamedata/MasterCatalog.h"
#include "garage/CardUpgrade.h"
#include "garage/Fitting.h"
#include "player/MailRewards.h"
#include "player/record/PlayerDataParser.h"
#include "player/record/PlayerWalletManager.h"
#include "player/saving/PlayerDataServiceClient.h"
#include "progression/RewardClaims.h"
#include "progression/days/LoginDays.h"
#include "progression/days/MedalRewards.h"
#include "race/rules/SettleRace.h"
#include "race/rules/TrackCoinItem.h"
#include "reports/PaperRace.h"
#include "store/LootGrants.h"
#include "store/StoreManager.h"

namespace vexa {

SimulatedPlayer::SimulatedPlayer(Habits habits) : _habits(habits), _coin(Make<TrackCoinItem>("items/coin").Item) {
    PlayerDTO newcomer;
    newcomer.Id = "simulated";
    newcomer.NewPlayer = true;
    newcomer.Account.emplace();
    SignIn(newcomer);
    CupManager::Instance().Initialize(std::string(Constants::LEAGUE_STREET));
}

// The record is global and no member of this class, so it has to be dropped here by hand.
SimulatedPlayer::~SimulatedPlayer() {
    World::Instance().Clear();
    PlayerData::Self.reset();
}

int SimulatedPlayer::Balance(const char* currency) {
    return PlayerWalletManager::Instance().GetCurrencyById(currency).Amount;
}

int SimulatedPlayer::CarCount() {
    return static_cast<int>(
        std::ranges::count_if(PlayerData::Self->Inventory.CarDatas, [](const auto& car) { return car->IsUnlocked(); }));
}

int SimulatedPlayer::OpenLeagueCount() {
    return static_cast<int>(std::ranges::count_if(MasterCatalog::AllLeagues(), &Leagues::IsOpen));
}

SimulatedPlayer::Day SimulatedPlayer::PlayDay(int races) {
    _day = {};
    // NewCars and NewLeagues are differences from these counts. They are taken before the first
    // visit, so that a car from a crate opened in ComeBack counts as well.
    const int cars = CarCount(), leagues = OpenLeagueCount();
    // Two visits a day: the crate points that races can claim grow between them.
    for (int visit = 0; visit < 2; ++visit) {
        TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + TimeUtils::HALF_DAY_AS_SECONDS);
        // Goes on to the next visit instead of leaving, so that an idle day also moves the clock
        // by two halves, a whole day.
        if (races == 0) continue;
        ComeBack();
        // The first visit gets the odd race: 5 races become 3 and 2. With a single race, the
        // second visit has none but still opens crates.
        const int racesNow = visit == 0 ? races - races / 2 : races / 2;
        for (int race = 0; race < racesNow; ++race) Race();
    }
    if (races > 0) {
        ClaimLogin();
        ClaimMedals();
        ClaimObjectives();
        ClaimHotLap();
        GoShopping();
    }
    _day.NewCars = CarCount() - cars;
    _day.NewLeagues = OpenLeagueCount() - leagues;
    return _day;
}

// Sends the record through its stored form and back, as a new start of the game would.
// PlayerData::Self is replaced, so no pointer into the old record may be kept from one visit to
// the next.
void SimulatedPlayer::ComeBack() {
    _drivenForCrate.clear();
    PlayerDTO stored = PlayerDataParser().CompressPlayerData(*PlayerData::Self);
    // Without its version, the record would go through all migrations again.
    stored.ContentVersion = ContentVersionConstants::PlayerDataContentVersion;
    SignIn(stored);
    OpenOwnedChests();
}

// The service is made at the first sign-in only. Later visits reuse it and replace just the
// record.
void SimulatedPlayer::SignIn(const PlayerDTO& record) {
    if (!_service) {
        Object& services = Object::Create("Services");
        services.Persist();
        _service = &services.Add<PlayerDataServiceClient>();
    }
    PlayerData::Self = _service->ParsePlayerData(record);
}

void SimulatedPlayer::OpenOwnedChests() {
    // A reference, not a copy: the loops below end because they see the counts in the record fall
    // as crates are opened.
    const LootBoxData& box = PlayerData::Self->Wallet.LootBoxData;
    // The free crate is a gift. Silver and gold crates are filled by races.
    const auto open = [this](LootBoxType type, const char* id) {
        ++(type == LootBoxType::Free ? ChestsGiven : ChestsFilled)[id];
        OpenOwnedChest(type);
        BuyUpgrades();
    };
    while (box.SilverChestsUnlocked > 0) open(LootBoxType::Silver, "dcSilver");
    while (box.GoldChestsUnlocked > 0) open(LootBoxType::Gold, "dcGold");
    if (PlayerWalletManager::Instance().FreeChestIsReady()) open(LootBoxType::Free, "fcDaily");
}

void SimulatedPlayer::Grant(const RewardDataDTO& reward) {
    if (reward.RewardType == RewardType::Chest) ChestsGiven[reward.Id] += reward.Amount;
    GiveRewards({reward}, "report");
    BuyUpgrades();
}

// Career steps and login rewards come through here. Medals and the hot lap call Grant directly, so
// their rewards don't appear in Prizes.
void SimulatedPlayer::GrantPrize(const RewardDataDTO& reward) {
    const bool isLargeCrate = reward.RewardType == RewardType::Chest && reward.Id != "dcSilver";
    if (isLargeCrate || reward.RewardType == RewardType::CardDrop) _day.Prizes.push_back(reward);
    Grant(reward);
}

// A new league's kit is a crate with its first car.
void SimulatedPlayer::TakeKits() {
    // HasKit must hold only for leagues that have a LeagueUnlockChest, because the pointer is
    // followed without a check.
    for (const RacingLeague& league : MasterCatalog::AllLeagues())
        if (Leagues::HasKit(league)) {
            Leagues::MarkKitAsOpened(league);
            ++ChestsGiven[league.LeagueUnlockChest->Id];
            OpenChest(*league.LeagueUnlockChest);
            BuyUpgrades();
        }
}

// The league follows from the car. While a league's crate can be won in a certain car, the simulated player takes that
// car, for at most CrateRaces races in a visit. Otherwise he takes his best car.
void SimulatedPlayer::ChooseLeague() {
    if (!_habits.ChangesCars) return;
    const std::string id = FindCrateCar();
    if (id.empty()) return TakeBestCar();
    // Counts the attempt before the race, so a lost race uses up one of the CrateRaces too.
    ++_drivenForCrate[id];
    const auto car = *std::ranges::find(PlayerData::Self->Inventory.CarDatas, id, &InventoryCardData::Id);
    if (PlayerData::Self->PlayerBuilds.ActiveBuild()->Car != car) ChooseCar(car);
}

std::string SimulatedPlayer::FindCrateCar() {
    // Leagues are tried in the catalogue's order. With two crates that stay unwon, a visit's races
    // 1 to 3 go to the first car, 4 to 6 to the second, and from the 7th on the result is empty.
    // Leagues that name the same car share its count.
    for (const RacingLeague& league : MasterCatalog::AllLeagues())
        if (std::string id = Leagues::CrateCar(league); !id.empty() && _drivenForCrate[id] < CrateRaces) return id;
    return "";
}

void SimulatedPlayer::TakeBestCar() {
    // A car that may not race counts as power 0 rather than being left out, so there is a result
    // as long as the list has a car. Among equals, the first wins.
    const auto& best = *std::ranges::max_element(PlayerData::Self->Inventory.CarDatas, {}, [](const auto& car) {
        const bool mayRace = car->IsUnlocked() && Leagues::IsOpen(*car->BaseData()->League);
        return mayRace ? PlayerData::Self->PlayerBuilds.PowerOf(car) : 0;
    });
    if (PlayerData::Self->PlayerBuilds.ActiveBuild()->Car != best) ChooseCar(best);
}

void SimulatedPlayer::Race() {
    ++_races;
    ++_day.Races;
    const bool isInFirstCup = CupManager::Instance().ActiveCupData->CupTracks.size() > 1;  // later ones have one race
    // Until the first cup is over and its crate is opened, a beginner has no other league to choose.
    if (!IsWelcomeChestDue() && !isInFirstCup) {
        // Kits come before the choice, so that a car from a new kit can be driven in this very
        // race.
        TakeKits();
        ChooseLeague();
    }
    for (const auto& part : BetterParts()) FitPart(part);
    // DriveRace must settle its race itself, because SettleRace runs only for a drawn place. Range
    // leaves out its upper end, hence the + 1: the usual habits draw 0, 1, 2 or 3.
    if (_habits.DriveRace)
        _habits.DriveRace();
    else
        SettleRace(*DriveOnPaper(Random::Shared().Range(_habits.BestPlace, _habits.WorstPlace + 1)));
    constexpr bool saveNow = true;
    PlayerWalletManager::Instance().IncrementBy("SC", CoinsOnRoad * _coin.Worth().Amount, saveNow, "race", "road");
    _day.RivalsPassed += static_cast<int>(RivalsManager::Instance().TakePassed().size());
    if (IsWelcomeChestDue()) {
        ++ChestsGiven["welcome"];
        OpenWelcomeChest();
        BuyUpgrades();
    }
    OpenOwnedChests();
    // One race can reach several career steps, so they are taken until none is left.
    while (const auto reward = TakeCareerStep()) {
        ++_day.CareerSteps;
        GrantPrize(*reward);
    }
}

void SimulatedPlayer::ClaimLogin() {
    // A day without races never gets here, so it doesn't count as a login day.
    LoginDays::CountToday();
    while (const auto reward = LoginDays::Take(/*isVip=*/false, /*isDoubled=*/false)) GrantPrize(*reward);
}

void SimulatedPlayer::ClaimMedals() {
    for (const RacingLeague& league : MasterCatalog::AllLeagues())
        while (const auto reward = TakeMedalReward(league.Id)) Grant(*reward);
}

// The simulated player claims two objectives of three, on average.
void SimulatedPlayer::ClaimObjectives() {
    const std::int64_t midnight = TimeUtils::GetNextResetServerTime();
    for (const DailyObjectiveAsset* asset : MasterCatalog::DailyObjectiveCatalog().OfDayUntil(midnight)) {
        // Draws 0, 1 or 2 and skips on 0. Each objective is drawn separately, so a day can also
        // bring all of them or none.
        if (Random::Shared().Range(0, 3) == 0) continue;
        PayObjective(*asset);
        BuyUpgrades();
    }
}

// In the day's event the simulated player gets as far ahead as in his races.
void SimulatedPlayer::ClaimHotLap() {
    constexpr int drivers = 100, carsInRace = 6;
    EventPlacementDTO place;
    place.PoolSize = drivers;
    const int placeInRace = Random::Shared().Range(_habits.BestPlace, _habits.WorstPlace + 1);  // from 0
    // Stretches a place among 6 cars to one among 100 drivers, counted from 1: 0 becomes 1, 1
    // becomes 17, 3 becomes 51. Multiplying first keeps the whole-number division from losing the
    // place.
    place.Placement = 1 + placeInRace * drivers / carsInRace;
    for (const RewardDataDTO& reward : MailRewards::RewardsOf(place)) Grant(reward);
}

// Looks at cars only, though BuyUpgrades also improves parts. It doesn't ask whether the coins are
// there: when upgrades are allowed, BuyUpgrades has already taken the steps that could be paid.
static bool NeedsCoins() {
    return std::ranges::any_of(PlayerData::Self->Inventory.CarDatas, [](const auto& car) {
        const CardUpgrade step = CardUpgrade::Of(*car);
        return !step.IsMaxed && step.HasCards;
    });
}

// The simulated player takes every gift, with its advertisements. He takes deals for coins when no car needs the coins
// for an upgrade. With his gems he buys coins if a car needs them, and otherwise large crates.
void SimulatedPlayer::GoShopping() {
    StoreManager& shop = StoreManager::Instance();
    const LocalStoreCatalog today = shop.GetLocalStore();
    for (const StoreProductSetData& set : today.ProductSets)
        for (std::size_t i = 0; i < set.Products.size(); ++i) {
            const bool isGift = set.Products[i].BuyCurrencyId == Gval::CURRENCY_AD;
            const bool isDeal = set.Products[i].BuyCurrencyId == Gval::CURRENCY_SOFT && !NeedsCoins();
            if (!isGift && !isDeal) continue;
            // Counts the stock down itself, since `today` was fetched before the purchases. The
            // first refusal ends this product only.
            for (int left = set.Products[i].CurrentStock; left > 0; --left)
                if (!Buy(set.Id, i, set.Products[i])) break;
        }
    const auto& packs = *std::ranges::find(today.ProductSets, "set_coins", &StoreProductSetData::Id);
    const auto& crates = *std::ranges::find(today.ProductSets, "set_chests", &StoreProductSetData::Id);
    constexpr std::size_t largeCrate = 1;
    // Chooses anew before each purchase: a coin pack may pay for the upgrade that was waiting, and
    // a crate's cards may call for coins again. If the chosen purchase fails, the other isn't
    // tried and the spending ends.
    const auto spendGems = [&] {
        return NeedsCoins() ? Buy(packs.Id, 0, packs.Products[0])
                            : Buy(crates.Id, largeCrate, crates.Products[largeCrate]);
    };
    while (spendGems()) {
    }
}

// The shop finds the goods by `set` and `i`; `product` serves only to count crates, so it must
// describe the same item.
bool SimulatedPlayer::Buy(const std::string& set, std::size_t i, const StoreProductData& product) {
    if (!StoreManager::Instance().Buy(set, i)) return false;
    if (product.Type() == ProductType::Chest) ++ChestsGiven[product.ProductId];
    BuyUpgrades();
    return true;
}

// Takes one step at a time and searches again, because each payment changes what can be afforded.
// Cars go before parts, and the highest StatLevel goes first: of levels 3, 5 and 5, the first 5. A
// failed LevelUp ends the loop, which would otherwise pick the same card forever.
void SimulatedPlayer::BuyUpgrades() {
    if (!_habits.Upgrades) return;
    for (;;) {
        InventoryCardData* best = nullptr;
        const auto consider = [&best](const auto& cards) {
            for (const auto& card : cards)
                if (CardUpgrade::Of(*card).CanAfford && (!best || card->StatLevel > best->StatLevel)) best = card.get();
        };
        consider(PlayerData::Self->Inventory.CarDatas);
        if (!best) consider(PlayerData::Self->Inventory.CarPartDatas);
        if (!best || !CardUpgrade::LevelUp(*best)) return;
        ++_day.Upgrades;
        // Only the first upgrade sets this. Race counts itself at its start, so an upgrade after
        // the fourth race gives 4, and one before any race gives 0.
        if (_upgrades++ == 0) _racesToFirstUpgrade = _races;
    }
}

}  // namespace vexa
