#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <typeinfo>

namespace engine {

enum class LogLevel { Info, Warning, Error };

// May be called from any thread.
void Log(std::string_view text);
void LogWarning(std::string_view text);
void LogError(std::string_view text);
// The listener is called with every line, whatever its level, on the thread that logs the line. Returns the earlier
// listener.
using LogListener = std::function<void(LogLevel, std::string_view)>;
LogListener SetLogListener(LogListener listener);
// A class as the code names it, without its namespace.
std::string TypeName(const std::type_info& type);
// Only lines of this level and above reach the terminal.
void SetLogLevel(LogLevel level);

}  // namespace engine
