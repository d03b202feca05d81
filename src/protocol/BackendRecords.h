#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/text/Describe.h"

// The records that the second backend receives and sends.
namespace vexa {

// A player, as the second backend and the members of a relay room know him.
struct User {
    int Id = 0;            // given by the second backend
    std::string UserName;  // the account's unique id
    std::string PublicUsername;
    std::string CountryCode;
    std::string Region;
    std::string Version;
    int SkillRating = 0;      // trophies of the car that he drives
    int VeterancyRating = 0;  // trophies of all his cars
    engine::Json UserData;    // an object that may have the members "CarBuild", "Avatar" and "Team"
    // Nothing sets these two dates yet.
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

struct BackendLogin {
    std::string UserName, Password, Version, PublicUsername;

    static void Describe(auto& type) {
        type.Field("UserName", &BackendLogin::UserName);
        type.Field("Password", &BackendLogin::Password);
        type.Field("Version", &BackendLogin::Version);
        type.Field("PublicUsername", &BackendLogin::PublicUsername);
    }
};

struct ProfileUpdatePost {
    engine::Json AdvertisingId;
    std::string Version, PublicUsername;
    int VeterancyRating = 0;
    engine::Json UserData;

    static void Describe(auto& type) {
        type.Field("AdvertisingId", &ProfileUpdatePost::AdvertisingId);
        type.Field("Version", &ProfileUpdatePost::Version);
        type.Field("PublicUsername", &ProfileUpdatePost::PublicUsername);
        type.Field("VeterancyRating", &ProfileUpdatePost::VeterancyRating);
        type.Field("UserData", &ProfileUpdatePost::UserData);
    }
};

struct HighscorePost {
    std::string Leaderboard;
    std::string Filter;  // names a ranking within the leaderboard
    float Score = 0;
    engine::Json Metadata;  // a text in Base64, or null

    static void Describe(auto& type) {
        type.Field("Leaderboard", &HighscorePost::Leaderboard);
        type.Field("Filter", &HighscorePost::Filter);
        type.Field("Score", &HighscorePost::Score);
        type.Field("Metadata", &HighscorePost::Metadata);
    }
};

struct ProfileResponse {
    vexa::User User;
    std::string Timestamp;
    int Version = 0;  // a VersionType: whether the game is up to date

    static void Describe(auto& type) {
        type.Field("User", &ProfileResponse::User);
        type.Field("Timestamp", &ProfileResponse::Timestamp);
        type.Field("Version", &ProfileResponse::Version);
    }
};

// A challenge around one featured car.
struct EventDefinition {
    std::string StartAt, EndBefore;  // dates
    std::string Car;                 // a catalog id
    std::string Id;
    bool IsActive = false;   // true from StartAt until EndBefore
    double SecondsLeft = 0;  // until the event ends
    std::string ServerTime;  // the date at which the backend has sent this

    static void Describe(auto& type) {
        type.Field("StartAt", &EventDefinition::StartAt);
        type.Field("EndBefore", &EventDefinition::EndBefore);
        type.Field("Car", &EventDefinition::Car);
        type.Field("Id", &EventDefinition::Id);
        type.Field("IsActive", &EventDefinition::IsActive);
        type.Field("SecondsLeft", &EventDefinition::SecondsLeft);
        type.Field("ServerTime", &EventDefinition::ServerTime);
    }
};

struct EventResponse {
    std::optional<EventDefinition> CurrentEvent;
    std::vector<EventDefinition> Events;  // the current event and the next ones

    static void Describe(auto& type) {
        type.Field("CurrentEvent", &EventResponse::CurrentEvent);
        type.Field("Events", &EventResponse::Events);
    }
};

struct BackendError {
    std::string Message;

    static void Describe(auto& type) { type.Field("Message", &BackendError::Message); }
};

// An entry of a leaderboard. The second backend fills in only the fields Id, Score and User.
struct LeaderboardItem {
    int Id = 0;  // the place, from 1
    std::string Name;
    float Score = 0;
    std::string Created;
    std::string Filter;
    vexa::User User;

    static void Describe(auto& type) {
        type.Field("Id", &LeaderboardItem::Id);
        type.Field("Name", &LeaderboardItem::Name);
        type.Field("Score", &LeaderboardItem::Score);
        type.Field("Created", &LeaderboardItem::Created);
        type.Field("Filter", &LeaderboardItem::Filter);
        type.Field("User", &LeaderboardItem::User);
    }
};

struct LeaderboardResponse {
    int Start = 0;                        // how many entries of the leaderboard stand above the first one in `Scores`
    int Count = 0;                        // the number of entries in `Scores`
    std::vector<LeaderboardItem> Scores;  // a part of the leaderboard

    static void Describe(auto& type) {
        type.Field("Start", &LeaderboardResponse::Start);
        type.Field("Count", &LeaderboardResponse::Count);
        type.Field("Scores", &LeaderboardResponse::Scores);
    }
};

}  // namespace vexa
