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

    // The shop's stock is kept on this device, the player's purchases on the server. Before each purchase the set is
    // kept as it was, with the purchase's number. When the game is killed before the purchase is saved, the player's
    // record comes back without it; then the set is put back as well.
    static void KeepBefore(int purchase, const StoreProductSetData& set);
    // `purchases` is how many the player's record counts.
    static void TakeBackWhatWasNotSaved(int purchases);
};

}  // namespace vexa
