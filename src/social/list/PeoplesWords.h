#pragma once

#include <string>

namespace vexa {

// The people whom the server makes up write English. This language's own words for it ("People/Welcome!"), or what
// was written.
std::string PeoplesWords(const std::string& written);

}  // namespace vexa
