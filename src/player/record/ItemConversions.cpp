#include "player/record/ItemConversions.h"

#include "core/values/Gval.h"
#include "player/record/Statistics.h"

namespace vexa {

std::shared_ptr<InventoryCardData> ConvertToInventoryStack(const DropCardStack& stack) {
    switch (stack.Type) {
        case CarPartType::Car:
            return std::make_shared<InventoryCarData>(stack.CardId, stack.CardAmount);
        case CarPartType::Cosmetic:
            return std::make_shared<InventoryCustomizationData>(stack.CardId, stack.CardAmount);
        default:
            return std::make_shared<InventoryPartData>(stack.CardId, stack.CardAmount);
    }
}

const char* GetStatId(std::string_view currency, bool earned) {
    if (currency == Gval::CURRENCY_SOFT) return earned ? StatIds::COINS_EARNED : StatIds::COINS_SPENT;
    if (currency == Gval::CURRENCY_HARD) return earned ? StatIds::GEMS_EARNED : StatIds::GEMS_SPENT;
    return "";
}

}  // namespace vexa
