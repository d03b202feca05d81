#pragma once

#include "engine/base/Localization.h"

namespace vexa {

// For a switch between two languages: 1 is German, everything else English.
inline void ChangeLocalization(int language) { engine::Localization::SetLanguage(language == 1 ? "de" : "en"); }

}  // namespace vexa
