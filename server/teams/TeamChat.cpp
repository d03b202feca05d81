#include "server/teams/TeamChat.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/text/OneLine.h"
#include "protocol/RecordWords.h"
#include "server/Caller.h"

namespace server {

using engine::Json, engine::JsonStyle;
using vexa::RecordWords;

// A team's chat is a list of items. An item is a message that a member wrote, or an event: somebody came or went. Each
// item is stored with the second at which it came. No two items of a team share a second, so the second is also the
// item's id.
//
// The server makes up people, so that a new world isn't empty. Their talk is no item: it follows from the clock, and is
// made anew for each game that asks. Person::Draw gives numbers from 0 to 1 for that, always the same for the same
// text.

static constexpr std::int64_t Day = 86400;         // seconds
static constexpr std::int64_t RememberedDays = 3;  // of what made-up members have said

TeamChat::TeamChat(Database& database, const People& people)
    : _database(database), _cards(database), _people(people), _requests(database) {
    _database.Run(
        "CREATE TABLE IF NOT EXISTS team_chat (team TEXT NOT NULL, time INTEGER NOT NULL, event INTEGER NOT NULL, "
        "item TEXT NOT NULL, PRIMARY KEY (team, time)) WITHOUT ROWID");
    _database.AddColumn("team_chat", "player", "TEXT NOT NULL DEFAULT ''");
    _database.AddColumn("team_chat", "home", "TEXT NOT NULL DEFAULT ''");
    const Json lines = engine::Files::ReadJson(engine::Files::Content() / "catalog/team-talk.json");
    for (const Json& line : lines["Talk"].Items()) _talk.push_back(line.AsString());
    for (const Json& line : lines["Welcomes"].Items()) _welcomes.push_back(line.AsString());
}

// The sender as other members see him. His name is taken from his own record, so he can't write under another one.
vexa::ChatSenderDTO TeamChat::SenderOf(const std::string& player) {
    const auto trophies = _database.Run("SELECT trophies FROM players WHERE id = ?", {player});
    const Json profile = _cards.Of(player)[RecordWords::Profile];
    return {profile[RecordWords::Name].AsString(), profile[RecordWords::Avatar].AsString(),
            trophies.empty() ? 0 : NumberIn<int>(trophies[0][0]), player, profile[RecordWords::IsVIP].AsBool()};
}

void TeamChat::Put(const std::string& team, const std::string& player, Kind kind, const Json& item, std::int64_t now) {
    const auto last = _database.Run("SELECT ifnull(max(time), 0) FROM team_chat WHERE team = ?", {team});
    const std::int64_t time = std::max<std::int64_t>(now, NumberIn<std::int64_t>(last[0][0]) + 1);
    const int event = static_cast<int>(kind);
    _database.Run("INSERT INTO team_chat (team, time, event, item, player, home) VALUES (?, ?, ?, ?, ?, ?)",
                  {team, time, event, item.Text(), player, Caller::AddressHash()});
    // Nobody may crowd out what others have written. So the team keeps only the newest items of each player. Messages
    // and events are counted apart.
    const int mostOfPlayer = kind == Kind::Event ? 2 : MostKept / 2;
    _database.Run(
        "DELETE FROM team_chat WHERE team = ? AND event = ? AND player = ? AND time <= "
        "(SELECT time FROM team_chat WHERE team = ? AND event = ? AND player = ? ORDER BY time DESC LIMIT 1 OFFSET ?)",
        {team, event, player, team, event, player, mostOfPlayer});
    // Somebody may also write under many names. So when the team has more than MostKept items, the net address with the
    // most items loses its oldest one. The column "home" holds a hash of the address.
    const auto all = _database.Run("SELECT count(*) FROM team_chat WHERE team = ? AND event = ?", {team, event});
    if (NumberIn<int>(all[0][0]) > MostKept)
        _database.Run(
            "DELETE FROM team_chat WHERE team = ? AND time = (SELECT min(time) FROM team_chat WHERE team = ? AND event "
            "= ? GROUP BY home ORDER BY count(*) DESC LIMIT 1)",
            {team, team, event});
}

// False when the player writes too fast. Also false when all players of his net address together write too fast to this
// team.
bool TeamChat::TakeTurn(const std::string& team, const std::string& player, std::int64_t now) {
    if (!_haste.Take(player, now)) return false;
    const std::string& address = Caller::Address();
    if (address.empty()) return true;  // the server's own work has no address, and no limit
    return _hasteOfAddress.Take(team + " " + address, now);
}

bool TeamChat::Say(const std::string& team, const std::string& player, const std::string& text, const std::string& id,
                   std::int64_t now) {
    const std::string line = text.size() <= LongestMessage ? engine::OneLine(text) : "";
    if (line.empty()) return false;
    return _database.Transaction([&] {
        if (_requests.IsDone(player, id)) return true;
        if (!TakeTurn(team, player, now)) return false;
        _requests.Remember(player, id);
        vexa::ChatMessageDTO message;
        message.Sender = SenderOf(player);
        message.Message = line;
        Put(team, player, Kind::Message, engine::ToJson(message, JsonStyle::Wire), now);
        return true;
    });
}

void TeamChat::NoteEvent(const std::string& team, const std::string& player, vexa::ChatEventType event,
                         std::int64_t now) {
    vexa::ChatEventDTO item;
    item.Type = event;
    item.Sender = SenderOf(player);
    Put(team, player, Kind::Event, engine::ToJson(item, JsonStyle::Wire), now);
}

// The server's clock may have run far ahead before somebody set it right. Items of that time lie in the future, and
// each new one would have to follow them there. So they are brought back to now, in their order.
void TeamChat::MendDates(std::int64_t now) {
    // The newest items may lie a little ahead of the clock even when it is right: no two items share a second, so a
    // lively minute can have more items than seconds. Such a small lead isn't mended.
    constexpr std::int64_t LongestLead = 6 * 3600;  // seconds
    const auto chats =
        _database.Run("SELECT team FROM team_chat GROUP BY team HAVING max(time) > ?", {now + LongestLead});
    for (const auto& chat : chats) {
        const std::string& team = chat[0];
        const auto newestFirst = _database.Run(
            "SELECT time, event, item, player, home FROM team_chat WHERE team = ? ORDER BY time DESC", {team});
        Forget(team);               // the loop below puts the items back, with their new times
        std::int64_t latest = now;  // the latest second that is still free
        for (const auto& item : newestFirst) {
            const std::int64_t time = std::min(latest, NumberIn<std::int64_t>(item[0]));
            _database.Run("INSERT INTO team_chat (team, time, event, item, player, home) VALUES (?, ?, ?, ?, ?, ?)",
                          {team, time, NumberIn<int>(item[1]), item[2], item[3], item[4]});
            latest = time - 1;
        }
    }
}

void TeamChat::Forget(const std::string& team) { _database.Run("DELETE FROM team_chat WHERE team = ?", {team}); }

// Returns every second line, shuffled. Made-up people say these lines one after the other. An even `turn` gets one half
// of the lines, and an odd `turn` the other half: so no day's talk begins with the line that ended the day before. For
// the same `turn`, `founder` and `about` the lines always come in the same order, so each game that asks is told the
// same.
static std::vector<const std::string*> Shuffled(const std::vector<std::string>& lines, std::int64_t turn,
                                                const Person& founder, const std::string& about) {
    std::vector<std::pair<double, const std::string*>> drawn;
    for (std::size_t i = static_cast<std::size_t>(turn % 2); i < lines.size(); i += 2)
        drawn.emplace_back(founder.Draw(about + std::to_string(i)), &lines[i]);
    std::ranges::sort(drawn);
    std::vector<const std::string*> shuffled;
    for (const auto& [number, line] : drawn) shuffled.push_back(line);
    return shuffled;
}

using Speakers = std::vector<std::pair<std::int64_t, const Person*>>;  // each with the time at which he speaks

// Adds a line for each speaker, in the order of their times. Only lines said after `from` and before `now` are added. A
// speaker who is left out uses up a line, too: so each speaker says the same line, whenever a game asks.
static void AddLines(vexa::TeamChatDTO& chat, Speakers speakers, const std::vector<const std::string*>& lines,
                     std::int64_t from, std::int64_t now) {
    std::ranges::sort(speakers);
    for (std::size_t i = 0; i < speakers.size(); ++i) {
        const auto& [time, person] = speakers[i];
        if (time <= from || time >= now || person->Joined() > time) continue;
        vexa::ChatMessageDTO message;
        message.TimeStamp = time;
        message.Id = person->Id + "-" + std::to_string(time);
        message.Sender = {person->Name, person->Avatar, person->TrophiesAt(time), person->Id, false};
        message.Message = *lines[i % lines.size()];
        chat.ChatMessages.push_back(std::move(message));
    }
}

void TeamChat::AddTalk(vexa::TeamChatDTO& chat, const PeoplesTeam& team, std::int64_t from, std::int64_t now) const {
    constexpr double Talkative = 0.25;  // the part of all days on which the keenest member says something
    const Person& founder = *team.Members.front();
    const std::int64_t firstDay = std::max(from, now - RememberedDays * Day) / Day;
    for (std::int64_t day = firstDay; day <= now / Day; ++day) {
        const std::string today = "talk" + std::to_string(day);
        Speakers speakers;
        for (const Person* person : team.Members) {
            if (person->Draw(today) > Talkative * person->Zeal) continue;  // he says nothing on this day
            const auto sinceMidnight = static_cast<std::int64_t>(person->Draw("when" + today) * Day);
            speakers.emplace_back(day * Day + sinceMidnight, person);
        }
        AddLines(chat, std::move(speakers), Shuffled(_talk, day, founder, today), from, now);
    }
}

void TeamChat::AddWelcomes(vexa::TeamChatDTO& chat, const PeoplesTeam& team, std::int64_t from,
                           std::int64_t now) const {
    constexpr std::int64_t WelcomeAfter = 40, SlowestWelcome = 240;  // seconds after a newcomer has joined
    const Person& founder = *team.Members.front();
    // A welcome that was said after `from` may greet a newcomer who had joined before `from`.
    const std::int64_t earliestJoin = std::max(from, now - RememberedDays * Day) - SlowestWelcome;
    // An item of the type ChatEventType::JOIN contains "T":3. No other item does: all types have a single digit, and
    // only the type is called "T".
    const auto newcomers =
        _database.Run("SELECT time FROM team_chat WHERE team = ? AND time > ? AND event = ? AND item LIKE '%\"T\":3%'",
                      {team.Id, earliestJoin, static_cast<int>(Kind::Event)});
    for (const auto& row : newcomers) {
        const std::int64_t came = NumberIn<std::int64_t>(row[0]);
        const std::string about = "hello" + row[0];
        Speakers speakers;
        for (const Person* person : team.Members) {
            const double chance = 0.12 + 0.1 * person->Zeal;
            if (person->Draw(about) > chance) continue;  // he doesn't greet this newcomer
            const auto pause =
                static_cast<std::int64_t>(person->Draw("when" + about) * (SlowestWelcome - WelcomeAfter));
            speakers.emplace_back(came + WelcomeAfter + pause, person);
        }
        AddLines(chat, std::move(speakers), Shuffled(_welcomes, came, founder, about), from, now);
    }
}

vexa::TeamChatDTO TeamChat::After(const std::string& team, std::int64_t time, std::int64_t now) {
    vexa::TeamChatDTO chat;
    const auto rows = _database.Run(
        "SELECT time, event, item, (SELECT name FROM players WHERE id = player) FROM team_chat "
        "WHERE team = ? AND time > ? ORDER BY time",
        {team, time});
    for (const auto& row : rows) {
        const Json stored = engine::ParseJson(row[2]).Value;
        const auto take = [&](auto& items, auto item) {
            engine::FromJson(stored, item);
            item.TimeStamp = NumberIn<std::int64_t>(row[0]);
            item.Id = row[0];
            if (!row[3].empty()) item.Sender.SenderName = row[3];  // he may have another name by now
            items.push_back(std::move(item));
        };
        const bool isEvent = NumberIn<int>(row[1]) == static_cast<int>(Kind::Event);
        if (isEvent)
            take(chat.ChatEvents, vexa::ChatEventDTO());
        else
            take(chat.ChatMessages, vexa::ChatMessageDTO());
    }
    const PeoplesTeam* madeUp = _people.TeamById(team);
    // Shuffled returns every second line. With fewer than two lines, it might return none.
    if (madeUp && !madeUp->Members.empty() && _talk.size() >= 2 && _welcomes.size() >= 2) {
        AddTalk(chat, *madeUp, time, now);
        AddWelcomes(chat, *madeUp, time, now);
    }
    std::ranges::stable_sort(chat.ChatMessages, {}, &vexa::ChatMessageDTO::TimeStamp);
    return chat;
}

}  // namespace server
