#pragma once

#include <string>
#include <string_view>

namespace server {

// A sent name as the game itself would let a player write it: one line of letters, digits, blanks, "." and "_", and not
// too long. All else is left out, so the name may end up empty.
std::string CleanName(std::string_view sent);

// Changes only the letters from A to Z, as the database does when it compares names.
std::string LowerCase(std::string text);

}  // namespace server
