#include "services/OrvelAdMediation.h"

#include "services/Analytics.h"
#include "services/ostrel/Api.h"

namespace vexa {

// The game's own advertisements have one error code only: there was no screen for them, or it closed too early.
static constexpr int NothingToShow = 1;

static void Report(AdKind kind, const std::string& placement, ShowResult result) {
    const bool isVideo = kind == AdKind::RewardedVideo;
    if (result == ShowResult::Finished) {
        Analytics::LogEvent("AD_WATCHED",
                            {{isVideo ? "RewardedVideoAdRewardedEvent" : "InterstitialAdClosedEvent", placement}});
        Ostrel::Api::AdWatched(placement, 0, 0);  // the game's own advertisements pay nothing
    }
    if (result == ShowResult::Failed)
        Analytics::LogEvent("AD_FAILED", {{isVideo ? "RewardedVideoAdShowFailedEvent" : "InterstitialAdShowFailedEvent",
                                           NothingToShow}});
}

void OrvelAdMediation::Show(AdKind kind, const std::string& placement, std::function<void(ShowResult)> callback) {
    const auto once = std::make_shared<std::function<void(ShowResult)>>(std::move(callback));
    _provider->Show(kind, placement, [kind, placement, once](ShowResult result) {
        const auto tell = std::exchange(*once, {});
        if (!tell) return;  // the service has already reported the end of this advertisement
        tell(result);
        Report(kind, placement, result);
    });
}

}  // namespace vexa
