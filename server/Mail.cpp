#include "server/Mail.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/text/Describe.h"

namespace server {

// A note tells a player what another player has done, such as "Kim would like to be your friend". Each note is kept
// with its sender. Messages that may hold a reward have no sender.
static constexpr int MostNotes = 100;   // in one mailbox
static constexpr int MostOfSender = 3;  // notes in one mailbox from the same sender

Mail::Mail(Database& database) : _database(database) {
    _database.Run(
        "CREATE TABLE IF NOT EXISTS mail (player TEXT NOT NULL, id TEXT NOT NULL, message TEXT NOT NULL, "
        "taken INTEGER DEFAULT 0, PRIMARY KEY (player, id))");
    const Json letters = engine::Files::ReadJson(engine::Files::Content() / "catalog/letters.json");
    _letters = engine::FromJson<std::vector<vexa::PlayerMailboxMessageDTO>>(letters);
    _notes = engine::Files::ReadJson(engine::Files::Content() / "catalog/notes.json");
    const Json news = engine::Files::ReadJson(engine::Files::Content() / "catalog/news.json");
    _news = engine::FromJson<std::vector<vexa::MailboxMessageDTO>>(news);
    std::ranges::stable_sort(_news, std::greater(), &vexa::MailboxMessageDTO::TimeStamp);
    AddSenders();
}

// Earlier versions kept notes without their senders. Each of these notes now gets its own id as its sender: without
// a sender, a note would never make room for newer notes. Earlier versions also kept any number of notes, so the oldest
// ones are removed here.
void Mail::AddSenders() {
    if (_database.HasColumn("mail", "sender")) return;
    _database.Transaction([this] {
        _database.AddColumn("mail", "sender", "TEXT NOT NULL DEFAULT ''");
        for (const auto& [kind, note] : _notes.Fields())
            _database.Run("UPDATE mail SET sender = id WHERE id LIKE ? || '-%'", {kind});
        for (const auto& row : _database.Run("SELECT DISTINCT player FROM mail WHERE sender != ''"))
            DropOldNotes(row[0]);
    });
}

// Removes the oldest notes from a mailbox that holds too many. Messages without a sender stay: they may hold a reward.
void Mail::DropOldNotes(const std::string& player) {
    // First, only the newest notes of each sender are kept. So nobody crowds out what others have written.
    _database.Run(
        "DELETE FROM mail WHERE player = ? AND id IN (SELECT id FROM (SELECT id, row_number() OVER (PARTITION BY "
        "sender ORDER BY rowid DESC) AS place FROM mail WHERE player = ? AND sender != '') WHERE place > ?)",
        {player, player, MostOfSender});
    // Of the notes that are left, the newest MostNotes are kept. "LIMIT -1" selects all rows after these.
    _database.Run(
        "DELETE FROM mail WHERE player = ? AND id IN (SELECT id FROM mail WHERE player = ? AND sender != '' ORDER BY "
        "rowid DESC LIMIT -1 OFFSET ?)",
        {player, player, MostNotes});
}

void Mail::Put(const std::string& player, const vexa::PlayerMailboxMessageDTO& message, const std::string& sender) {
    _database.Run("INSERT OR IGNORE INTO mail (player, id, message, sender) VALUES (?, ?, ?, ?)",
                  {player, message.MessageId, engine::ToJson(message, engine::JsonStyle::Wire).Text(), sender});
}

vexa::PlayerMailboxMessageDTO Mail::MessageOf(const Note& note, std::int64_t now) const {
    const Json& text = _notes[note.Kind];
    vexa::PlayerMailboxMessageDTO message;
    message.MessageId = note.Kind + "-" + note.About;
    message.Type = vexa::MailboxMessageType::PLAYERMAILBOX;
    message.Header = text["Header"].AsString();
    if (const std::size_t at = message.Header.find("{0}"); at != std::string::npos)
        message.Header.replace(at, 3, note.Name);
    message.Message = text["Message"].AsString();
    message.TimeStamp = now;
    return message;
}

void Mail::Write(const std::string& player, const Note& note, std::int64_t now) {
    _database.Transaction([&] {
        Put(player, MessageOf(note, now), note.Sender);
        DropOldNotes(player);
    });
}

void Mail::DeliverLetters(const std::string& player, std::int64_t now) {
    const auto sent = _database.Run("SELECT id FROM mail WHERE player = ?", {player});
    std::vector<vexa::PlayerMailboxMessageDTO> missing = _letters;
    std::erase_if(missing, [&](const auto& letter) {
        return std::ranges::any_of(sent, [&](const auto& row) { return row[0] == letter.MessageId; });
    });
    if (missing.empty()) return;
    _database.Transaction([&] {
        for (vexa::PlayerMailboxMessageDTO& letter : missing) {
            letter.TimeStamp = now;
            Put(player, letter);
        }
    });
}

Json::List Mail::News(std::int64_t now) const {
    Json::List news;
    for (const vexa::MailboxMessageDTO& item : _news)
        if (item.TimeStamp <= now) news.push_back(engine::ToJson(item, engine::JsonStyle::Wire));
    return news;
}

Json::List Mail::Of(const std::string& player) {
    Json::List messages;
    for (const auto& row :
         _database.Run("SELECT message FROM mail WHERE player = ? AND taken = 0 ORDER BY rowid DESC", {player}))
        messages.push_back(engine::ParseJson(row[0]).Value);
    return messages;
}

// The row stays, marked as taken. So Put doesn't bring the same message again. Even a single change to the database
// needs a transaction.
void Mail::Remove(const std::string& player, const std::string& message) {
    _database.Transaction(
        [&] { _database.Run("UPDATE mail SET taken = 1 WHERE player = ? AND id = ?", {player, message}); });
}

}  // namespace server
