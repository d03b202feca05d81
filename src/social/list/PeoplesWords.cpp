#include "social/list/PeoplesWords.h"

#include "engine/base/Localization.h"

namespace vexa {

// Made-up people write sentences that the game can translate: each has a term that begins with "People/". What real
// players write has no term, and is shown as it is.
std::string PeoplesWords(const std::string& written) {
    return engine::Localization::Find("People/" + written).value_or(written);
}

}  // namespace vexa
