#pragma once

#include <string>

#include "core/UseEngine.h"

namespace vexa {

// The player, as others see him.
struct PlayerProfile {
    std::string Id;
    std::string Name;
    std::string CountryCode;
    std::string Avatar;
    bool IsCheater = false;  // set by the server: his hot laps don't count
    bool IsVIP = false;
    int ShortId = 0;  // the server's number for the player, which he can tell a friend

    static void Describe(auto& type) {
        type.Field("Id", &PlayerProfile::Id);
        type.Field("Name", &PlayerProfile::Name);
        type.Field("CountryCode", &PlayerProfile::CountryCode);
        type.Field("Avatar", &PlayerProfile::Avatar);
        type.Field("IsCheater", &PlayerProfile::IsCheater);
        type.Field("IsVIP", &PlayerProfile::IsVIP);
        type.Field("ShortId", &PlayerProfile::ShortId);
    }
};

}  // namespace vexa
