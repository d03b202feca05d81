#pragma once

#include <string>

#include "engine/base/text/Describe.h"
#include "server/Brake.h"
#include "server/Caller.h"
#include "server/Clock.h"
#include "server/Friends.h"
#include "server/Ghosts.h"
#include "server/Mail.h"
#include "server/Players.h"
#include "server/Receipts.h"
#include "server/Refusal.h"
#include "server/accounts/Achievements.h"
#include "server/accounts/ServiceAccounts.h"
#include "server/events/HotLapEvents.h"
#include "server/people/People.h"
#include "server/teams/Teams.h"

namespace server {

// All that the server keeps.
struct Stores {
    // `folder` is the server's folder, `file` its database, and `copy` the last copy of this database.
    Stores(const std::filesystem::path& folder, const std::filesystem::path& file, const std::filesystem::path& copy)
        : Base(file),
          People(folder),
          Players(Base, copy),
          Ghosts(Base),
          Receipts(Base),
          Mail(Base),
          Friends(Base),
          Events(Base, People, Mail),
          Teams(Base, People, Mail),
          ServiceAccounts(Base),
          Achievements(Base) {}
    Database Base;
    server::People People;
    server::Players Players;
    server::Ghosts Ghosts;
    server::Receipts Receipts;
    server::Mail Mail;
    server::Friends Friends;
    HotLapEvents Events;
    server::Teams Teams;
    server::ServiceAccounts ServiceAccounts;
    server::Achievements Achievements;

    // All brakes limit what comes from one network address. Several players may play at the same address.

    // `Invitations`: how many invitations an address may send to one player in a day. `Applications`: how many requests
    // it may send in a day to join one team. Both are enough for a whole team that plays at one address. More of them
    // would bury what other people send.
    Brake Invitations{server::Teams::Capacity, 86400}, Applications{server::Teams::Capacity, 86400};
    // How often players at an address may join one team in a day. The team's chat has a line for everybody that comes
    // or goes, and these lines shouldn't fill the chat.
    Brake Comings{2 * server::Teams::Capacity, 86400};
    // How often players at an address may join made-up teams in a month. The free places in these teams are for
    // everybody.
    Brake Settlers{200, 30 * 86400};
    // How many invitations, requests and joins may come from an address in a day, all added up. The brakes for one
    // player or one team aren't enough: anybody can found more and more teams, and each would have limits of its own.
    Brake Dealings{5000, 86400};
};

// One call of a player who has logged in.
struct Call {
    Stores& Kept;
    std::string Player;  // the caller
    const Json& Data;    // what the caller's game has sent
    // The caller's network address. Empty for the host: the player whose game runs the server. No brake limits the
    // host.
    std::string Address = {};

    // Names the sender of the notes that this call puts into mailboxes. A mailbox takes only a few notes from one
    // sender. Anybody can make up more players, so the sender is the caller's address: Caller::AddressHash gives a hash
    // of it. The host has no address, and is named by his id.
    std::string Sender() const { return IsHost() ? Player : Caller::AddressHash(); }

    // MayInvite, MayApply and MayJoin return false when too much has come from the caller's address. Each call of them
    // counts as one more try.
    bool MayInvite(const std::string& player) const { return Take(Kept.Invitations, player); }
    bool MayApply(const std::string& team) const { return Take(Kept.Applications, team); }
    bool MayJoin(const std::string& team) const {
        if (!Take(Kept.Comings, team)) return false;
        const bool isMadeUp = Kept.People.TeamById(team) != nullptr;
        return !isMadeUp || IsHost() || Kept.Settlers.Take(Address, Clock::Now());
    }

    // Reads `Data` as a record of type T. When a value in `Data` is of the wrong kind, the call is refused with
    // the error type `blamed`.
    template <class T>
    T As(ServerErrorType blamed) const {
        engine::Problems problems;
        T record = engine::FromJson<T>(Data, &problems);
        if (!problems.empty()) throw Refusal(blamed, problems.front());
        return record;
    }

private:
    bool IsHost() const { return Address.empty(); }
    // `id` is the player or team with whom the caller deals.
    bool Take(Brake& brake, const std::string& id) const {
        if (IsHost()) return true;
        // Brakes keep the ids in memory, and a game could send a very long text as an id.
        constexpr std::size_t LongestId = 64;
        if (id.size() > LongestId) return false;
        return Kept.Dealings.Take(Address, Clock::Now()) && brake.Take(Address + " " + id, Clock::Now());
    }
};

// A path that games can call, and the function that answers there.
struct Endpoint {
    const char* Path;
    Json (*Answer)(const Call& call);
};

}  // namespace server
