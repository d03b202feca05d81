#pragma once

namespace vexa {

// Shows a short notice at the edge of the screen. `term` is the name of its text.
void TellTeamNews(const char* term);

}  // namespace vexa
