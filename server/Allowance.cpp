#include "server/Allowance.h"

#include <algorithm>

#include "engine/base/Log.h"

namespace server {

static constexpr std::int64_t Day = 86400, Month = 30 * Day;
static constexpr std::size_t MostRemembered = 10000;  // addresses; with more, those without counted bytes are dropped

bool Allowance::Take(const std::string& address, std::int64_t bytes, std::int64_t now, std::uintmax_t free) {
    const auto most = static_cast<std::int64_t>(std::min(static_cast<std::uintmax_t>(Most.load()), free / PartsOfRoom));
    const auto stillCounted = [=](const Added& added) {
        const std::int64_t passed = std::clamp<std::int64_t>(now - added.Since, 0, Month);
        return std::max<std::int64_t>(added.Bytes - most * passed / Month, 0);
    };
    if (_added.size() > MostRemembered)
        std::erase_if(_added, [&](const auto& entry) { return stillCounted(entry.second) == 0; });
    Added& added = _added[address];
    const std::int64_t sum = stillCounted(added) + bytes;
    if (bytes > 0 && sum > most) {
        // Logged once, and again only after a whole day in which nothing was refused.
        if (now - added.Refused >= Day || now < added.Refused)
            engine::LogWarning("Players from " + address +
                               " have left as much here as one address may: for some days " +
                               "nothing is saved that takes more room");
        added.Refused = now;
        return false;
    }
    added.Bytes = std::max<std::int64_t>(sum, 0);
    added.Since = now;
    return true;
}

}  // namespace server
