#include "social/list/PeoplesWords.h"

#include "engine/base/Localization.h"

namespace vexa {

// What made-up people write is a term below "People/". Real players' words have none.
std::string PeoplesWords(const std::string& written) {
    return engine::Localization::Find("People/" + written).value_or(written);
}

}  // namespace vexa
