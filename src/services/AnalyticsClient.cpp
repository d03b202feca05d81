/*
 * Appends events as JSON lines to a file whose size is bounded by starting it afresh.
 */
#include "services/AnalyticsClient.h"

#include <fstream>

#include "engine/base/Files.h"

namespace vexa {

static constexpr std::uintmax_t LargestFile = 1 << 20;  // bytes

void LocalAnalyticsClient::LogEvent(const std::string& name, const AnalyticsProperties& properties) {
    Json line = Json::Object({{"event", name}, {"time", Time::UnixNow()}, {"user", _userId}});
    for (const auto& [key, value] : properties) line.Set(key, value);
    if (_logs) Log("analytics: " + line.Text());
    KeepLine("analytics.jsonl", line);
}

void LocalAnalyticsClient::KeepLine(const char* name, const Json& line) {
    const std::filesystem::path file = Files::Data() / name;
    std::error_code error;
    // For a missing file, file_size returns the largest possible number, so `error`, set by that
    // call, must rule it out. The line being added isn't counted.
    const bool isFull = std::filesystem::file_size(file, error) > LargestFile && !error;
    std::ofstream(file, isFull ? std::ios::trunc : std::ios::app) << line.Text() << "\n";
}

}  // namespace vexa
