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

// Players who look for a race wait in `_waiting`. `Match` sends some of them together to a room where they race: a
// match. For each match, `_parties` remembers how many of each address were sent to the room, and how many came.
// Players who leave the room soon after the match count as if they hadn't come.
//
// Anybody can open many links from his address, so all players of one address count together. When few of them come to
// their matches, or very many are racing, the address "races apart" for a while: only with others like it. So it
// doesn't spoil the races of others.
//
// A newcomer is a player from whose address nobody was matched just now. He may have a friend who begins his search
// some seconds later, so he is kept out of matches for a while.

void RelayMatches::Command(RelayGuest& guest, const Json& command) {
    // A player who searches for a race sends a command with a "Room". The room's name doesn't matter, since each match
    // gets a new room. Other commands mean nothing here.
    if (!command.Has("Room")) return;
    const Json noDataYet = Json::Object();
    // `Changed` throws when the player sends too much.
    const Json data = Changed(noDataYet, command["ClientData"]);
    Leave(guest);  // a player who waits already begins anew
    Searcher searcher{&guest, data.At("User.Id").AsInt(), {}};
    for (const Json& ping : data[MemberWords::Pings].Items()) searcher.Pings[ping["Id"].AsInt()] = ping["Ping"].AsInt();
    _waiting.push_back(std::move(searcher));
    guest.IsIn = true;
}

void RelayMatches::Leave(RelayGuest& guest) {
    guest.IsIn = false;
    std::erase_if(_waiting, [&](const Searcher& searcher) { return searcher.Guest == &guest; });
}

void RelayMatches::Match(double now) {
    for (Searcher& searcher : _waiting)
        if (!searcher.Since) searcher.Since = now;
    const auto matchAll = [&](const std::function<bool(const RelayGuest&)>& isMeant) {
        for (auto next = Gather(isMeant, now); !next.empty(); next = Gather(isMeant, now)) Send(next, now);
    };
    CountWhoCame(now);
    const std::set<std::string> apart = AddressesApart(now);
    const RelayGuest* kept = KeptNewcomer(apart, now);
    // First, everybody except a kept newcomer and the addresses that race apart.
    matchAll([&](const RelayGuest& guest) { return &guest != kept && !apart.contains(guest.Address); });
    // Second, the addresses that race apart, with each other. Not all of them mean harm. Two friends, for example, may
    // have been sent to different races and have left early to search again.
    matchAll([&](const RelayGuest& guest) { return apart.contains(guest.Address); });
    // Third, all who are left, even if some of them race apart. This happens only when somebody who doesn't race apart
    // has waited for too long.
    const bool isSomebodyAlone = std::ranges::any_of(_waiting, [&](const Searcher& searcher) {
        return now - *searcher.Since >= LongestAlone && !apart.contains(searcher.Guest->Address);
    });
    if (isSomebodyAlone) matchAll([](const RelayGuest&) { return true; });
}

void RelayMatches::CountWhoCame(double now) {
    std::erase_if(_parties, [=](const Party& party) { return now - party.When > Remembered; });
    for (Party& party : _parties) {
        // While players may still be on their way, each call counts anew, without those who have left again. Later the
        // number stays as it is.
        const bool maySomeStillCome = now - party.When < LongestWay;
        if (maySomeStillCome) party.Came = Races->CountFrom(party.Room, party.Address);
    }
}

std::set<std::string> RelayMatches::AddressesApart(double now) const {
    std::map<std::string, std::size_t> sent, came, racing;
    for (const Party& party : _parties) {
        sent[party.Address] += party.Sent;
        came[party.Address] += party.Came;
        if (now - party.When < vexa::Limits::ShortestRace) racing[party.Address] += party.Sent;
    }
    std::set<std::string> apart;
    for (const auto& [address, sentFromThere] : sent) {
        const std::size_t cameFromThere = came[address];
        // As many players may stay away as have come, and a few more.
        const std::size_t mayStayAway = cameFromThere + MostForgiven;
        const bool tooManyStayAway = sentFromThere > cameFromThere + mayStayAway;
        if (tooManyStayAway || racing[address] > MostRacing) apart.insert(address);
    }
    return apart;
}

std::set<std::string> RelayMatches::AddressesMatched(double now) const {
    std::set<std::string> matched;
    std::map<std::string, int> matches;
    for (const Party& party : _parties) {
        if (now - party.When >= vexa::Limits::ShortestRace) continue;
        const bool isFirstMatch = ++matches[party.Address] == 1;
        const bool nobodyCame = party.Came == 0;
        // A player who left his first match at once may still look for a friend whom he missed. So he stays a newcomer
        // until he is matched once more.
        if (isFirstMatch && nobodyCame) continue;
        matched.insert(party.Address);
    }
    return matched;
}

const RelayGuest* RelayMatches::KeptNewcomer(const std::set<std::string>& apart, double now) const {
    const std::set<std::string> matched = AddressesMatched(now);
    std::vector<const Searcher*> newcomers;
    std::set<std::string> others;  // addresses of players who are no newcomers
    for (const Searcher& searcher : _waiting) {
        const std::string& address = searcher.Guest->Address;
        if (apart.contains(address)) continue;
        if (matched.contains(address))
            others.insert(address);
        else
            newcomers.push_back(&searcher);
    }
    if (newcomers.size() != 1) return nullptr;  // two newcomers may be the friends: they race together
    const bool hasWaitedLong = now - *newcomers.front()->Since >= LongestHope;
    // The newcomer may race at once when players from two other addresses wait. A single address isn't enough: somebody
    // there may search all the time, and would take each newcomer away from his friend.
    const bool mayRace = hasWaitedLong || others.size() >= 2;
    return mayRace ? nullptr : newcomers.front()->Guest;
}

