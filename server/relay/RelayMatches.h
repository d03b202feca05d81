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
// sent to a new room on the relay that is nearest to them. Addresses take turns, so that one with many links doesn't
// fill a grid while others wait. Friends who search at the same time meet, whatever somebody with many links does
// meanwhile.
class RelayMatches : public RelayRole {
public:
    static constexpr std::size_t Cars = RelayRace::Cars;
    // Seconds for which two players wait for more: friends begin their search some seconds apart, and a stranger in
    // between mustn't take the first of them away.
    static constexpr double LongestGathering = 4;
    // Seconds for which a newcomer is kept waiting for another newcomer: see KeptNewcomer.
    static constexpr double LongestHope = 12;
    static constexpr double LongestWay = 50;   // seconds from a match until its players have driven off
    static constexpr double Remembered = 300;  // seconds for which a match counts for its addresses
    // The players of some addresses "race apart": only with players of other such addresses. An address is one of these
    // when more than MostRacing of its players are racing already, or when those who left early or never drove off
    // outnumber its other players by more than MostForgiven.
    static constexpr std::size_t MostForgiven = 2, MostRacing = 12;
    // Seconds until a player races with anybody who waits, also with those who race apart. Soon after that his game
    // would go on without others.
    static constexpr double LongestAlone = 15;

    // `relays` are those to which players may be sent to race, as the game's servers list them. An empty host stands
    // for the address at which a player has found this search.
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
        double When = 0;
        std::size_t Sent = 0, Came = 0;
    };

    void Command(RelayGuest& guest, const engine::Json& command) override;
    // Counts who has come to the last matches.
    void CountWhoCame(double now);
    // The addresses that race apart: most players from there never drove off, or too many of them are racing already.
    std::set<std::string> AddressesApart(double now) const;
    // Addresses from which players were matched just now. A player from any other address is a newcomer.
    std::set<std::string> AddressesMatched(double now) const;
    // A newcomer may have a friend who begins his search some seconds later. Until then he is kept out of matches; null
    // when nobody is.
    const RelayGuest* KeptNewcomer(const std::set<std::string>& apart, double now) const;
    // Takes the players of the next race out of those for whom `isMeant` holds; nobody while it is better to wait.
    std::vector<Searcher> Gather(const std::function<bool(const RelayGuest&)>& isMeant, double now);
    static std::int64_t LongestPing(const std::vector<Searcher>& together, std::int64_t relay);
    // The relay whose farthest player is the least far.
    const engine::Json& Nearest(const std::vector<Searcher>& together) const;
    // Tells the players their room.
    void Send(const std::vector<Searcher>& together, double now);
    // Sends the command to the player, and counts its bytes against the limit of his address.
    void SendAndCharge(RelayGuest& guest, const engine::Json& command);

    engine::Json _relays;
    std::vector<Searcher> _waiting;  // players who wait, the first one first
    std::vector<Party> _parties;     // sent within `Remembered`; none without `Races`
};

}  // namespace server
