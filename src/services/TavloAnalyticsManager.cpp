#include "services/TavloAnalyticsManager.h"

#include <algorithm>

#include "core/values/TheOne.h"

namespace vexa {

static RegisterComponent<TavloAnalyticsManager> managerRegistered("TavloAnalyticsManager");
static RegisterComponent<OrvelFirebase> firebaseRegistered("OrvelFirebase");

void TrackedAnalyticsAsset::Sort() { std::ranges::sort(TrackedAnalyticsInfo, {}, &AnalyticsDictionaryObject::StatId); }

void TavloAnalyticsManager::Initialize(StatsManager& statsManager) {
    // `Stats` may point to the statistics of an earlier login, which no longer exist. So this listener can't unregister
    // from them.
    Stats.clear();
    _tracked.clear();
    for (const AnalyticsDictionaryObject& tracked : TrackedAnalytics.TrackedAnalyticsInfo) {
        const auto stat = statsManager.StatDictionary.find(tracked.StatId);
        if (stat == statsManager.StatDictionary.end()) continue;
        _tracked[tracked.StatId] = tracked.AnalyticUpdateBase;
        Stats.push_back(stat->second);
    }
    ResponseAction = [](const Stat&, const Stat&) {};  // no service takes the updates yet
    // Initialize may be called again with the same statistics. This listener mustn't be registered with them twice.
    UnRegisterListeners();
    RegisterListeners();
}

std::string TavloAnalyticsManager::UpdateName(const std::string& statId) const {
    const auto found = _tracked.find(statId);
    if (found == _tracked.end()) return "";
    return statId + (found->second == AnalyticUpdateBase::Update ? ":Update" : ":Overall");
}

OrvelFirebase* OrvelFirebase::Instance() { return FindTheOne<OrvelFirebase>(); }

}  // namespace vexa
