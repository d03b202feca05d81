#pragma once

#include <functional>
#include <optional>
#include <string>

namespace vexa {

// What cards and chests need to know about the player. The player's room answers; without it nobody is signed in.
struct SignedInPlayer {
    static inline std::function<bool(const std::string& cardId)> Owns = [](auto&) { return false; };
    static inline std::function<bool(const std::string& currency, int amount)> CanAfford = [](auto&, int) {
        return false;
    };
    static inline std::function<int()> CareerTrophies = [] { return 0; };
    // None without a progression record.
    static inline std::function<std::optional<int>(const std::string& league)> LeagueTrophies =
        [](auto&) -> std::optional<int> { return {}; };
    static inline std::function<std::string()> Avatar = [] { return std::string(); };
    static inline std::function<std::string()> CountryCode = [] { return std::string(); };
};

}  // namespace vexa
