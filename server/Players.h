#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "engine/base/text/Json.h"
#include "server/Database.h"
#include "server/PlayerCards.h"
#include "server/PlayerKeys.h"
#include "server/UnrankedPlayers.h"

namespace server {

using engine::Json;

// The players' records.
class Players {
public:
    // `copy` is an earlier copy of the database: it replaces single records that can't be read.
    Players(Database& database, std::filesystem::path copy);

    PlayerKeys Keys;
    UnrankedPlayers Unranked;

    bool HasAny() const;
    bool IsKnown(const std::string& id);

    struct Login {
        Json Record;
        std::string Token;
        std::string Password;
        bool IsNew = false;
    };
    // Only for a key that `Keys.Opens` accepts. Works also while nothing can be written to the disk.
    Login LogIn(const PlayerKeys::Key& key, std::int64_t now);
    // Makes a new player. `wanted` is the key of a player whom this server has lost: he gets it back. It is empty for
    // others. An unranked player plays like the others, but stands in no list of the best.
    Login Register(const PlayerKeys::Key& wanted, std::int64_t now, bool isRanked = true);

    // The player whose game runs this server.
    struct Owner {
        PlayerKeys::Key Login;  // the id and password that his game keeps
        // True when the server's folder lies in his own. A folder elsewhere may belong to another player: then all who
        // begin here now are guests, the owner too.
        bool IsOnlyPlayer = false;
    };
    // Called as the server starts. Gives the owner a new password when his own doesn't open any more. Nothing is given
    // when it does, or when the owner isn't among the players here. With `IsOnlyPlayer`, the one player here who is no
    // guest is taken for the owner, even if his game has kept another id.
    std::optional<PlayerKeys::Key> RenewLogin(const Owner& owner);

    // The player's whole record; null for an unknown player.
    Json RecordOf(const std::string& id);
    // Takes over what the player's own game may change, and answers the whole record.
    Json Update(const std::string& id, const Json& changes);
    // The player's record as the last copy has it, when `record` was damaged since; else null.
    Json CopyOfDamaged(const Json& record) const;
    // For a new copy of the database: a damaged record doesn't replace the readable one in the earlier copy.
    static const DatabaseFile::Mending KeepReadable;

    // What everybody may see of a player, except his team; null for an unknown player.
    Json Public(const std::string& id);
    Json PublicByName(const std::string& name);
    // The id behind the short number that players tell each other; empty for an unknown one.
    std::string WhoHasNumber(std::int64_t number);

    std::int64_t Since(const std::string& id);  // when he came here
    int Trophies(const std::string& id);        // of his career, but no more than MostTrophies
    // The most trophies that a player may bring when he comes here.
    static constexpr std::int64_t MostBrought = 25'000;
    // The most that he can have by now.
    std::int64_t MostTrophies(const std::string& id, std::int64_t now);
    struct Ranked {
        std::int64_t Trophies;
        std::string Id;
    };
    // The players with the most trophies, as far as they have a name; of all countries when the code is empty.
    std::vector<Ranked> Top(std::int64_t limit, const std::string& countryCode);

private:
    void AddArrivals();  // notes when players came here, which an earlier version didn't
    // The id of the only player here beside guests; empty when there are more. Later garages that have neither trophies
    // nor a name don't count: a lost login leaves such garages behind.
    std::string FindOnlyGarage();
    Login LogInUnwritten(const PlayerKeys::Key& key);  // while nothing can be written to the disk
    void Write(const std::string& id, const Json& record);
    // Called within a transaction. A record that can't be read is kept aside; its last copy or a new one takes its
    // place.
    Json ReadOrHeal(const std::string& id);

    Database& _database;
    PlayerCards _cards;
    const std::filesystem::path _copy;
    bool _isGuestsGame = false;  // players who begin here now are guests: see Owner
};

}  // namespace server
