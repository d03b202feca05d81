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
    const server::People People;
    server::Players Players;
    server::Ghosts Ghosts;
    server::Receipts Receipts;
    server::Mail Mail;
    server::Friends Friends;
    HotLapEvents Events;
    server::Teams Teams;
    server::ServiceAccounts ServiceAccounts;
    server::Achievements Achievements;
    // How many invitations to one player, and requests to join one team, an address may send in a day: enough for a
    // whole team that lives there. More would hide what others send.
    Brake Invitations{server::Teams::Capacity, 86400}, Applications{server::Teams::Capacity, 86400};
    // How often players of an address may join one team in a day: its chat tells of everybody that comes or goes.
    Brake Comings{2 * server::Teams::Capacity, 86400};
    // How often players of an address may join made-up teams in a month: the free places in them are for everybody.
    Brake Settlers{200, 30 * 86400};
    // How many invitations, requests and joins may come from one address in a day, all taken together. Most limits
    // above are for one player or one team each, and anybody can found teams without end.
    Brake Dealings{5000, 86400};
};

// One call of a player who has logged in.
struct Call {
    Stores& Kept;
    std::string Player;        // the caller
    const Json& Data;          // what was sent
    std::string Address = {};  // of the caller; empty for the host, whose tries aren't limited

    // The sender of the notes that this call writes. The caller's address counts as the sender, and not the player,
    // since anybody can make up more players at his address. The address is in the unreadable form in which the
    // database keeps it. The host has no address, so the host's player is the sender.
    std::string Sender() const { return Address.empty() ? Player : Caller::Home(); }
    // Each call of one of these three counts as one more try of the caller's address.
    bool MayInvite(const std::string& player) const { return Take(Kept.Invitations, player); }
    bool MayApply(const std::string& team) const { return Take(Kept.Applications, team); }
    bool MayJoin(const std::string& team) const {
        const std::string anyMadeUpTeam;  // an empty id: all of them count together
        return Take(Kept.Comings, team) && (!Kept.People.TeamById(team) || Take(Kept.Settlers, anyMadeUpTeam));
    }
    // What was sent as a record; refused when something in it is of the wrong kind.
    template <class T>
    T As(ServerErrorType blamed) const {
        engine::Problems problems;
        T record = engine::FromJson<T>(Data, &problems);
        if (!problems.empty()) throw Refusal(blamed, problems.front());
        return record;
    }

private:
    bool Take(Brake& brake, const std::string& about) const {
        constexpr std::size_t LongestId = 64;
        return Address.empty() || (about.size() <= LongestId && Kept.Dealings.Take(Address, Clock::Now()) &&
                                   brake.Take(Address + " " + about, Clock::Now()));
    }
};

// Which function answers at which path.
struct Endpoint {
    const char* Path;
    Json (*Answer)(const Call& call);
};

}  // namespace server
