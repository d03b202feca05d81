#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "protocol/relay/Message.h"

namespace vexa::relay {

// Lets a member of a room call functions by name in the games of the other members. A game runs such a call only while
// it shows the same scene as the caller's game.
class RPCHelper {
public:
    static constexpr std::string_view HEADER = "RPC_";  // the first letters of every call
    using Callback = std::function<void(const engine::Json& parameters)>;

    // Makes a call, to be sent to the room.
    static Message CreateRPC(const std::string& name, engine::Json::List parameters);

    // Runs the callback whenever another member calls that name. Returns a number for UnHook.
    int Hook(Callback callback, const std::string& name);
    void UnHook(int number, const std::string& name);
    // Runs the callbacks if the message is a call, and returns true. Returns false for an ordinary message, which the
    // receiver still has to handle. A call from a game that shows another scene counts as an ordinary message.
    bool Parse(const Message& message);

private:
    void Run(const engine::Json& call);

    std::map<std::string, std::vector<std::pair<int, Callback>>> _hooks;
    int _last = 0;  // the number of the newest callback
};

}  // namespace vexa::relay
