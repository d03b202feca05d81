#pragma once

#include "player/DropGenerator.h"
#include "player/record/Wallet.h"

// For callers that already know whether a stack holds parts, cars or cosmetics. Others call ConvertToInventoryStack,
// which finds that out from the stack.
namespace vexa {

inline std::shared_ptr<InventoryPartData> ConvertToInventorPartStack(const DropCardStack& stack) {
    return std::make_shared<InventoryPartData>(stack.CardId, stack.CardAmount);
}
inline std::shared_ptr<InventoryCarData> ConvertToInventoryCarStack(const DropCardStack& stack) {
    return std::make_shared<InventoryCarData>(stack.CardId, stack.CardAmount);
}
inline std::shared_ptr<InventoryCustomizationData> ConvertToInventoryCosmeticStack(const DropCardStack& stack) {
    constexpr int NoLevel = 0;
    return std::make_shared<InventoryCustomizationData>(stack.CardId, stack.CardAmount, NoLevel);
}
inline Currency ConvertToActualCurrency(const CurrencyDrop& drop) { return {drop.Id, drop.Amount}; }

}  // namespace vexa
