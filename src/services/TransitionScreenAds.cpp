/*
 * Loads the game's own car advertisements and picks one to show. The list is read at the first
 * call of All and then kept, so the references that Random and ForPlayer return stay valid.
 */
#include "services/TransitionScreenAds.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"

namespace vexa {

std::string TransitionScreenAd::ProductSprite() const { return MasterCatalog::FindCarOfFile(Car)->CardIcon; }
std::string TransitionScreenAd::ProductName() const { return MasterCatalog::FindCarOfFile(Car)->Name(); }

static std::vector<TransitionScreenAd> ReadAll() {
    std::vector<TransitionScreenAd> all;
    for (const std::string& file : Files::List("advertisements")) {
        auto ad = FromJson<TransitionScreenAd>(Files::ReadJson(Files::Content() / (file + ".json")));
        // "advertisements/abc" gives "abc". Without a slash, find returns npos, and npos + 1 wraps
        // to 0, which keeps the whole name.
        ad.Car = file.substr(file.find('/') + 1);
        // ProductSprite, ProductName and HasCar rely on this test: they use the car that they look
        // up without checking for null.
        if (MasterCatalog::FindCarOfFile(ad.Car))
            all.push_back(std::move(ad));
        else
            LogError(file + ".json advertises a car that can't be had");
    }
    return all;
}

const std::vector<TransitionScreenAd>& TransitionScreenAd::All() {
    static const auto all = ReadAll();
    return all;
}

const TransitionScreenAd& TransitionScreenAd::Random() { return engine::Random::Shared().Pick(All()); }

static bool HasCar(const TransitionScreenAd& ad) {
    const std::string& id = MasterCatalog::FindCarOfFile(ad.Car)->Id;
    // A car that is in the inventory but still locked doesn't count. Without player data no car
    // counts, so ForPlayer chooses among all advertisements.
    return PlayerData::Self && std::ranges::any_of(PlayerData::Self->Inventory.CarDatas,
                                                   [&](const auto& car) { return car->Id == id && car->IsUnlocked(); });
}

const TransitionScreenAd& TransitionScreenAd::ForPlayer() {
    // Pointers into the list of All, so that the result doesn't refer to a local copy.
    std::vector<const TransitionScreenAd*> wanted;
    for (const TransitionScreenAd& ad : All())
        if (!HasCar(ad)) wanted.push_back(&ad);
    return wanted.empty() ? Random() : *engine::Random::Shared().Pick(wanted);
}

}  // namespace vexa
