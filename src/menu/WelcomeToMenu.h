#pragma once

namespace vexa {

// As the menu opens: the race page counts up what was won, and then what presents itself unasked opens, one thing after
// the other. `first` is true for the first time since the start.
void WelcomeToMenu(bool first);

}  // namespace vexa
