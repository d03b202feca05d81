#include "server/relay/RelayMatches.h"

#include <algorithm>
#include <limits>

#include "engine/base/text/Codec.h"

namespace server {

using engine::Json;

void RelayMatches::Command(RelayGuest& guest, const Json& command) {
    if (!command.Has("Room")) return;
    const Json data = Changed(Json::Object(), command["ClientData"]);
    Leave(guest);
    Searcher searcher{&guest, data.At("User.Id").AsInt(), {}};
    for (const Json& ping : data["Pings"].Items()) searcher.Pings[ping["Id"].AsInt()] = ping["Ping"].AsInt();
    _waiting.push_back(std::move(searcher));
    guest.IsIn = true;
}

void RelayMatches::Leave(RelayGuest& guest) {
    guest.IsIn = false;
    std::erase_if(_waiting, [&](const Searcher& searcher) { return searcher.Guest == &guest; });
    if (_waiting.size() < 2) _gatheringSince.reset();
}

// The one whose farthest player is the least far. Who didn't measure a relay doesn't speak against it.
const Json& RelayMatches::Nearest(const std::vector<Searcher>& together) const {
    constexpr std::int64_t unknown = std::numeric_limits<std::int64_t>::max();
    const Json* nearest = nullptr;
    std::int64_t least = unknown;
    for (const Json& relay : _relays.Items()) {
        if (relay.Has("IsEnabled") && !relay["IsEnabled"].AsBool()) continue;
        std::int64_t farthest = -1;
        for (const Searcher& searcher : together)
            if (const auto ping = searcher.Pings.find(relay["Id"].AsInt()); ping != searcher.Pings.end())
                farthest = std::max(farthest, ping->second);
        if (farthest < 0) farthest = unknown;
        if (nearest && farthest >= least) continue;
        least = farthest;
        nearest = &relay;
    }
    return nearest ? *nearest : _relays.Items().front();
}

// Nobody else can guess it.
static std::string NewRoom(std::size_t people) {
    return std::to_string(people) + "/" + engine::HexText(engine::SecretBytes(16));
}

void RelayMatches::Match(double now) {
    while (_waiting.size() >= 2) {
        if (!_gatheringSince) _gatheringSince = now;
        if (_waiting.size() < Cars && now - *_gatheringSince < LongestGathering) return;
        const auto end = _waiting.begin() + static_cast<std::ptrdiff_t>(std::min(_waiting.size(), Cars));
        const std::vector<Searcher> together(_waiting.begin(), end);
        _waiting.erase(_waiting.begin(), end);
        _gatheringSince.reset();
        Json users = Json::Array();
        for (const Searcher& searcher : together) users.Add(searcher.UserId);
        const Json found = Json::Object({{"Game", Json::Object({{"Room", NewRoom(together.size())},
                                                                {"Scene", "QuickRaceScene"},
                                                                {"MatchFound", true},
                                                                {"Server", Nearest(together)}})},
                                         {"Clients", std::move(users)},
                                         {"Time", 0}});
        for (const Searcher& searcher : together) {
            searcher.Guest->IsIn = false;
            searcher.Guest->SendCommand(found);
        }
    }
    _gatheringSince.reset();
}

}  // namespace server
