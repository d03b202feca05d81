#pragma once

#include <string>

#include "core/flow/GameEvent.h"

namespace vexa {

// The name, picture or flag that the player shows has changed.
struct PlayerEditedEvent : GameEvent {
    std::string Avatar;  // name of the picture's sprite
    std::string Name;
    std::string CountryCode;

    PlayerEditedEvent(std::string avatar, std::string name, std::string countryCode)
        : Avatar(std::move(avatar)), Name(std::move(name)), CountryCode(std::move(countryCode)) {}
};

}  // namespace vexa
