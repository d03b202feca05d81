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
// The server's owner is the player whose game runs it. Usually the server's folder lies inside the folder of that game,
// and players who register are residents. While the folder lies elsewhere, the games of several players may run the
// server in turn, so players who register then are guests. An owner whose game has lost his id is looked for only among
// the residents (RenewLogin).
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
    // Makes a new player. He keeps the key `wanted` if he has it from this server, and the server has lost him.
    // Otherwise he gets a new key. An unranked player plays like everybody else, but stands in no list of the best.
    Login Register(const PlayerKeys::Key& wanted, std::int64_t now, bool isRanked = true);

    struct Owner {
        PlayerKeys::Key Login;     // the id and password that his game keeps; empty when they are lost
        bool IsOwnFolder = false;  // the server's folder lies in the folder of his game
    };
    // Called as the server starts. Returns a new login for an owner whose login doesn't open his record any more, and
    // otherwise nothing. When the server has only one resident, and its folder lies in the folder of the owner's game,
    // that resident must be the owner, even if his game has lost his id.
    std::optional<PlayerKeys::Key> RenewLogin(const Owner& owner);

    // The player's whole record; null for an unknown player.
    Json RecordOf(const std::string& id);
    // Takes over what the player's own game may change, and answers the whole record.
    Json Update(const std::string& id, const Json& changes);
    // The player's record from the last copy, if his present `record` was damaged after that copy was made. Otherwise
    // null.
    Json CopyOfDamaged(const Json& record) const;
    // Used when the database is copied again: a damaged record doesn't replace its readable copy.
    static const DatabaseFile::Mending KeepReadable;

    // What everybody may see of a player, except his team; null for an unknown player.
    Json Public(const std::string& id);
    Json PublicByName(const std::string& name);
    // The id behind the short number that players tell each other; empty for an unknown one.
    std::string WhoHasNumber(std::int64_t number);

    std::int64_t ArrivalOf(const std::string& id);  // when he came here
    // Corrects the dates of players who came while the clock was wrong. A date in the future may also mean that the
    // clock is wrong now. So this is called when the server tidies up, and not at once when somebody sets the clock.
    void MendArrivals();
    int Trophies(const std::string& id);  // of his career, but no more than MostTrophies
    // The most trophies that a player may bring when he comes here.
    static constexpr std::int64_t MostBrought = 25'000;
    // The most trophies that a player can have at the time `now`: MostBrought, and all that he can have won here.
    std::int64_t MostTrophies(const std::string& id, std::int64_t now);
    struct Ranked {
        std::int64_t Trophies;
        std::string Id;
    };
    // The ranked players with a name who have the most trophies. An empty `countryCode` stands for all countries.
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
    PlayerCards _playerCards;
    const std::filesystem::path _copyFile;
    bool _areNewcomersGuests = false;
};

}  // namespace server
