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

// The players of one server. All that a player has stands in his record.
//
// The server may run inside the game of one of its players. This player is called its owner. Mostly, the server's
// folder lies in the folder of his game. If he loses his login then, the server looks for him among its residents. If
// there is only one, it is he.
//
// The server's folder may also lie elsewhere, and belong to somebody else. Players who register while it does are
// called guests. All others are residents.
class Players {
public:
    // `copy` is the file with the last copy of the database. When a player's record can't be read, the server goes on
    // with the record from this copy.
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
    // Makes a new player. `wanted` is the key that he still has from an earlier time on this server; it is empty for
    // somebody who was never here. He keeps that key if this server has lost him. In every other case he gets a new
    // key. An unranked player plays like everybody else, but stands in no list of the best.
    Login Register(const PlayerKeys::Key& wanted, std::int64_t now, bool isRanked = true);

    struct Owner {
        PlayerKeys::Key Login;     // the id and password that his game keeps; empty when they are lost
        bool IsOwnFolder = false;  // the server's folder lies in the folder of his game
    };
    // Called as the server starts, to tell who owns it. When the login that the owner's game keeps doesn't open his
    // record any more, returns a new login for him. Returns nothing when the kept login still works, or when the owner
    // has no record here.
    std::optional<PlayerKeys::Key> RenewLogin(const Owner& owner);

    // The player's whole record; null for an unknown player.
    Json RecordOf(const std::string& id);
    // Takes over what the player's own game may change, and answers the whole record.
    Json Update(const std::string& id, const Json& changes);
    // `record` is a player's present record. If it was damaged after the last copy was made, returns his record from
    // that copy. Otherwise returns null.
    Json CopyOfDamaged(const Json& record) const;
    // Used when the database is copied again. If a record was damaged since the last copy, the new copy takes over the
    // record from the last copy.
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
    // The most trophies that a player can have at the time `now`: MostBrought, and all that he can have won here.
    std::int64_t MostTrophies(const std::string& id, std::int64_t now);
    struct Ranked {
        std::int64_t Trophies;
        std::string Id;
    };
    // The players with the most trophies, as far as they have a name. An empty `countryCode` stands for all countries.
    std::vector<Ranked> Top(std::int64_t limit, const std::string& countryCode);

private:
    // Notes when players came here, which an earlier version didn't.
    void AddArrivals();
    // A login while nothing can be written to the disk.
    Login LogInUnwritten(const PlayerKeys::Key& key);
    // The id of the only resident; empty when there are several, or none.
    std::string FindOnlyResident();

    void Write(const std::string& id, const Json& record);
    // The player's record, to be changed and written within the same transaction. A damaged one is healed.
    Json ReadOrHeal(const std::string& id);
    // Keeps the damaged text of a record aside. Returns what takes its place: the last copy, or else a new record with
    // that number and name.
    Json Heal(const std::string& id, std::int64_t number, const std::string& name, const std::string& damaged);

    Database& _database;
    PlayerCards _cards;
    const std::filesystem::path _copyFile;
    bool _areNewcomersGuests = false;
};

}  // namespace server
