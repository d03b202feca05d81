#pragma once

namespace vexa {

// Called as the menu opens. The race page counts up what was won; then news and offers open unasked, one after the
// other. `first` is true when the menu is the first scene since the game was started.
void WelcomeToMenu(bool first);

}  // namespace vexa
