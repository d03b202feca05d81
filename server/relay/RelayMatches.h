#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "server/relay/RelayRace.h"
#include "server/relay/RelayRole.h"

namespace server {

// Players who look for a race wait here until there is somebody to race with. Then all who wait, up to a full grid, are
// sent to a new room on the relay that is nearest to them. Addresses take turns, so that nobody fills a grid by himself
// while others wait. Those from which most never come are sent only to each other for a while.
class RelayMatches : public RelayRole {
public:
    static constexpr std::size_t Cars = RelayRace::Cars;
    // Seconds from when two are there. Friends begin their search some seconds apart, and whoever else waits there
    // shall not take the first of them away.
    static constexpr double LongestGathering = 4;
    // Seconds in which who is alone waits for somebody else than those who are sent off all the time.
    static constexpr double LongestHope = 12;
    // Seconds until who is alone meets also those who stay apart: a friend may have missed him some times. Soon after
    // that his game would go on without others.
    static constexpr double LongestAlone = 15;
    static constexpr double LongestWay = 50;        // seconds until who has come has driven off
    static constexpr double Remembered = 300;       // seconds, who hasn't
    static constexpr std::size_t MostForgiven = 2;  // who leave early, or whose link fails
    static constexpr std::size_t MostRacing = 12;   // of an address, before it races apart from others

    // `relays` as the game's servers list them; an empty host stands for the one at which players found this port.
    explicit RelayMatches(engine::Json relays) : _relays(std::move(relays)) {}

    // Where they meet, when that is here. Elsewhere nobody tells who has come.
    const RelayRooms* Races = nullptr;

    void Leave(RelayGuest& guest) override;
    void Tick() override { Match(Clock()); }
    void Match(double now);
    std::size_t Waiting() const { return _waiting.size(); }

private:
    struct Searcher {
        RelayGuest* Guest = nullptr;
        std::int64_t UserId = 0;
        std::map<std::int64_t, std::int64_t> Pings;  // milliseconds, by the relay's id
        std::optional<double> Since = {};
    };
    // Those of one address who were sent to a room.
    struct Party {
        std::string Room, Address;
        double When = 0;
        std::size_t Sent = 0, Came = 0;
    };

    void Command(RelayGuest& guest, const engine::Json& command) override;
    const engine::Json& Nearest(const std::vector<Searcher>& together) const;
    // Addresses of which most who were sent never came, or of which too many are racing already.
    std::set<std::string> WhoStayAway(double now);
    // The only one from whose address nobody races, or is sent off again and again, while he may still meet another;
    // null when there are more, or busy people of several addresses.
    const RelayGuest* WhoHopes(const std::set<std::string>& away, double now) const;
    // Takes out those who race next, of these; nobody while it is better to wait.
    std::vector<Searcher> Gather(const std::function<bool(const RelayGuest&)>& isMeant, double now);
    void Send(const std::vector<Searcher>& together, double now);

    engine::Json _relays;
    std::vector<Searcher> _waiting;  // who came first is first
    std::vector<Party> _parties;     // of late
};

}  // namespace server
