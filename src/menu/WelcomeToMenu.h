#pragma once

namespace vexa {

// Called as the menu opens. The race page counts up what was won; then news and offers open unasked, one after the
// other. `first` is true for the first time since the start.
void WelcomeToMenu(bool first);

}  // namespace vexa
