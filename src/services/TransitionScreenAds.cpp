#include "services/TransitionScreenAds.h"

#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

std::string TransitionScreenAd::ProductSprite() const { return MasterCatalog::GetCarAssetData(Car).CardIcon; }
std::string TransitionScreenAd::ProductName() const { return MasterCatalog::GetCarAssetData(Car).Name(); }

const std::vector<TransitionScreenAd>& TransitionScreenAd::All() {
    static const auto all = FromJson<std::vector<TransitionScreenAd>>(
        Files::ReadJson(Files::Content() / "catalog" / "advertisements.json"));
    return all;
}

const TransitionScreenAd& TransitionScreenAd::Random() { return engine::Random::Shared().Pick(All()); }

}  // namespace vexa
