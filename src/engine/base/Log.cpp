#include "engine/base/Log.h"

#include <cxxabi.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <optional>
#include <string>
#include <utility>

#include "engine/base/LogFile.h"
#include "engine/base/LogForeign.h"

namespace engine {

static std::recursive_mutex mutex;  // recursive, since LogForeignError calls LogError while it holds the mutex
static LogListener listener;
static LogLevel lowest = LogLevel::Info;
static std::FILE* target = stderr;

// Replaces control characters by question marks, except line breaks and tabs. Other players may have written the text,
// and a terminal takes control characters as orders. They are the characters from 0 to 0x1F and from 0x80 to 0x9F. In
// UTF-8, each of the second group is two bytes, and the first of them is 0xC2.
static std::string WithoutOrders(std::string_view text) {
    std::string shown(text);
    for (std::size_t i = 0; i < shown.size(); ++i) {
        const auto byte = static_cast<unsigned char>(shown[i]);
        const bool isOrder = byte < ' ' && byte != '\n' && byte != '\t';
        const bool isLongOrder =
            byte == 0xC2 && i + 1 < shown.size() && static_cast<unsigned char>(shown[i + 1]) < 0xA0;
        if (isOrder || isLongOrder) shown[i] = '?';
        if (isLongOrder) shown[++i] = '?';
    }
    return shown;
}

static void Write(LogLevel level, std::string_view text) {
    const std::lock_guard lock(mutex);
    if (level >= lowest) {
        static constexpr const char* Marks[] = {"", "warning: ", "error: "};
        std::fprintf(target, "%s%s\n", Marks[static_cast<int>(level)], WithoutOrders(text).c_str());
    }
    if (listener) listener(level, text);
}

void Log(std::string_view text) { Write(LogLevel::Info, text); }
void LogWarning(std::string_view text) { Write(LogLevel::Warning, text); }
void LogError(std::string_view text) { Write(LogLevel::Error, text); }

// Other players' games can send faults without end: one a second is enough.
void LogForeignError(std::string_view text) {
    using Clock = std::chrono::steady_clock;
    constexpr std::size_t Longest = 500;  // bytes
    const std::lock_guard lock(mutex);
    static std::optional<Clock::time_point> told;
    const Clock::time_point now = Clock::now();
    if (told && now - *told < std::chrono::seconds(1)) return;
    told = now;
    LogError(text.substr(0, Longest));
}

LogListener SetLogListener(LogListener next) {
    const std::lock_guard lock(mutex);
    return std::exchange(listener, std::move(next));
}

std::string TypeName(const std::type_info& type) {
    char* readable = abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr);
    const std::string name = readable ? readable : type.name();
    std::free(readable);
    // The namespace is cut off at the last colons. In a template's name these may stand inside its arguments, so the
    // name of a template is returned whole.
    const bool isTemplate = name.find('<') != std::string::npos;
    const std::size_t colons = isTemplate ? std::string::npos : name.rfind("::");
    return colons == std::string::npos ? name : name.substr(colons + 2);
}

void SetLogLevel(LogLevel level) {
    const std::lock_guard lock(mutex);
    lowest = level;
}

std::FILE* SetLogFile(std::FILE* file) {
    const std::lock_guard lock(mutex);
    return std::exchange(target, file);
}

}  // namespace engine
