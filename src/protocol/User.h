#pragma once

#include <string>

#include "engine/base/text/Describe.h"

namespace vexa {

// Who somebody is to the second backend and to the members of a room.
struct User {
    int Id = 0;            // given by the second backend
    std::string UserName;  // the account's unique id
    std::string PublicUsername;
    std::string CountryCode;
    std::string Region;
    std::string Version;
    int SkillRating = 0;      // trophies of the car that he drives
    int VeterancyRating = 0;  // trophies of all his cars
    engine::Json UserData;    // "CarBuild", "Avatar"
    std::string Created = "0001-01-01T00:00:00", LastLogin = "0001-01-01T00:00:00";
    engine::Json AdvertisingId;  // a text, or null

    const std::string& UniqueId() const { return UserName; }

    static void Describe(auto& type) {
        type.Field("Id", &User::Id);
        type.Field("UserName", &User::UserName);
        type.Field("PublicUsername", &User::PublicUsername);
        type.Field("CountryCode", &User::CountryCode);
        type.Field("Region", &User::Region);
        type.Field("Version", &User::Version);
        type.Field("SkillRating", &User::SkillRating);
        type.Field("VeterancyRating", &User::VeterancyRating);
        type.Field("UserData", &User::UserData);
        type.Field("Created", &User::Created);
        type.Field("LastLogin", &User::LastLogin);
        type.Field("AdvertisingId", &User::AdvertisingId);
    }
};

}  // namespace vexa
