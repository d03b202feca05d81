#include "server/Allowance.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/text/Codec.h"

namespace server {

static constexpr std::int64_t Day = 86400, Month = 30 * Day;
static constexpr std::size_t MostRemembered = 10000;

bool Allowance::Take(const std::string& address, std::int64_t bytes, std::int64_t now, std::uintmax_t free) {
    const auto most = static_cast<std::int64_t>(std::min(static_cast<std::uintmax_t>(Most.load()), free / ShareOfRoom));
    const auto remaining = [=](const Left& left) {
        const std::int64_t passed = std::clamp<std::int64_t>(now - left.Since, 0, Month);
        return std::max<std::int64_t>(left.Bytes - most * passed / Month, 0);
    };
    if (_all.size() > MostRemembered)
        std::erase_if(_all, [&](const auto& entry) { return remaining(entry.second) == 0; });
    Left& left = _all[address];
    const std::int64_t sum = remaining(left) + bytes;
    if (bytes > 0 && sum > most) {
        if (now - left.Told >= Day || now < left.Told)
            engine::LogWarning("Players from " + address +
                               " have left as much here as one address may: for some days " +
                               "nothing is saved that takes more room");
        left.Told = std::max<std::int64_t>(now, 1);
        return false;
    }
    left.Bytes = std::max<std::int64_t>(sum, 0);
    left.Since = now;
    return true;
}

std::string Guest::Home() { return _address ? engine::HexText(engine::Sha256(*_address)).substr(0, 16) : ""; }

}  // namespace server
