#pragma once

#include <memory>
#include <string>

namespace vexa {

enum class CardInfoTab;
struct InventoryCardData;

// What the button below the car says: the next thing that makes the player quicker, or else something that he could do
// next.
struct CarHint {
    std::string Text;                         // empty when there is nothing to say
    std::shared_ptr<InventoryCardData> Card;  // the button opens the page of this card; if null, the leagues
    CardInfoTab Tab{};                        // the tab of that page
    bool IsReady = true;                      // the player can do it now

    static CarHint Now();
};

}  // namespace vexa
