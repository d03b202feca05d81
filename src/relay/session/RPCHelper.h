#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "protocol/relay/Message.h"

namespace vexa::relay {

// Calls by name between the members of a room. Caller and called must be in the same scene.
class RPCHelper {
public:
    static constexpr std::string_view HEADER = "RPC_";  // each message that is a call begins with it
    using Callback = std::function<void(const engine::Json& parameters)>;

    static Message CreateRPC(const std::string& name, engine::Json::List parameters);

    // Returns a number by which UnHook finds the callback.
    int Hook(Callback callback, const std::string& name);
    void UnHook(int number, const std::string& name);
    // Runs the callbacks of a call. False when the message isn't a call for this scene: somebody else must handle it.
    bool Parse(const Message& message);

private:
    std::map<std::string, std::vector<std::pair<int, Callback>>> _hooks;
    int _last = 0;
};

}  // namespace vexa::relay
