#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace vexa {

// What an app store gives for a payment, and the game server checks before anything is handed over. The only store yet
// is the one inside the game, where no money flows.
struct Receipt {
    std::string Transaction;
    std::string Product;
    std::int64_t Date = 0;  // unix seconds

    // The receipt with a seal at its end.
    std::string Text() const;
    // Nothing when the seal is missing or wrong: the text was made up or changed.
    static std::optional<Receipt> Read(const std::string& text);
};

}  // namespace vexa
