#pragma once

#include <string>
#include <string_view>

namespace server {

// A name as the game lets players write it, whatever a caller sends: on one line, without signs that mean something
// elsewhere, and no longer than its field. Empty when nothing of it is left.
std::string CleanName(std::string_view sent);

// The text as the database compares names: only the letters from A to Z have another case.
std::string LowerCase(std::string text);

}  // namespace server
