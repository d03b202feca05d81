#pragma once

#include <string>

#include "engine/base/Json.h"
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
    // What everybody gets once: the letters in content/catalog/letters.json.
    void DeliverLetters(const std::string& player, std::int64_t now);
    Json::List Of(const std::string& player);
    void Remove(const std::string& player, const std::string& message);

private:
    Database& _database;
    std::vector<vexa::PlayerMailboxMessageDTO> _letters;
};

}  // namespace server
