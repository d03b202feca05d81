#pragma once

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "player/record/StatsManager.h"

namespace vexa {

// What an analytics service would be told of a statistic: each change, or the total.
enum class AnalyticUpdateBase { Update = 0, Overall = 1 };
inline constexpr std::string_view AnalyticUpdateBaseNames[] = {"Update", "Overall"};
constexpr std::span<const std::string_view> NamesOf(AnalyticUpdateBase) { return AnalyticUpdateBaseNames; }

struct AnalyticsDictionaryObject {
    std::string StatId;
    vexa::AnalyticUpdateBase AnalyticUpdateBase = vexa::AnalyticUpdateBase::Update;

    static void Describe(auto& type) {
        type.Field("StatId", &AnalyticsDictionaryObject::StatId);
        type.Field("AnalyticUpdateBase", &AnalyticsDictionaryObject::AnalyticUpdateBase);
    }
};

// The statistics that analytics follow; each stands in the list once.
struct TrackedAnalyticsAsset {
    std::vector<AnalyticsDictionaryObject> TrackedAnalyticsInfo;

    void Sort();  // by StatId
    static void Describe(auto& type) {
        type.Field("TrackedAnalyticsInfo", &TrackedAnalyticsAsset::TrackedAnalyticsInfo);
    }
};

// Listens to the tracked statistics, and knows the name under which an analytics service would get each of them. There
// is no such service yet, so nothing is sent.
class TavloAnalyticsManager : public GameEventListener {
public:
    TrackedAnalyticsAsset TrackedAnalytics;

    void Initialize(StatsManager& statsManager);
    // The name by which a service would hear of the statistic, such as "GamesPlayed:Update". Empty when the statistic
    // isn't tracked.
    std::string UpdateName(const std::string& statId) const;

    static void Describe(auto& type) { type.Field("TrackedAnalytics", &TavloAnalyticsManager::TrackedAnalytics); }

private:
    std::map<std::string, AnalyticUpdateBase> _tracked;  // what a service would be told, by StatId
};

// The place for a service that takes these statistics. Until there is one, this only keeps its object alive when scenes
// change.
class OrvelFirebase : public Component {
public:
    static OrvelFirebase* Instance();
    void OnCreated() override { Owner().Persist(); }
};

}  // namespace vexa
