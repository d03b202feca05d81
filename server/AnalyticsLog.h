#pragma once

#include <filesystem>
#include <mutex>
#include <string>

#include "server/Brake.h"

namespace server {

// What games tell of themselves, one event a line in events.jsonl. Nobody has to log in for it, so what each address
// tells in a day has a bound: else one of them could drive out all that others have told.
class AnalyticsLog {
public:
    static constexpr std::size_t LongestEvent = 2 << 10;     // bytes: the game's own events have a tenth of that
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
