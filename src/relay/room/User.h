#pragma once

#include "core/UseEngine.h"

namespace vexa::relay {

// Who a member of a room is; every member tells it the others.
struct User {
    int Id = 0;
    std::string UserName;  // the account's unique id
    std::string PublicUsername;
    std::string CountryCode;
    std::string Region;
    std::string Version;
    int SkillRating = 0;      // trophies of the car that he drives
    int VeterancyRating = 0;  // trophies of all his cars
    Json UserData;            // "CarBuild", "Avatar"
    std::string Created = "0001-01-01T00:00:00", LastLogin = "0001-01-01T00:00:00";
    Json AdvertisingId;  // a text, or null

    // The player of this device, from his record as it was at the first call: that comes after the login.
    static User& Me();
    const std::string& UniqueId() const { return UserName; }
    bool IsMe() const { return Id == Me().Id; }
    // From the player's record.
    void UpdateRatings();
    std::string ToString() const;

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

}  // namespace vexa::relay
