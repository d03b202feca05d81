#pragma once

#include <filesystem>
#include <map>
#include <mutex>
#include <optional>
#include <string>

#include "engine/base/text/Json.h"
#include "server/Cards.h"
#include "server/Database.h"

namespace server {

using engine::Json;

// The players' records. Passwords and access tokens are kept as hashes.
class Players {
public:
    // `copy` is an earlier copy of the database: it replaces single records that can't be read.
    Players(Database& database, std::filesystem::path copy);

    bool HasAny() const;
    // For a new copy of the database: a damaged record doesn't replace the readable one in the earlier copy.
    static const Database::Mending KeepReadable;

    struct Key {
        std::string Id, Password;
    };
    // The player in whose folder this server lies.
    struct Owner {
        Key Login;                  // the id and password that his game keeps
        bool IsOnlyPlayer = false;  // only guests play here beside him: he is let in whatever his id
    };
    bool IsKnown(const std::string& id);
    bool Opens(const Key& key);

    struct Login {
        Json Record;
        std::string Token;
        std::string Password;
        bool IsNew = false;
    };
    // Needs a key that `Opens`. Works also while nothing can be written to the disk.
    Login LogIn(const Key& key, std::int64_t now);
    // The player's record as the last copy has it, when `record` was damaged since; else null.
    Json CopyOfDamaged(const Json& record) const;
    // A new player; one whom this server has lost keeps the id and the password that he had. Without a rank he plays
    // like the others, but stands in no list of the best.
    Login Register(Key wanted, std::int64_t now, bool isRanked = true);
    bool IsRanked(const std::string& id);
    void Rank(const std::string& id);  // from now on he stands in the lists of the best
    // Called with the trophies that a newcomer brings. One that brings many, right after another one from his address,
    // is ranked a day later. He may be a friend that has played elsewhere, or a name made up to lead a ranking.
    void Welcome(const std::string& id, std::int64_t trophies, std::int64_t now);
    bool IsSettling(const std::string& id);
    void RankSettled(std::int64_t now);

    // A password for the owner. Missing when he has one that opens, or isn't among the players here. A player that
    // begins here through the game of another folder is a guest.
    std::optional<Key> RenewLogin(const Owner& owner);

    // One more password for a device on which the player goes on. Only those that were last used are kept.
    std::string AddPassword(const std::string& id);

    // The player to whom the access token was given; empty for a token that isn't valid (any more).
    std::string WhoHolds(const std::string& token);

    // Takes over what the player's own game may change, and answers the whole record.
    Json Update(const std::string& id, const Json& changes);
    Json Own(const std::string& id);
    // What everybody may see, but for his team; null for an unknown player.
    Json Public(const std::string& id);
    Json PublicByName(const std::string& name);
    int Trophies(const std::string& id);  // of his career, but no more than MostTrophies
    // The most trophies that a player may bring when he comes here, and the most that he can have by now.
    static constexpr std::int64_t Brought = 25'000;
    std::int64_t MostTrophies(const std::string& id, std::int64_t now);
    std::int64_t Since(const std::string& id);  // when he came here
    // The id behind the short number that players tell each other; empty for an unknown one.
    std::string WhoHasNumber(std::int64_t number);
    struct Ranked {
        std::int64_t Trophies;
        std::string Id;
    };
    // The players with the most trophies, as far as they have a name.
    std::vector<Ranked> Top(std::int64_t limit, const std::string& countryCode);

private:
    void KnowNewcomers();
    // The id of the only player here. Garages in which nothing was won yet don't count beside the first: a lost login
    // leaves such garages behind. Empty when there are more players.
    std::string FindOnlyGarage();
    Login LogInUnwritten(const Key& key);
    std::string NewToken(const std::string& id);
    Json Read(const std::string& id);
    void Write(const std::string& id, const Json& record);
    // Called within a transaction. A record that can't be read is kept aside; its last copy or a new one takes its
    // place.
    Json ReadOrHeal(const std::string& id);

    Database& _database;
    Cards _cards;
    const std::filesystem::path _copy;
    bool _isGuestsGame = false;  // the game that runs this server belongs to another folder
    std::mutex _mutex;
    std::map<std::string, std::string> _unwrittenTokens;  // by player: given while nothing could be written
};

}  // namespace server
