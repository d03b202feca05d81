#include "server/Allowance.h"

#include <algorithm>

#include "engine/base/Log.h"

namespace server {

static constexpr std::int64_t Day = 86400, Month = 30 * Day;

bool Allowance::Take(const std::string& address, std::int64_t bytes, std::int64_t now, std::uintmax_t free) {
    // The bytes that an address may add: fewer on a nearly full disk.
    const auto most = static_cast<std::int64_t>(std::min(static_cast<std::uintmax_t>(Most.load()), free / PartsOfRoom));
    // How many of the bytes that an address has added still count. The others are forgotten: `most` bytes in a month,
    // little by little.
    const auto stillCounted = [=](const Added& added) {
        const std::int64_t passed = std::clamp<std::int64_t>(now - added.Since, 0, Month);
        return std::max<std::int64_t>(added.Bytes - most * passed / Month, 0);
    };
    constexpr std::size_t ManyAddresses = 10000;  // with more, addresses without counted bytes are dropped
    if (_added.size() > ManyAddresses)
        std::erase_if(_added, [&](const auto& entry) { return stillCounted(entry.second) == 0; });
    Added& added = _added[address];
    const std::int64_t sum = stillCounted(added) + bytes;
    const bool isTooMuch = bytes > 0 && sum > most;
    if (isTooMuch) {
        // An address that goes on trying is logged only once, and again after a day without a refusal.
        const bool wasRefusedLately = now >= added.Refused && now - added.Refused < Day;
        if (!wasRefusedLately)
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
