/*
 * Copies the recorded player into one lasting User, where later changes to the record show only
 * after Refresh.
 */
#include "relay/room/User.h"

#include "engine/base/Random.h"
#include "player/RecordedPlayer.h"

namespace vexa::relay {

User& User::Me() {
    static User me = [] {
        User made{RecordedPlayer().AsUser()};
        made.Id = Random::Shared().Range(100, 10000);  // until the second backend gives him one
        return made;
    }();
    return me;
}

void User::Refresh() {
    // The assignment below overwrites Id too, so the current one is kept and put back.
    const int id = Id;
    vexa::User::operator=(RecordedPlayer().AsUser());
    Id = id;
}

std::string User::ToString() const { return "#" + std::to_string(Id) + " (" + PublicUsername + ")"; }

}  // namespace vexa::relay
