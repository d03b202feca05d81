#include "server/PlayerCards.h"

#include "protocol/RecordWords.h"

// A player's card is the part of his record that lists of players show.
namespace server {

using engine::Json;
using vexa::RecordWords;

PlayerCards::PlayerCards(Database& database) : _database(database) {
    _database.Run("CREATE TABLE IF NOT EXISTS cards (player TEXT PRIMARY KEY, card TEXT NOT NULL)");
}

static Json CardOf(const Json& record) {
    if (!record.IsObject()) return Json();
    // A list shows a hundred cards, so each card must be short. It leaves out every part of the record that is longer
    // than LongestPart. All parts that an honest game writes are shorter.
    constexpr std::size_t LongestPart = 8 << 10;  // bytes
    Json card = Json::Object();
    for (const RecordWords::Word name : {RecordWords::Id, RecordWords::Profile, RecordWords::Setups,
                                         RecordWords::Progression, RecordWords::ContentVersion})
        if (record.Has(name) && record[name].Text().size() <= LongestPart) card.Set(name, record[name]);
    const Json& lastLogin = record[RecordWords::Account][RecordWords::LastLogin];
    card.Set(RecordWords::Account, Json::Object({{std::string(RecordWords::LastLogin), lastLogin}}));
    return card;
}

void PlayerCards::Keep(const std::string& player, const Json& record) {
    _database.Run("INSERT OR REPLACE INTO cards (player, card) VALUES (?, ?)", {player, CardOf(record).Text()});
}

Json PlayerCards::Of(const std::string& player) {
    const auto card = _database.Run("SELECT card FROM cards WHERE player = ?", {player});
    if (!card.empty()) return engine::ParseJson(card[0][0]).Value;
    // Players of an earlier version have no card until they come again.
    const auto record = _database.Run("SELECT record FROM players WHERE id = ?", {player});
    return record.empty() ? Json() : CardOf(engine::ParseJson(record[0][0]).Value);
}

}  // namespace server
