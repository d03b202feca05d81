#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "protocol/ChatRecords.h"
#include "server/Brake.h"
#include "server/Database.h"
#include "server/PlayerCards.h"
#include "server/Requests.h"
#include "server/people/People.h"

namespace server {

// What members write to each other, and notes that a member came or went. No two items of a team bear the same second:
// so a game that asks for what is newer than its last item misses nothing.
class TeamChat {
public:
    static constexpr int MostKept = 1000;                // messages of a team, and as many events
    static constexpr std::size_t LongestMessage = 1000;  // bytes

    TeamChat(Database& database, const People& people);

    // What was said and noted after that `time`.
    vexa::TeamChatDTO After(const std::string& team, std::int64_t time, std::int64_t now);
    // False for an empty or overlong text, and when the player writes faster than others can read. A call that comes
    // again with the same `id` is said once.
    bool Say(const std::string& team, const std::string& player, const std::string& text, const std::string& id,
             std::int64_t now);
    // Called within a transaction: notes that the player came or went.
    void NoteEvent(const std::string& team, const std::string& player, vexa::ChatEventType event, std::int64_t now);
    void Forget(const std::string& team);
    // Called within a transaction. If the server's clock once ran far ahead, some items bear a time that is still to
    // come. They get times up to now instead, and all items keep their order.
    void MendDates(std::int64_t now);

private:
    enum class Kind { Message = 0, Event = 1 };  // the column "event" holds these numbers

    vexa::ChatSenderDTO SenderOf(const std::string& player);
    void Put(const std::string& team, const std::string& player, Kind kind, const engine::Json& item, std::int64_t now);
    // Counts a message that the player wants to write. Returns false when he has written too many of late: then the
    // message must be refused.
    bool TakeTurn(const std::string& team, const std::string& player, std::int64_t now);
    // Made-up members talk a little every day, and greet newcomers. What they say follows from the clock, so nothing of
    // it is stored.
    void AddTalk(vexa::TeamChatDTO& chat, const PeoplesTeam& team, std::int64_t from, std::int64_t now) const;
    void AddWelcomes(vexa::TeamChatDTO& chat, const PeoplesTeam& team, std::int64_t from, std::int64_t now) const;

    Database& _database;
    PlayerCards _cards;
    const People& _people;
    Requests _requests;
    // In 30 seconds a player may write 15 messages, and all players of one address 30 to a team. If a team wrote more
    // than one message a second, the times of its messages would run ahead of the clock: no two may be the same.
    Brake _haste{15, 30}, _hasteOfAddress{30, 30};
    std::vector<std::string> _talk, _welcomes;  // what made-up people say
};

}  // namespace server
