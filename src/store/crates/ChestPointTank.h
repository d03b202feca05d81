#pragma once

#include <cstdint>

namespace vexa {

// Races fill crates from a tank, and time fills the tank. A player fills it sooner by an advertisement or two a day, or
// by gems at a price that climbs until the next day. The device keeps how often he has filled it today.
class ChestPointTank {
public:
    enum class Refuel { None, WithAd, WithGems };

    int chestPointsAdsRemaining = 0;  // refills by advertisement that are left today

    // Reads what the device has kept; where nothing can be read, no refill is used up yet.
    void Load();
    // Brings the advertisements and the first price back when a new day has begun.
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

    // When the present day of the tank began, in unix seconds by the server's clock. On a new device `Load` sets it a
    // day ahead, so the first day there lasts twice as long.
    std::int64_t _dayBegan = 0;
};

}  // namespace vexa
