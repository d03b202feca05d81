#pragma once

#include <filesystem>
#include <mutex>
#include <string>

namespace server {

// What games tell of themselves, one event a line in events.jsonl. Nobody has to log in for it.
class AnalyticsLog {
public:
    static constexpr std::size_t LongestEvent = 8 << 10;     // bytes
    static constexpr std::uintmax_t LargestFile = 16 << 20;  // then it is laid aside, and the one before it goes

    explicit AnalyticsLog(const std::filesystem::path& folder) : _file(folder / "events.jsonl") {}

    // False for what is no event.
    bool Take(const std::string& body);

private:
    const std::filesystem::path _file;
    std::mutex _writing;
};

}  // namespace server
