#pragma once

#include <string>

namespace vexa {

// Translates what made-up people write, by its term, like "People/Welcome!". What has no translation stays English.
std::string PeoplesWords(const std::string& written);

}  // namespace vexa
