#include "server/AnalyticsLog.h"

#include <fstream>

#include "engine/base/text/Json.h"
#include "server/Clock.h"
#include "server/http/Workers.h"

namespace server {

bool AnalyticsLog::Take(const std::string& body, const std::string& address) {
    if (body.size() > LongestEvent) return false;
    const engine::ParsedJson event = engine::ParseJson(body);
    if (!event || event.Value["Type"].AsString().empty()) return false;
    if (!_eventsInDay.Take(address, Clock::Now())) return false;  // too many from there
    const std::lock_guard lock(_writing);
    std::error_code missing;
    if (std::filesystem::file_size(_file, missing) > LargestFile && !missing)
        std::filesystem::rename(_file, _file.string() + ".old", missing);
    const std::string line = event.Value.Text() + "\n";
    std::ofstream(_file, std::ios::app) << line;
    Workers::Written += line.size();  // charged to the caller's address
    return true;
}

}  // namespace server
