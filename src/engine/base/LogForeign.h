#pragma once

#include <string_view>

namespace engine {

// Logs a fault in what other players' games have sent. They may go on without end: one line a second is enough.
void LogForeignError(std::string_view text);

}  // namespace engine
