#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/UseEngine.h"
#include "engine/scene/Signal.h"
#include "protocol/relay/Message.h"

namespace vexa::relay {

class Player;

// An object that belongs to a member of a room, such as his car. The member's device sends the object's state to the
// other members.
struct PlayerItem {
    static constexpr std::int64_t CarId = 0;  // every member's car has it
    static inline Signal<Message&> OnSend;    // heard by the session, which sends the message to the relay

    std::int64_t ItemId = CarId;
    Player* Owner = nullptr;
    Ref<Object> Item;
    bool ControlledByOwner = true;  // unused
    bool SendsData = true;
    float SendInterval = 0;  // unused: Player::Update says how often items are sent
    std::function<void(std::string_view data, std::size_t offset)> OnReceiveData;  // the state begins at `offset`
    std::function<std::string()> GetBytes;                                         // the state to send
    std::function<void(int reason)> OnKilled;  // the car disappears for a second; `reason` is a KillReason

    void Send();
};

}  // namespace vexa::relay
