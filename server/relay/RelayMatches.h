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
// sent to a new room on the relay that is nearest to them. Addresses take turns, so that an address with many players
// doesn't fill a grid while players from other addresses wait. Friends who search at the same time are matched with
// each other. Even somebody who searches all the time, with many links at once, can't keep them apart.
//
// A newcomer is a player from whose address nobody was matched just now: in the last Limits::ShortestRace seconds.
class RelayMatches : public RelayRole {
public:
    static constexpr std::size_t Cars = RelayRace::Cars;
    // Seconds for which two players who could race wait for more players. Friends begin their search some seconds
    // apart. If the first friend was matched with a stranger at once, the second one would come too late.
    static constexpr double LongestGathering = 4;
    // Seconds for which a newcomer is kept waiting for another newcomer, who may be his friend: see KeptNewcomer.
    static constexpr double LongestHope = 12;
    // Seconds from a match until everybody who takes part in its race has driven off. A player who leaves before that
    // counts as not having come.
    static constexpr double LongestWay = 50;
    static constexpr double Remembered = 300;  // seconds for which `_parties` keeps a match
    // Some addresses "race apart": their players are matched only with players from addresses that race apart, too.
    // There are two reasons for this:
    // - More than MostRacing players from the address are racing already.
    // - Too many of its players leave early or never drive off: they outnumber its players who race by more than
    //   MostForgiven.
    static constexpr std::size_t MostForgiven = 2, MostRacing = 12;
    // Seconds until a player races with anybody who waits, also with those who race apart. Soon after that his game
    // would go on without others.
    static constexpr double LongestAlone = 15;

    // `relays` are those to which players may be sent to race, as the game's servers list them. An empty host stands
    // for the address at which the player has reached this server.
    explicit RelayMatches(engine::Json relays) : _relays(std::move(relays)) {}

    // The rooms to which matches are sent when they are on this relay. Null when matches go to other relays, which
    // don't tell which players have come.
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
        std::optional<double> Since = {};            // when `Match` first saw him
    };
    // The players of one address who were sent to a room.
    struct Party {
        std::string Room, Address;
        double When = 0;       // when they were sent
        std::size_t Sent = 0;  // how many were sent
        // How many of them take part in the race. Counted anew until LongestWay seconds after the match: players who
        // leave before that are taken off again.
        std::size_t Came = 0;
    };

    void Command(RelayGuest& guest, const engine::Json& command) override;
    // Brings `Came` of the last matches up to date.
    void CountWhoCame(double now);
    // The addresses that race apart now: see MostForgiven.
    std::set<std::string> AddressesApart(double now) const;
    // Addresses from which players were matched just now. Players from all other addresses are newcomers.
    std::set<std::string> AddressesMatched(double now) const;
    // The newcomer who is kept out of matches for some seconds, because a friend of his may be about to search, too.
    // Null when no newcomer is kept out. `apart` are the addresses that race apart: players from there are ignored.
    const RelayGuest* KeptNewcomer(const std::set<std::string>& apart, double now) const;
    // Chooses the players of the next race, and takes them out of `_waiting`. Only players for whom `isMeant` is true
    // can be chosen. Returns nobody while it is better to wait for more players.
    std::vector<Searcher> Gather(const std::function<bool(const RelayGuest&)>& isMeant, double now);
    static std::int64_t LongestPing(const std::vector<Searcher>& together, std::int64_t relay);
    // The best relay for these players: the one for which their longest ping is the shortest.
    const engine::Json& Nearest(const std::vector<Searcher>& together) const;
    // Tells the players their room.
    void Send(const std::vector<Searcher>& together, double now);
    // Sends the command to the player, and counts its bytes against the limit of his address.
    void SendAndCharge(RelayGuest& guest, const engine::Json& command);

    engine::Json _relays;
    std::vector<Searcher> _waiting;  // players who wait, in the order in which they came
    std::vector<Party> _parties;     // of the last `Remembered` seconds; empty while `Races` is null
};

}  // namespace server
