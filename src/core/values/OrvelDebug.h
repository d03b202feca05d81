#pragma once

#include <source_location>
#include <string>
#include <string_view>

namespace vexa {

// Diagnostics of the game: silent in production, elsewhere each line names the function that wrote it.
class OrvelDebug {
public:
    static inline bool LogOn = false;

    // Until this is called, each message is replaced by a reminder to call it.
    static void Initialize(bool log);
    static void Log(std::string_view message, std::source_location caller = std::source_location::current());
    static void LogError(std::string_view message, std::source_location caller = std::source_location::current());

private:
    static inline bool _initialized = false;
};

// Marks code that is knowingly unfinished; the reminder reaches the log. Nothing is marked now.
class ToDo {
public:
    explicit ToDo(std::string_view message, std::source_location caller = std::source_location::current());
};

}  // namespace vexa
