#pragma once

#include <string>
#include <vector>

#include "engine/base/Describe.h"

namespace vexa {

// Services outside the game by which a player proves who he is, on any machine.
enum class LoginService { Social, Device };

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

// Empty when the login failed. The token proves the id to the game server; it ends by itself.
struct LoginTokenDTO {
    std::string UserId;
    std::string Token;

    static void Describe(auto& type) {
        type.Field("UserId", "ID", &LoginTokenDTO::UserId);
        type.Field("Token", "T", &LoginTokenDTO::Token);
    }
};

struct AchievementDTO {
    std::string Id;
    double Percent = 0;

    static void Describe(auto& type) {
        type.Field("Id", "ID", &AchievementDTO::Id);
        type.Field("Percent", "P", &AchievementDTO::Percent);
    }
};

}  // namespace vexa
