#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "protocol/relay/Message.h"

namespace vexa::relay {

// Lets a member of a room call functions in the games of the others, by their names. A game answers only while it shows
// the same scene as the caller's.
class RPCHelper {
public:
    static constexpr std::string_view HEADER = "RPC_";  // the first letters of every call
    using Callback = std::function<void(const engine::Json& parameters)>;

    // Makes a call, to be sent to the room.
    static Message CreateRPC(const std::string& name, engine::Json::List parameters);

    // Runs the callback whenever another member calls that name. Returns a number for UnHook.
    int Hook(Callback callback, const std::string& name);
    void UnHook(int number, const std::string& name);
    // Runs the callbacks if the message is a call. True when that was all to do with it; false when the receiver has to
    // look at the message himself.
    bool Parse(const Message& message);

private:
    void Run(const engine::Json& call);

    std::map<std::string, std::vector<std::pair<int, Callback>>> _hooks;
    int _last = 0;  // the number of the newest callback
};

}  // namespace vexa::relay
