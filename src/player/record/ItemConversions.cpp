/*
 * Picks the class of an owned stack by the drop's type.
 */
#include "player/record/ItemConversions.h"

namespace vexa {

std::shared_ptr<InventoryCardData> ConvertToInventoryStack(const DropCardStack& stack) {
    switch (stack.Type) {
        case CarPartType::Car:
            return std::make_shared<InventoryCarData>(stack.CardId, stack.CardAmount);
        case CarPartType::Cosmetic:
            return std::make_shared<InventoryCustomizationData>(stack.CardId, stack.CardAmount);
        // Whatever is neither Car nor Cosmetic becomes a part, and so would a type added later
        // without its own case.
        default:
            return std::make_shared<InventoryPartData>(stack.CardId, stack.CardAmount);
    }
}

}  // namespace vexa
