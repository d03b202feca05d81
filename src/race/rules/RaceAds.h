#pragma once

#include <functional>
#include <string_view>

namespace vexa {

enum class RaceAdResult { Failed, Skipped, Finished };

// What result screens ask of the advertisements. Without any there are no offers, and nothing comes between races.
struct RaceAds {
    static inline std::function<bool(std::string_view placement)> IsAvailable = [](auto) { return false; };
    static inline std::function<void(std::string_view placement, std::function<void(RaceAdResult)>)> ShowRewarded =
        [](auto, const auto& done) { done(RaceAdResult::Failed); };
    // Shows one when it is due, then goes on.
    static inline std::function<void(std::function<void()> proceed)> ShowForced = [](const auto& proceed) {
        proceed();
    };
    static inline std::function<void()> ResetTimers = [] {};
};

}  // namespace vexa
