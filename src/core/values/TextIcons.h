#pragma once

#include <string>

// Icons within texts, by their numbers in content/sprites/inline.json.
namespace vexa::TextIcons {

inline const std::string Coin = "<sprite=0>";
inline const std::string Gem = "<sprite=1>";
inline const std::string Trophy = "<sprite=2>";
inline const std::string Clock = "<sprite=4>";
inline const std::string Film = "<sprite=5>";  // for an advertisement
inline const std::string Ticket = "<sprite=6>";
inline const std::string Vip = "<sprite=20>";
inline const std::string ChestPoint = "<sprite=33>";

}  // namespace vexa::TextIcons
