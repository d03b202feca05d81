#include "services/TransitionScreenAds.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

std::string TransitionScreenAd::ProductSprite() const { return MasterCatalog::FindCarOfFile(Car)->CardIcon; }
std::string TransitionScreenAd::ProductName() const { return MasterCatalog::FindCarOfFile(Car)->Name(); }

static std::vector<TransitionScreenAd> ReadAll() {
    std::vector<TransitionScreenAd> all;
    for (const std::string& file : Files::List("advertisements")) {
        auto& ad = all.emplace_back(FromJson<TransitionScreenAd>(Files::ReadJson(Files::Content() / (file + ".json"))));
        ad.Car = file.substr(file.find('/') + 1);
        if (MasterCatalog::FindCarOfFile(ad.Car)) continue;
        LogError(file + ".json advertises a car that can't be had");
        all.pop_back();
    }
    return all;
}

const std::vector<TransitionScreenAd>& TransitionScreenAd::All() {
    static const auto all = ReadAll();
    return all;
}

const TransitionScreenAd& TransitionScreenAd::Random() { return engine::Random::Shared().Pick(All()); }

}  // namespace vexa
