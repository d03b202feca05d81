#pragma once

#include <optional>

#include "store/StoreProductData.h"

namespace vexa {

// What the shop remembers on this device and nowhere else: today's goods, how many of each are left, and how often the
// player has exchanged them for others today. The goods are kept in sets: a set is a row of the shop.
class PlayerPrefsManager {
public:
    // The set as the device keeps it; nothing when there is none, or when its day is over.
    static std::optional<StoreProductSetData> IsLocalStoreProductSetActive(const std::string& id);
    static void SaveLocalProductSetData(const StoreProductSetData& set);

    static int RefreshCountForDailyDeals();
    static void SetRefreshCountForDailyDeals(int count);

    // Keeps a copy of the set as it is before a purchase. `purchase` is the number of that purchase. If the game is
    // killed before the purchase is saved, the player's record comes back without it, and the shop needs the old set.
    static void KeepBefore(int purchase, const StoreProductSetData& set);
    // When purchases have been lost, puts back the sets that were kept before them. `purchases` is the number of
    // purchases that the player's record counts: any later one is lost.
    static void TakeBackWhatWasNotSaved(int purchases);
};

}  // namespace vexa
