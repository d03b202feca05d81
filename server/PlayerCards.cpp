#include "server/PlayerCards.h"

#include "protocol/RecordWords.h"

namespace server {

using engine::Json;
using vexa::RecordWords;

PlayerCards::PlayerCards(Database& database) : _database(database) {
    _database.Run("CREATE TABLE IF NOT EXISTS cards (player TEXT PRIMARY KEY, card TEXT NOT NULL)");
}

// The card: what lists show of a player, from his record. Parts that are far too long to be honest are left out, since
// a list shows a hundred cards.
static Json Shown(const Json& record) {
    constexpr std::size_t Longest = 8 << 10;  // bytes
    if (!record.IsObject()) return Json();
    Json shown = Json::Object();
    for (const RecordWords::Word name : {RecordWords::Id, RecordWords::Profile, RecordWords::Setups,
                                         RecordWords::Progression, RecordWords::ContentVersion})
        if (record.Has(name) && record[name].Text().size() <= Longest) shown.Set(name, record[name]);
    const Json& seen = record[RecordWords::Account][RecordWords::LastLogin];
    shown.Set(RecordWords::Account, Json::Object({{std::string(RecordWords::LastLogin), seen}}));
    return shown;
}

void PlayerCards::Keep(const std::string& player, const Json& record) {
    _database.Run("INSERT OR REPLACE INTO cards (player, card) VALUES (?, ?)", {player, Shown(record).Text()});
}

Json PlayerCards::Of(const std::string& player) {
    const auto card = _database.Run("SELECT card FROM cards WHERE player = ?", {player});
    if (!card.empty()) return engine::ParseJson(card[0][0]).Value;
    // Players of an earlier version have no card until they come again.
    const auto record = _database.Run("SELECT record FROM players WHERE id = ?", {player});
    return record.empty() ? Json() : Shown(engine::ParseJson(record[0][0]).Value);
}

}  // namespace server
