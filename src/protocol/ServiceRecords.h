#pragma once

#include <string>
#include <vector>

#include "engine/base/text/Describe.h"

namespace vexa {

// The services outside the game at which a player can log in. Social is a social network. Device is the game service
// that comes with the player's device, such as a phone.
enum class LoginService { Social, Device };
inline constexpr std::string_view LoginServiceNames[] = {"Social", "Device"};
constexpr std::span<const std::string_view> NamesOf(LoginService) { return LoginServiceNames; }

struct LoginRequestDTO {
    LoginService Service{};
    std::string Name;
    std::string Password;

    static void Describe(auto& type) {
        type.Field("Service", "S", &LoginRequestDTO::Service);
        type.Field("Name", "N", &LoginRequestDTO::Name);
        type.Field("Password", "PW", &LoginRequestDTO::Password);
    }
};

// What a login service answers; both texts are empty when the login failed. By the token, the game server knows that
// the player really is `UserId`. After some time the token expires.
struct LoginTokenDTO {
    std::string UserId;
    std::string Token;

    static void Describe(auto& type) {
        type.Field("UserId", "ID", &LoginTokenDTO::UserId);
        type.Field("Token", "T", &LoginTokenDTO::Token);
    }
};

// A line of the trophy board.
struct TrophyScoreDTO {
    int Place = 0;
    int Score = 0;
    std::string PlayerId, Name, Avatar, CountryCode;

    static void Describe(auto& type) {
        type.Field("Place", "P", &TrophyScoreDTO::Place);
        type.Field("Score", "S", &TrophyScoreDTO::Score);
        type.Field("PlayerId", "ID", &TrophyScoreDTO::PlayerId);
        type.Field("Name", "N", &TrophyScoreDTO::Name);
        type.Field("Avatar", "A", &TrophyScoreDTO::Avatar);
        type.Field("CountryCode", "CC", &TrophyScoreDTO::CountryCode);
    }
};

struct AchievementDTO {
    std::string Id;
    double Percent = 0;  // how far the player has come, 0..100

    static void Describe(auto& type) {
        type.Field("Id", "ID", &AchievementDTO::Id);
        type.Field("Percent", "P", &AchievementDTO::Percent);
    }
};

}  // namespace vexa