std::vector<RelayMatches::Searcher> RelayMatches::Gather(const std::function<bool(const RelayGuest&)>& isMeant,
                                                         double now) {
    struct Entry {
        std::size_t Turn = 0;  // the number of players from the same address who came before this one
        const Searcher* Player = nullptr;
    };
    std::vector<Entry> together;                     // at first in the order in which they came
    std::map<std::string, std::size_t> playersFrom;  // the number of players from each address
    for (const Searcher& searcher : _waiting)
        if (isMeant(*searcher.Guest)) together.push_back({playersFrom[searcher.Guest->Address]++, &searcher});
    if (together.size() < 2) return {};
    const double secondPlayerCame = *together[1].Player->Since;

    // Addresses take turns: first comes one player from each of them, then the second ones.
    std::ranges::stable_sort(together, {}, &Entry::Turn);
    // Now the first player from a second address stands in the second place. If all players are from one address, the
    // order is still the one in which they came.
    const double secondAddressCame = *together[1].Player->Since;

    // All wait LongestGathering seconds for more players. Usually this wait begins at `secondAddressCame`, because the
    // player who came at that moment may have a friend close behind. But it begins at `latestBeginning` at the latest:
    // otherwise somebody who leaves and comes back again and again could keep two players of one address from racing.
    const double latestBeginning = secondPlayerCame + LongestGathering;
    const double waitBegan = std::min(secondAddressCame, latestBeginning);
    // A full grid starts at once when everybody has an address of his own, or when all are from one, like a school.
    // Otherwise somebody from another address may still come, and take the place of a player whose address has several.
    const bool isFull = together.size() >= Cars && (playersFrom.size() == 1 || playersFrom.size() >= Cars);
    if (!isFull && now - waitBegan < LongestGathering) return {};

    std::vector<Searcher> next;
    for (const Entry& entry : together)
        if (next.size() < Cars) next.push_back(*entry.Player);
    std::erase_if(_waiting, [&](const Searcher& searcher) {
        return std::ranges::find(next, searcher.Guest, &Searcher::Guest) != next.end();
    });
    return next;
}

// The longest ping that one of the players has to the relay, in milliseconds. Players who haven't measured their ping
// to this relay are left out. When nobody has measured it, the answer is the largest number, so that any other relay is
// nearer.
std::int64_t RelayMatches::LongestPing(const std::vector<Searcher>& together, std::int64_t relay) {
    std::int64_t longest = -1;
    for (const Searcher& searcher : together)
        if (const auto ping = searcher.Pings.find(relay); ping != searcher.Pings.end())
            longest = std::max(longest, ping->second);
    return longest < 0 ? std::numeric_limits<std::int64_t>::max() : longest;
}

const Json& RelayMatches::Nearest(const std::vector<Searcher>& together) const {
    const Json* nearest = nullptr;
    std::int64_t shortest = 0;
    for (const Json& relay : _relays.Items()) {
        if (relay.Has("IsEnabled") && !relay["IsEnabled"].AsBool()) continue;
        const std::int64_t ping = LongestPing(together, relay["Id"].AsInt());
        if (nearest && ping >= shortest) continue;
        nearest = &relay;
        shortest = ping;
    }
    return nearest ? *nearest : _relays.Items().front();
}

void RelayMatches::Send(const std::vector<Searcher>& together, double now) {
    std::vector<RelayTicket> tickets = RelayTicket::ForMatch(together.size());
    const std::string room = tickets.front().Room;
    Json users = Json::Array();
    for (const Searcher& searcher : together) users.Add(searcher.UserId);
    Json game =
        Json::Object({{"Room", ""}, {"Scene", "QuickRaceScene"}, {"MatchFound", true}, {"Server", Nearest(together)}});
    std::map<std::string, std::size_t> playersFrom;  // the number of players from each address
    for (const Searcher& searcher : together) {
        ++playersFrom[searcher.Guest->Address];
        searcher.Guest->IsIn = false;
        game.Set("Room", tickets.back().Text());
        tickets.pop_back();
        SendAndCharge(*searcher.Guest, Json::Object({{"Game", game}, {"Clients", users}, {"Time", 0}}));
    }
    if (!Races) return;
    for (const auto& [address, count] : playersFrom) _parties.push_back({room, address, now, count});
}

// RelayLink charges a player's address only for what is sent in answer to his packets. This command is sent without a
// packet from him, so its bytes are charged here. `Homes` keeps the account of each address.
void RelayMatches::SendAndCharge(RelayGuest& guest, const Json& command) {
    const std::size_t sentBefore = BytesSent;
    guest.SendCommand(command);
    const auto home = Homes->All.find(guest.Address);
    if (home != Homes->All.end() && !IsThisMachine(home->first))
        home->second.Line.CountSent(BytesSent - sentBefore, Clock());
}

}  // namespace server
