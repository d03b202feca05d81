#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "server/relay/RelayRace.h"
#include "server/relay/RelayRole.h"

namespace server {

// Players who look for a race wait here until there is somebody to race with. Then all who wait, up to a full grid, are
// sent to a new room on the relay that is nearest to them.
class RelayMatches : public RelayRole {
public:
    static constexpr std::size_t Cars = RelayRace::Cars;
    static constexpr double LongestGathering = 1.75;  // seconds from when two are there

    // `relays` as the game's servers list them; an empty host stands for the one at which players found this port.
    explicit RelayMatches(engine::Json relays) : _relays(std::move(relays)) {}

    void Leave(RelayGuest& guest) override;
    void Tick() override { Match(Clock()); }
    void Match(double now);
    std::size_t Waiting() const { return _waiting.size(); }

private:
    struct Searcher {
        RelayGuest* Guest = nullptr;
        std::int64_t UserId = 0;
        std::map<std::int64_t, std::int64_t> Pings;  // milliseconds, by the relay's id
    };

    void Command(RelayGuest& guest, const engine::Json& command) override;
    const engine::Json& Nearest(const std::vector<Searcher>& together) const;

    engine::Json _relays;
    std::vector<Searcher> _waiting;  // who came first is first
    std::optional<double> _gatheringSince;
};

}  // namespace server
