#pragma once

#include <string>

#include "engine/base/text/Json.h"
#include "protocol/PlayerRecords.h"
#include "server/Database.h"

namespace server {

using engine::Json;

// The players' mailboxes: a message waits there until the player has taken it.
class Mail {
public:
    explicit Mail(Database& database);

    // Puts a message into the mailbox, unless it has been there before. Called within a transaction. A message without
    // a sender may hold a reward, so it stays until the player takes it. One with a sender may have to make room for
    // newer ones.
    void Put(const std::string& player, const vexa::PlayerMailboxMessageDTO& message, const std::string& sender = "");
    // A message that the server writes by itself when something has happened to the player.
    struct Note {
        std::string Kind;    // its name in content/catalog/notes.json
        std::string About;   // an id; a mailbox takes only one note with the same Kind and About
        std::string Name;    // the player's or team's name that is put into the message's header
        std::string Sender;  // the player who caused the note, or his network address
    };
    // The note as a message, without sending it.
    vexa::PlayerMailboxMessageDTO MessageOf(const Note& note, std::int64_t now) const;
    // Puts a note into the mailbox. Only the newest notes stay there, and only a few from the same sender.
    void Write(const std::string& player, const Note& note, std::int64_t now);
    // What everybody gets once: the letters in content/catalog/letters.json.
    void DeliverLetters(const std::string& player, std::int64_t now);
    // The news that every player can read, the newest first: content/catalog/news.json.
    Json::List News(std::int64_t now) const;
    Json::List Of(const std::string& player);
    void Remove(const std::string& player, const std::string& message);

private:
    void AddSenders();  // to notes that an earlier version has kept
    void DropOldNotes(const std::string& player);

    Database& _database;
    std::vector<vexa::PlayerMailboxMessageDTO> _letters;
    Json _notes;
    std::vector<vexa::MailboxMessageDTO> _news;
};

}  // namespace server
