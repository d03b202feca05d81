#pragma once

#include <cstdint>

namespace vexa {

// Races fill crates from a tank, and time fills the tank. This is how a player fills it sooner: by an advertisement
// or two a day, and by gems at a price that climbs until the next day. The device keeps how often he did.
class ChestPointTank {
public:
    enum class Refuel { None, WithAd, WithGems };

    int chestPointsAdsRemaining = 0;

    // Notes that can't be read count as never written.
    void Load();
    // A new day brings the advertisements and the first price back.
    void GenerateChestPointAds();
    // What the player may do now; nothing while the tank is more than half full.
    Refuel Offered(bool isAdAvailable) const;
    // 0 when there is none left to buy today.
    int NextPriceGems() const;

    void RefuelWithAd();
    // False, with nothing changed, when the player can't pay.
    bool RefuelWithGems();

private:
    void Save() const;
    void Fill();

    std::int64_t _nextChestPointsAdsGenerationTime = 0;  // server time
};

}  // namespace vexa
