// What PlayerDataParser does with the wallet: its money, its chests and the points for the next ones.
#include <algorithm>

#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/CompactFields.h"
#include "player/record/PlayerDataParser.h"
#include "player/record/PlayerWalletManager.h"

namespace vexa {

using std::to_string;
using Texts = PlayerDataParser::Texts;
using namespace CompactFields;

// The text of a LootBoxData begins with six numbers. Then come three lists with an entry for each league: when the wait
// for its next chest began, 1 if a chest is there and 0 if not, and the car of that chest.
static constexpr std::size_t FieldsBeforeLeagues = 6, FieldsOfLeague = 3;

std::string PlayerDataParser::CompressLootChestData(const LootChestData& chest) const {
    constexpr const char* emptyField = "";  // as the last field, it lets the text end with a separator
    return Join({chest.Id, to_string(static_cast<int>(chest.ChestType)), to_string(chest.ReadyTime), emptyField});
}

LootChestData PlayerDataParser::ParseLootChestData(Text text) const {
    const Texts fields = Split(text);
    const auto ready = CompactText::ToTime(Field(fields, 2));
    if (!ready) throw std::invalid_argument("'" + Field(fields, 2) + "' is no time");
    const auto type = static_cast<ChestTypes>(CompactText::Int(Field(fields, 1)));
    // The text doesn't tell the chest's state. LootChestData::State works it out from ReadyTime.
    constexpr LootChestStates Unknown = LootChestStates::Idle;
    return {fields[0], type, *ready, Unknown};
}

std::string PlayerDataParser::CompressLootBoxData(const LootBoxData& data) const {
    Texts fields;
    for (const int number : {data.SilverChestPoints, data.SilverChestsUnlocked, data.GoldChestPoints,
                             data.GoldChestsUnlocked, data.UnclaimedChestPoints})
        fields.push_back(to_string(number));
    fields.push_back(to_string(data.LastUnclaimedChestPointGenerationTime));
    for (const std::int64_t time : data.LastLeagueLootboxGenerationTime) fields.push_back(to_string(time));
    for (const bool available : data.LeagueLootboxAvailable) fields.push_back(available ? "1" : "0");
    fields.insert(fields.end(), data.LeagueLootboxCarId.begin(), data.LeagueLootboxCarId.end());
    return Join(fields);
}

// A new player has the first chest of each league at once, and then waits for the second. This tells when that wait
// begins: later from league to league, so that the chests don't all come together.
static std::int64_t FirstWaitBegins(std::size_t league, std::size_t leagues) {
    const int delay = static_cast<int>(league) * Gval::leagueChestCycleTime / static_cast<int>(leagues);
    return TimeUtils::CurrentTime() + delay;
}

static std::string RandomCar(const PlayerDataParser::Cars& cars) {
    return cars.empty() ? "" : Random::Shared().Pick(cars)->Id;
}

// Gives each league its first chest, ready to be opened.
static void AddLeagueChests(LootBoxData& data, const PlayerDataParser::Cars& cars) {
    const std::size_t leagues = MasterCatalog::AllLeagues().size();
    for (std::size_t i = 0; i < leagues; ++i) {
        data.LastLeagueLootboxGenerationTime.push_back(FirstWaitBegins(i, leagues));
        data.LeagueLootboxAvailable.push_back(true);
        data.LeagueLootboxCarId.push_back(RandomCar(cars));
    }
}

static LootBoxData NewLootBoxData(const PlayerDataParser::Cars& cars) {
    LootBoxData data;
    AddLeagueChests(data, cars);
    return data;
}

LootBoxData PlayerDataParser::ParseLootBoxData(Text compressedString, const Cars& carDatas) const {
    const Texts fields = Split(compressedString);
    if (fields.size() < FieldsBeforeLeagues) {
        LogError("Invalid LootBoxData, Returning new LootBoxData()");
        return NewLootBoxData(carDatas);
    }
    const auto number = [&](std::size_t field, int otherwise) {
        return CompactText::ToInt(Field(fields, field)).value_or(otherwise);
    };
    const auto time = [&](std::size_t field, std::int64_t otherwise) {
        return CompactText::ToTime(Field(fields, field)).value_or(otherwise);
    };
    LootBoxData data;
    data.SilverChestPoints = number(0, 0);
    data.SilverChestsUnlocked = number(1, 0);
    data.GoldChestPoints = number(2, 0);
    data.GoldChestsUnlocked = number(3, 0);
    data.UnclaimedChestPoints = number(4, Gval::maxChestPoints);
    constexpr std::int64_t LongAgo = -1;  // so long ago that all unclaimed points have come since
    data.LastUnclaimedChestPointGenerationTime = time(5, LongAgo);

    const std::size_t leagues = MasterCatalog::AllLeagues().size();
    const std::size_t leaguesInText = (fields.size() - FieldsBeforeLeagues) / FieldsOfLeague;
    // The text may lack leagues that an update has added to the catalog. Then all leagues begin anew, as for a new
    // player.
    if (leaguesInText < leagues) {
        AddLeagueChests(data, carDatas);
        return data;
    }
    // An update may also have taken leagues out of the catalog. Then the last entries of each list are skipped.
    for (std::size_t i = 0; i < leagues; ++i) {
        const std::size_t waitField = FieldsBeforeLeagues + i;
        const std::size_t availableField = waitField + leaguesInText, carField = availableField + leaguesInText;
        data.LastLeagueLootboxGenerationTime.push_back(time(waitField, FirstWaitBegins(i, leagues)));
        data.LeagueLootboxAvailable.push_back(number(availableField, 1) > 0);
        data.LeagueLootboxCarId.push_back(fields[carField]);
    }
    return data;
}

// Whether all fields before the leagues' cars are numbers.
static bool HasReadableCounters(const std::string& text) {
    const Texts fields = Split(text);
    if (fields.size() < FieldsBeforeLeagues) return false;
    const std::size_t leagues = (fields.size() - FieldsBeforeLeagues) / FieldsOfLeague;
    const std::size_t fieldsBeforeCars = FieldsBeforeLeagues + leagues * (FieldsOfLeague - 1);
    return std::all_of(fields.begin(), fields.begin() + static_cast<std::ptrdiff_t>(fieldsBeforeCars),
                       [](const std::string& field) { return CompactText::ToTime(field).has_value(); });
}

PlayerWalletDTO PlayerDataParser::CompressWallet(const std::vector<Currency>& currencies,
                                                 const LootChestData& chestData, const LootBoxData& lootBoxData) const {
    PlayerWalletDTO data;
    data.Currencies.emplace();
    for (const Currency& currency : currencies) data.Currencies->push_back({currency.Id, currency.Amount});
    data.Boxes = {CompressLootChestData(chestData)};
    data.LootBoxData = CompressLootBoxData(lootBoxData);
    return data;
}

void PlayerDataParser::DecompressWallet(const PlayerWalletDTO& data, const Cars& cars, Wallet& wallet,
                                        Problems* unreadable) const {
    if (data.Currencies && !data.Currencies->empty()) {
        wallet.Currencies.clear();
        for (const PlayerWalletCurrencyDTO& currency : *data.Currencies)
            wallet.Currencies.push_back({currency.Type, currency.Amount});
    }
    LootBoxData& lootBoxData = wallet.LootBoxData;
    if (!data.LootBoxData) {
        // This wallet never had chests. It keeps the free chest that each new Wallet has.
        lootBoxData = NewLootBoxData(cars);
        return;
    }
    lootBoxData = ParseLootBoxData(*data.LootBoxData, cars);
    if (!HasReadableCounters(*data.LootBoxData)) {
        LogError("The player's record: chest points \"" + *data.LootBoxData + "\" are read in part");
        if (unreadable) unreadable->push_back(*data.LootBoxData);
    }

    // Only the free chest stands in the list of chests. When it can't be read, the player gets a new one.
    const auto chests = ReadAllReadable(data.Boxes.value_or(Texts()), unreadable,
                                        [this](Text text) { return ParseLootChestData(text); });
    if (!chests.empty() && MasterCatalog::ChestExists(chests.front().Id))
        wallet.FreeLootBox = chests.front();
    else
        wallet.FreeLootBox = {"fcDaily", ChestTypes::Free, TimeUtils::CurrentTime(), LootChestStates::Free};

    LootBoxData& shown = wallet.LootBoxDataDisplayValues;
    shown.SilverChestPoints = lootBoxData.SilverChestPoints;
    shown.SilverChestsUnlocked = lootBoxData.SilverChestsUnlocked;
    shown.GoldChestPoints = lootBoxData.GoldChestPoints;
    shown.GoldChestsUnlocked = lootBoxData.GoldChestsUnlocked;

    // Adds the points and chests that have come since the record was saved.
    PlayerWalletManager::GenerateUnclaimedChestPoints(lootBoxData);
    PlayerWalletManager::GenerateLeagueLootboxes(lootBoxData, cars);
}

}  // namespace vexa
