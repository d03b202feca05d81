#include "social/list/PeoplesWords.h"

#include "engine/base/Localization.h"

namespace vexa {

std::string PeoplesWords(const std::string& written) {
    return engine::Localization::Find("People/" + written).value_or(written);
}

}  // namespace vexa
