/*
 * Turns a call of a named function into a packed message, and on the receiving side unpacks it and
 * runs the callbacks hooked to that name. NetHelper hands TCP messages to Parse first, and the
 * answer of Parse decides whether the message goes on to ThisDataReceived. Hook, UnHook and Run
 * share the table _hooks, in which the callbacks of a name stand in the order they were hooked.
 */
#include "relay/session/RPCHelper.h"

#include "core/UseEngine.h"
#include "engine/base/LogForeign.h"
#include "relay/link/MessagePack.h"

namespace vexa::relay {

Message RPCHelper::CreateRPC(const std::string& name, Json::List parameters) {
    const Json call = Json::Object(
        {{"func", name}, {"parameters", Json::Array(std::move(parameters))}, {"scene", World::Instance().SceneName()}});
    return {std::string(HEADER) + MessagePack::Write(call), Message::RelayPacket};
}

int RPCHelper::Hook(Callback callback, const std::string& name) {
    // The count is shared by all names and starts at 1: the first two hooks get 1 and 2, even
    // under different names.
    _hooks[name].emplace_back(++_last, std::move(callback));
    return _last;
}

void RPCHelper::UnHook(int number, const std::string& name) {
    if (const auto known = _hooks.find(name); known != _hooks.end())
        std::erase_if(known->second, [=](const auto& hook) { return hook.first == number; });
}

bool RPCHelper::Parse(const Message& message) {
    constexpr bool IsDone = true;
    const std::string_view data = message.Data;
    const bool isCall = data.starts_with(HEADER);
    if (!isCall) return !IsDone;
    const auto call = MessagePack::Read(data.substr(HEADER.size()));
    // The header has already marked this as a call, so true is returned to keep the packed bytes
    // from ThisDataReceived.
    if (!call || !call->IsObject()) {
        LogForeignError("A call of another player can't be read");
        return IsDone;
    }
    const std::string& scene = (*call)["scene"].AsString();
    if (scene != World::Instance().SceneName()) {
        LogForeignError("RPC current level is " + World::Instance().SceneName() + ", should be " + scene);
        return !IsDone;  // handed on like a message that is no call
    }
    Run(*call);
    return IsDone;
}

void RPCHelper::Run(const Json& call) {
    const std::string& name = call["func"].AsString();
    Log("rpc: " + name);
    const auto known = _hooks.find(name);
    // Parse still returns true for a name that nobody has hooked.
    if (known == _hooks.end()) return;
    const auto callbacks = known->second;  // a copy, since a callback may unhook itself
    for (const auto& [number, callback] : callbacks) {
        // If one callback throws, the callbacks after it still run.
        try {
            callback(call["parameters"]);
        } catch (const std::exception& failure) {
            LogForeignError(failure.what() + (": " + call.Text()));
        }
    }
}

}  // namespace vexa::relay
