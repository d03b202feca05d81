#include "core/values/OrvelDebug.h"

#include "core/UseEngine.h"

namespace vexa {

static constexpr const char* Reminder = "OrvelDebug not initialized, add OrvelDebug.Initialize(true/false)";

// "void vexa::Garage::Open(int)" gives the whole text, "vexa::Garage" and "Open".
static std::string CallerText(const std::source_location& caller) {
    const std::string signature = caller.function_name();
    // Without a parenthesis, find returns npos, which min turns into the text's length.
    const std::size_t open = std::min(signature.find('('), signature.size());
    // Without a blank, rfind returns npos, and adding 1 wraps it to 0.
    const std::size_t start = signature.rfind(' ', open) + 1;  // 0 when there is no return type
    const std::string path = signature.substr(start, open - start);
    const std::size_t colons = path.rfind("::");
    const std::string owner = colons == std::string::npos ? "" : path.substr(0, colons);
    const std::string name = colons == std::string::npos ? path : path.substr(colons + 2);
    return "\n{" + signature + ", " + owner + ", " + name + "}";
}

void OrvelDebug::Initialize(bool log) {
    LogOn = log;
    _initialized = true;
    // This line is written even when `log` is false.
    engine::Log(std::string("OrvelDebug initialized with logging ") + (log ? "True" : "False"));
}

void OrvelDebug::Log(std::string_view message, std::source_location caller) {
    if (!_initialized)
        engine::Log(Reminder);
    else if (LogOn)
        engine::Log(std::string(message) + " " + CallerText(caller));
}

void OrvelDebug::LogError(std::string_view message, std::source_location caller) {
    if (!_initialized)
        engine::Log(Reminder);
    else if (LogOn)
        engine::LogError(std::string(message) + " " + CallerText(caller));
}

ToDo::ToDo(std::string_view message, std::source_location caller) {
    if (!message.empty()) OrvelDebug::Log("To do: " + std::string(message), caller);
}

}  // namespace vexa
