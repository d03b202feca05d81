#pragma once

#include <string>

namespace vexa {

// Translates what made-up people write. "Welcome!" has the term "People/Welcome!"; what has no term stays English.
std::string PeoplesWords(const std::string& written);

}  // namespace vexa
