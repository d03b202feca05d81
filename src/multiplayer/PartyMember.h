#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "relay/room/Player.h"

namespace vexa {

// A friend in the room. The room's master may send him away.
class PartyMember : public Component {
public:
    Ref<Image> Avatar, Flag;
    Ref<Text> Name, Trophies;
    Ref<Object> Ready, Kick;

    std::uint32_t Id() const { return _id; }  // the number that the relay has given to this member
    void Show(const relay::Player& member, bool maySendAway);
    void SendAway();

    static void Describe(auto& type) {
        type.Field("Avatar", &PartyMember::Avatar);
        type.Field("Flag", &PartyMember::Flag);
        type.Field("Name", &PartyMember::Name);
        type.Field("Trophies", &PartyMember::Trophies);
        type.Field("Ready", &PartyMember::Ready);
        type.Field("Kick", &PartyMember::Kick);
    }

private:
    std::uint32_t _id = 0;
};

}  // namespace vexa
