#include "server/relay/RelayMatches.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "protocol/Limits.h"
#include "protocol/relay/RoomWords.h"
#include "server/http/HomeOf.h"
#include "server/relay/RelayTicket.h"

namespace server {

using engine::Json;
using vexa::MemberWords;

void RelayMatches::Command(RelayGuest& guest, const Json& command) {
    if (!command.Has("Room")) return;  // only a search names one
    const Json data = Changed(Json::Object(), command["ClientData"]);
    Leave(guest);
    Searcher searcher{&guest, data.At("User.Id").AsInt(), {}};
    for (const Json& ping : data[MemberWords::Pings].Items()) searcher.Pings[ping["Id"].AsInt()] = ping["Ping"].AsInt();
    _waiting.push_back(std::move(searcher));
    guest.IsIn = true;
}

void RelayMatches::Leave(RelayGuest& guest) {
    guest.IsIn = false;
    std::erase_if(_waiting, [&](const Searcher& searcher) { return searcher.Guest == &guest; });
}

// The relay whose farthest player is the least far. A relay that a player didn't measure isn't far for him.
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

// An address from which many are matched and few come would spoil the races of others. For a while it races apart: only
// with addresses like it.
std::set<std::string> RelayMatches::AddressesApart(double now) {
    std::erase_if(_parties, [=](const Party& party) { return now - party.When > Remembered; });
    std::map<std::string, std::size_t> sent, came, racing;
    for (Party& party : _parties) {
        if (now - party.When < LongestWay) party.Came = Races->CountFrom(party.Room, party.Address);
        sent[party.Address] += party.Sent;
        came[party.Address] += party.Came;
        if (now - party.When < vexa::Limits::ShortestRace) racing[party.Address] += party.Sent;
    }
    std::set<std::string> apart;
    for (const auto& [address, count] : sent) {
        const bool mostDontCome = count > 2 * came[address] + MostForgiven;  // fewer than half have come
        if (mostDontCome || racing[address] > MostRacing) apart.insert(address);
    }
    return apart;
}

// A newcomer may have a friend who begins his search some seconds later. Until then he is kept out of other matches.
const RelayGuest* RelayMatches::KeptNewcomer(const std::set<std::string>& apart, double now) const {
    std::set<std::string> matched;  // addresses of players who were matched just now
    std::map<std::string, int> matches;
    for (const Party& party : _parties) {
        if (now - party.When >= vexa::Limits::ShortestRace) continue;
        // A player stays new after one match that he has left again: he may be looking for a friend whom he missed.
        if (++matches[party.Address] > 1 || party.Came > 0) matched.insert(party.Address);
    }
    const Searcher* newcomer = nullptr;
    std::set<std::string> others;  // addresses of others with whom the newcomer could race
    for (const Searcher& searcher : _waiting) {
        const std::string& address = searcher.Guest->Address;
        if (apart.contains(address)) continue;
        if (matched.contains(address)) {
            others.insert(address);
            continue;
        }
        if (newcomer) return nullptr;  // the two may be the friends
        newcomer = &searcher;
    }
    // When players from two other addresses are there, he races with them instead.
    const bool isKept = newcomer && others.size() < 2 && now - *newcomer->Since < LongestHope;
    return isKept ? newcomer->Guest : nullptr;
}

std::vector<RelayMatches::Searcher> RelayMatches::Gather(const std::function<bool(const RelayGuest&)>& isMeant,
                                                         double now) {
    std::map<std::string, std::size_t> homes;
    // Each player with the number of those who came before him from his address.
    std::vector<std::pair<std::size_t, Searcher*>> together;
    for (Searcher& searcher : _waiting)
        if (isMeant(*searcher.Guest)) together.emplace_back(homes[searcher.Guest->Address]++, &searcher);
    if (together.size() < 2) return {};
    const double secondCame = *together[1].second->Since;
    std::ranges::stable_sort(together, {}, &std::pair<std::size_t, Searcher*>::first);
    // Sorted so, the second one is the first player from another address, if there is any. The gathering begins when he
    // came: many from one address don't shorten it for the others. But links that come and go could put it off for
    // ever, so it begins at most LongestGathering seconds after the second of all players.
    const double othersCame = *together[1].second->Since;
    const double since = std::min(othersCame, secondCame + LongestGathering);
    // A full grid starts at once, except when some addresses fill several of its places: then players from further
    // addresses may still come and take turns with them.
    const bool isFull = together.size() >= Cars && (homes.size() == 1 || homes.size() >= Cars);
    if (!isFull && now - since < LongestGathering) return {};
    std::vector<Searcher> next;
    for (const auto& [turn, searcher] : together)
        if (next.size() < Cars) next.push_back(*searcher);
    std::erase_if(_waiting, [&](const Searcher& searcher) {
        return std::ranges::find(next, searcher.Guest, &Searcher::Guest) != next.end();
    });
    return next;
}

void RelayMatches::Send(const std::vector<Searcher>& together, double now) {
    std::vector<RelayTicket> tickets = RelayTicket::ForMatch(together.size());
    const std::string room = tickets.front().Room;
    Json users = Json::Array();
    for (const Searcher& searcher : together) users.Add(searcher.UserId);
    Json game =
        Json::Object({{"Room", ""}, {"Scene", "QuickRaceScene"}, {"MatchFound", true}, {"Server", Nearest(together)}});
    std::map<std::string, std::size_t> homes;
    for (const Searcher& searcher : together) {
        ++homes[searcher.Guest->Address];
        searcher.Guest->IsIn = false;
        game.Set("Room", tickets.back().Text());
        tickets.pop_back();
        const std::size_t sentBefore = BytesSent;
        searcher.Guest->SendCommand(Json::Object({{"Game", game}, {"Clients", users}, {"Time", 0}}));
        // No packet of the player asked for this answer, so the bytes are charged to his address here.
        const auto home = Homes->All.find(searcher.Guest->Address);
        if (home != Homes->All.end() && !IsThisMachine(home->first))
            home->second.Line.CountSent(BytesSent - sentBefore, Clock());
    }
    for (const auto& [address, count] : homes)
        if (Races) _parties.push_back({room, address, now, count});
}

// Three rounds. First, everybody is matched except a kept newcomer and the addresses that race apart. Second, the
// addresses that race apart, among themselves: friends who missed each other, and left some races early for it, meet
// there. Third, when somebody has waited for too long, all who are left.
void RelayMatches::Match(double now) {
    for (Searcher& searcher : _waiting)
        if (!searcher.Since) searcher.Since = now;
    const auto matchAll = [&](const std::function<bool(const RelayGuest&)>& isMeant) {
        for (auto next = Gather(isMeant, now); !next.empty(); next = Gather(isMeant, now)) Send(next, now);
    };
    const std::set<std::string> apart = AddressesApart(now);
    const RelayGuest* kept = KeptNewcomer(apart, now);
    matchAll([&](const RelayGuest& guest) { return &guest != kept && !apart.contains(guest.Address); });
    matchAll([&](const RelayGuest& guest) { return apart.contains(guest.Address); });
    const bool isSomebodyAlone = std::ranges::any_of(_waiting, [&](const Searcher& searcher) {
        return now - *searcher.Since >= LongestAlone && !apart.contains(searcher.Guest->Address);
    });
    if (isSomebodyAlone) matchAll([](const RelayGuest&) { return true; });
}

}  // namespace server
