/*
 * Checks an event's length, then its content, then the address's daily count, and appends it to
 * the file if all three pass.
 */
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
    const bool isOneTooMany = !_eventsInDay.Take(address, Clock::Now());
    if (isOneTooMany) return false;

    // Without the lock, two threads could both find the file full, and the second would rename the
    // fresh file over the old one.
    const std::lock_guard lock(_writing);
    std::error_code failure;
    // A missing file sets `failure` and so doesn't count as full.
    const std::uintmax_t size = std::filesystem::file_size(_file, failure);
    const bool isFull = !failure && size > LargestFile;
    if (isFull) std::filesystem::rename(_file, _file.string() + ".old", failure);
    const std::string line = event.Value.Text() + "\n";
    std::ofstream(_file, std::ios::app) << line;
    Workers::Written += line.size();  // by this, Workers limits how much an address writes
    return true;
}

}  // namespace server
