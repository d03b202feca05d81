/*
 * Works out what a crate holds, as rows of an icon and an amount, and what it costs to open it
 * before its time. ContentOf and CardsIn choose by the same drop logic: royale crates have rules
 * of their own, predetermined ones add up their fixed stacks, and the others are described by the
 * limits of their draw. For a purchase, BuyOutFreeChest finds the seconds that are left,
 * CalculateBuyoutCost turns them into gems, and BuyOut takes the gems before it makes the crate
 * ready.
 */
#include "store/crates/ChestBuyout.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "backend/GameConfig.h"
#include "core/values/Constants.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/StatsManager.h"
#include "store/crates/RoyaleContent.h"

namespace vexa {

static std::string Between(int from, int to) {
    return from == to ? std::to_string(from) : std::to_string(from) + " - " + std::to_string(to);
}

// A chance of 1 or more adds nothing, as the cards are certain. A chance of 0.256 is rounded to
// 26.
static std::string Percent(float chance) {
    return chance < 1 ? " <size=80%>(" + ToPercentFormat(static_cast<int>(std::lround(chance * 100))) + ")</size>" : "";
}

// The draw leaves the upper amount out.
static int MostCards(const Stack& stack) { return std::max(stack.MinCards, stack.MaxCards - 1); }

static void AddRows(std::vector<ChestContentRow>& rows, const ChestAssetData& chest) {
    // One common car fills the crate up.
    int commons = chest.CardsInTotal;
    // Each stack counts with its most cards, whatever its chance, so what remains is the fewest
    // commons. Of 20 cards, stacks with at most 4 and 1 leave 15, shown as "15+".
    for (const Stack& stack : chest.Stacks) commons -= MostCards(stack);
    if (!chest.CosmeticStacks.empty()) commons -= MostCards(chest.CosmeticStacks.front());
    if (commons > 0)
        rows.push_back({MasterCatalog::GetRarity(RarityId::Common).CardIconMystery, std::to_string(commons) + "+"});
    for (int i = 1; i < static_cast<int>(RarityCount); ++i) {
        const auto rarity = static_cast<RarityId>(i);
        // This needs the card types to follow CommonCard in the same order as the rarities. A
        // value put between them in just one of the enums would pair the wrong stack and icon.
        const auto type = static_cast<ProductType>(static_cast<int>(ProductType::CommonCard) + i);
        const auto stack = std::ranges::find(chest.Stacks, type, &Stack::Type);
        if (stack == chest.Stacks.end()) continue;
        // With MinCards 2 and MaxCards 5 this gives "2 - 4", and the line for VIPs "4 - 8".
        std::string amount = Between(stack->MinCards, MostCards(*stack));
        // VIPs get as much again, of another car.
        if (chest.VIPStack.Type == type && stack->Chance >= 1)
            amount += "\n<size=80%>(" + Between(2 * stack->MinCards, 2 * MostCards(*stack)) + " VIP)</size>";
        rows.push_back({MasterCatalog::GetRarity(rarity).CardIconMystery, amount + Percent(stack->Chance)});
    }
}

// Adds up the cards by rarity, so different cards of one rarity share a row. A card that the
// catalog doesn't know counts as common, which keeps the sum of the rows equal to CardsIn.
static void AddCertainCards(std::vector<ChestContentRow>& rows, const ChestAssetData& chest) {
    std::array<int, RarityCount> cards{};
    for (const DropCardStack& stack : chest.PredeterminedCardStacks) {
        const CardAssetData* card = MasterCatalog::FindCard(stack.CardId);
        cards[static_cast<std::size_t>(card ? card->RarityId() : RarityId::Common)] += stack.CardAmount;
    }
    for (std::size_t i = 0; i < cards.size(); ++i)
        if (cards[i] > 0)
            rows.push_back(
                {MasterCatalog::GetRarity(static_cast<RarityId>(i)).CardIconMystery, std::to_string(cards[i])});
}

static bool IsRoyale(const ChestAssetData& chest) {
    return chest.DropLogic == ChestDropLogic::Royale || chest.DropLogic == ChestDropLogic::RoyaleScalable;
}

std::vector<ChestContentRow> ContentOf(const ChestAssetData& chest) {
    if (IsRoyale(chest)) return RoyaleContentOf(chest);
    std::vector<ChestContentRow> rows;
    const bool isCertain = chest.DropLogic == ChestDropLogic::Predetermined;
    if (isCertain)
        AddCertainCards(rows, chest);
    else
        AddRows(rows, chest);
    const int coins = isCertain ? chest.CoinsMin : chest.Gold;
    if (coins > 0)
        rows.push_back({MasterCatalog::SpriteCatalog().GetCurrencyIconSprite(std::string(Gval::CURRENCY_SOFT)),
                        ToMoneyFormat(coins)});
    return rows;
}

int CardsIn(const ChestAssetData& chest) {
    if (IsRoyale(chest)) return CardsInRoyale(chest);
    if (chest.DropLogic != ChestDropLogic::Predetermined) return chest.CardsInTotal;
    int cards = 0;
    for (const DropCardStack& stack : chest.PredeterminedCardStacks) cards += stack.CardAmount;
    return cards;
}

int CalculateBuyoutCost(double secondsLeft) {
    if (secondsLeft <= 0) return 0;
    const LootBoxConfigGeneralDTO& config = GameConfig::LootBoxGeneralConfig;
    // A step that has begun is paid in full. With steps of 10 minutes at 3 gems, 600 seconds cost
    // 3 gems and 601 seconds cost 6.
    return static_cast<int>(config.BuyoutGemBaseValue * std::ceil(secondsLeft / 60 / config.BuyoutTimeStepBaseValue));
}

bool BuyOut(LootChestData& chest, double secondsLeft) {
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    const int price = CalculateBuyoutCost(secondsLeft);
    if (!wallet.CanAfford(Gval::CURRENCY_HARD, price)) return false;
    // Nothing is left to pay, so the wallet, the statistics and ReadyTime stay as they are.
    if (price == 0) return true;
    wallet.DecrementBy(Gval::CURRENCY_HARD, price, false, Constants::RESOURCE_ITEM_TYPE_CUPCHEST, chest.Id);
    StatsManager::Instance().UpdateStat(CumulativeStat(StatIds::CHEST_GEM_OPEN, 1, std::to_string(price)));
    chest.ReadyTime = TimeUtils::CurrentTime();
    return true;
}

bool BuyOutFreeChest() {
    LootChestData& chest = PlayerData::Self->Wallet.FreeLootBox;
    // A crate that is ready passes 0 seconds, which makes it free whatever OpensAt says.
    return BuyOut(chest, chest.State() == LootChestStates::Ready ? 0 : TimeUtils::RemainingTime(chest.OpensAt()));
}

}  // namespace vexa
