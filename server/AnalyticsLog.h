#pragma once

#include <filesystem>
#include <mutex>
#include <string>

#include "server/Brake.h"

namespace server {

// Writes down the events that games report for statistics, one on each line of events.jsonl. A game needs no login to
// report an event. So each address may send only a limited number in a day: otherwise a single address could fill the
// file until the events of all others are lost.
class AnalyticsLog {
public:
    static constexpr std::size_t LongestEvent = 2 << 10;     // bytes; an event of the game has about a tenth of that
    static constexpr std::uintmax_t LargestFile = 16 << 20;  // bytes; a full file becomes events.jsonl.old

    explicit AnalyticsLog(const std::filesystem::path& folder) : _file(folder / "events.jsonl") {}

    // False for a text that is no event, and when the address has sent too many today.
    bool Take(const std::string& body, const std::string& address);

private:
    const std::filesystem::path _file;
    std::mutex _writing;
    Brake _eventsInDay{3000, 86400};  // of each address
};

}  // namespace server
