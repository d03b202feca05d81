#pragma once

#include <string_view>

namespace engine {

// Logs a fault in what other players' games have sent. Such faults may come without end, so at most one line a second
// is logged.
void LogForeignError(std::string_view text);

}  // namespace engine
