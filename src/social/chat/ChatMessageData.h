#pragma once

#include "protocol/ChatRecords.h"
#include "social/list/TeamData.h"

namespace vexa {

// A line of the chat: a message, or the note that a member came or went.
struct ChatMessageData {
    std::int64_t TimeStamp = 0;                        // seconds since 1970
    std::string Id, Name, Title, Avatar, CountryCode;  // of the member who wrote it; Title is his role
    std::string Message;
    bool VIP = false;
    bool IsEvent = false;  // the note that a member came or went
    bool IsEcho = false;   // written on this device; the server hasn't sent it back yet
    float Height = 0;      // of the line's row, in units; 0 while it isn't known
};

// The lines of the chat, the oldest first.
class ChatLog {
public:
    const std::vector<ChatMessageData>& Lines() const { return _lines; }
    std::vector<ChatMessageData>& Lines() { return _lines; }
    // The time of the newest line that came from the server. The game asks the server for the lines since then. Echoes
    // don't count, as they have their time from this device's clock, which may be wrong.
    std::int64_t NewestServerTime() const { return _lastTold; }

    // Adds what the server tells. `me` is the player's id. True when there is something new to see.
    bool Merge(const TeamChatDTO& news, const TeamData& team, const std::string& me);
    void AddEcho(const ChatMessageDTO& message, const TeamData& team);
    // Called for a message that the server didn't take.
    void RemoveEcho(const std::string& text);

private:
    void Sort();

    std::vector<ChatMessageData> _lines;
    std::int64_t _lastTold = 0;
};

}  // namespace vexa
