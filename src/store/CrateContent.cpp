#include "store/CrateContent.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "store/RoyaleContent.h"

namespace vexa {

// How many cards of one kind come out of a crate. `Chance` is the chance that there are any. When it is below 1, Least
// is 0. A sum of amounts is right in Least and Most, but its Chance means nothing.
struct Amount {
    int Least = 0, Most = 0;
    float Chance = 1;

    Amount& operator+=(const Amount& other) {
        Least += other.Least;
        Most += other.Most;
        return *this;
    }
};

static std::string Between(const Amount& amount) {
    const std::string most = std::to_string(amount.Most);
    return amount.Least == amount.Most ? most : std::to_string(amount.Least) + " - " + most;
}

static std::string WithChance(const Amount& amount) {
    if (amount.Chance >= 1) return Between(amount);
    const int percent = static_cast<int>(std::lround(amount.Chance * 100));
    return Between(amount) + " <size=80%>(" + ToPercentFormat(percent) + ")</size>";
}

// MaxCards itself is never drawn, unless it is equal to MinCards.
static Amount AmountOf(const Stack& stack) {
    const int least = stack.Chance < 1 ? 0 : stack.MinCards;
    const int most = std::max(stack.MinCards, stack.MaxCards - 1);
    return {least, most, stack.Chance};
}

// Parts come out of the first stack whose chance hits, and out of no other.
static Amount PartsIn(const ChestAssetData& chest) {
    Amount parts{std::numeric_limits<int>::max(), 0};
    float missed = 1;  // the chance that no stack has hit so far
    for (const Stack& stack : chest.PartStacks) {
        parts.Least = std::min(parts.Least, stack.MinCards);
        parts.Most = std::max(parts.Most, AmountOf(stack).Most);
        missed *= 1 - stack.Chance;
        if (missed <= 0) return parts;  // this stack always hits, so the crate surely holds parts
    }
    return {0, parts.Most, 1 - missed};
}

// Only the first stack of paints counts.
static Amount PaintsIn(const ChestAssetData& chest) {
    return chest.CosmeticStacks.empty() ? Amount() : AmountOf(chest.CosmeticStacks.front());
}

static const Stack* StackOf(const ChestAssetData& chest, ProductType type) {
    const auto stack = std::ranges::find(chest.Stacks, type, &Stack::Type);
    return stack == chest.Stacks.end() ? nullptr : &*stack;
}

static void AddDrawnGoods(std::vector<ChestContentRow>& rows, const ChestAssetData& chest) {
    // The crate holds CardsInTotal cards of cars and paints. Some are drawn from its stacks, and cards of one common
    // car fill the crate up. Cards of parts come on top, so they aren't counted here.
    Amount drawn = PaintsIn(chest);
    for (const Stack& stack : chest.Stacks) drawn += AmountOf(stack);
    const Amount commons{std::max(0, chest.CardsInTotal - drawn.Most), chest.CardsInTotal - drawn.Least};
    if (commons.Most > 0)
        rows.push_back({MasterCatalog::GetRarity(RarityId::Common).CardIconMystery, Between(commons)});
    for (int i = 1; i < static_cast<int>(RarityCount); ++i) {  // 0 stands for common cards
        const auto type = static_cast<ProductType>(static_cast<int>(ProductType::CommonCard) + i);
        const Stack* stack = StackOf(chest, type);
        if (!stack) continue;
        const Amount cards = AmountOf(*stack);
        std::string amount = WithChance(cards);
        // VIPs draw twice from one of the stacks. When it always hits, that doubles the cards.
        if (chest.VIPStack.Type == type && stack->Chance >= 1)
            amount += "\n<size=80%>(" + Between({2 * cards.Least, 2 * cards.Most}) + " VIP)</size>";
        rows.push_back({MasterCatalog::GetRarity(static_cast<RarityId>(i)).CardIconMystery, amount});
    }
    if (const Amount parts = PartsIn(chest); parts.Most > 0) rows.push_back({"part-engine-1-green", WithChance(parts)});
    if (const Amount paints = PaintsIn(chest); paints.Most > 0)
        rows.push_back({MasterCatalog::SpriteCatalog().CosmeticsCardIcon, WithChance(paints)});
}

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
        AddDrawnGoods(rows, chest);
    const int coins = isCertain ? chest.CoinsMin : chest.Gold;  // which field counts depends on DropLogic
    if (coins > 0)
        rows.push_back({MasterCatalog::SpriteCatalog().GetCurrencyIconSprite(std::string(Gval::CURRENCY_SOFT)),
                        ToMoneyFormat(coins)});
    return rows;
}

static Amount AllCardsIn(const ChestAssetData& chest) {
    if (IsRoyale(chest)) {
        const int cards = CardsInRoyale(chest);
        return {cards, cards};
    }
    // A crate has either CardsInTotal or PredeterminedCardStacks, so one of the two adds nothing here.
    Amount cards{chest.CardsInTotal, chest.CardsInTotal};
    for (const DropCardStack& stack : chest.PredeterminedCardStacks) cards += {stack.CardAmount, stack.CardAmount};
    cards += PartsIn(chest);  // cards of parts come on top of CardsInTotal
    // VIPs draw once more from one of the stacks.
    const Stack* stackForVIPs = StackOf(chest, chest.VIPStack.Type);
    if (stackForVIPs && PlayerData::Self->Profile.IsVIP) cards += AmountOf(*stackForVIPs);
    return cards;
}

std::string CardsIn(const ChestAssetData& chest, std::string_view term) {
    const Amount cards = AllCardsIn(chest);
    const std::string most = ToCountFormat(cards.Most, term);
    return cards.Least == cards.Most ? most : ToMoneyFormat(cards.Least) + " - " + most;
}

}  // namespace vexa
