#pragma once

#include <string>
#include <string_view>

namespace server {

// Cleans a name that a game has sent. What stays is a single line of letters, digits, blanks, "." and "_", cut off
// where it gets too long. It may be empty.
std::string CleanName(std::string_view sent);

// Changes only the letters from A to Z, as the database does when it compares names.
std::string LowerCase(std::string text);

}  // namespace server
