#pragma once

#include <cstdint>

namespace vexa {

// Races fill crates with points from a tank, which fills again with time. The player can also refuel it at once, for an
// advertisement or for gems. A day has only a few advertisements, and each refill for gems costs more than the one
// before. The next day begins anew. The device keeps count of the refills.
class ChestPointTank {
public:
    enum class Refuel { None, WithAd, WithGems };

    int chestPointsAdsRemaining = 0;  // refills for an advertisement that are left today

    // Reads what the device has kept. Where there is nothing to read, all refills are left.
    void Load();
    // When a new day has begun, brings back the advertisements and the lowest price.
    void GenerateChestPointAds();
    // What the player may do now; nothing while the tank is more than half full.
    Refuel Offered(bool isAdAvailable) const;
    // 0 when no refill is left to buy today.
    int NextPriceGems() const;

    void RefuelWithAd();
    // False, with nothing changed, when the player can't pay.
    bool RefuelWithGems();

private:
    void Save() const;
    void Fill();

    std::int64_t _dayBegan = 0;  // when the tank's present day began, in unix seconds of the server's clock
};

}  // namespace vexa
