#pragma once

#include <string>

#include "engine/base/text/Json.h"
#include "protocol/PlayerRecords.h"
#include "server/Database.h"

namespace server {

using engine::Json;

// What waits in the players' mailboxes until they have taken it.
class Mail {
public:
    explicit Mail(Database& database);

    // Within a transaction. The same message comes once, however often it is put there.
    void Put(const std::string& player, const vexa::PlayerMailboxMessageDTO& message);
    // One of the notes in content/catalog/notes.json, by itself: about that player or team, whose name stands in it.
    void Write(const std::string& player, const std::string& note, const std::string& about, const std::string& name,
               std::int64_t now);
    // What everybody gets once: the letters in content/catalog/letters.json.
    void DeliverLetters(const std::string& player, std::int64_t now);
    // What every player can read of the game, the newest first: content/catalog/news.json.
    Json::List News(std::int64_t now) const;
    Json::List Of(const std::string& player);
    void Remove(const std::string& player, const std::string& message);

private:
    Database& _database;
    std::vector<vexa::PlayerMailboxMessageDTO> _letters;
    Json _notes;
    std::vector<vexa::MailboxMessageDTO> _news;
};

}  // namespace server
