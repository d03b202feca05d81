#pragma once

#include <deque>
#include <future>
#include <string>
#include <string_view>
#include <vector>

namespace vexa {

struct BackendUtils {
    // Missing or damaged data throws when the result is taken.
    static std::future<std::string> DecompressGzip(std::string bytes);
    // IPv4 addresses at which other machines of the network may reach this one.
    static std::vector<std::string> GetPhysicalIPAdresses();
    static bool IsValidPath(std::string_view path);
    // From the front, up to the first that still runs.
    static void RemoveCompletedTasks(std::deque<std::future<void>>& tasks);
};

// Small conversions of texts that other programs wrote.
struct Extensions {
    static std::string ToHexString(std::string_view bytes);
    static std::string ToZuluTimeString(double unixSeconds);  // 2020-01-02T03:04:05.0000000Z
    // Quotes don't count, and a comma stands for a point. What is no number throws.
    static double ParseDouble(std::string_view text);
    static long long ParseLong(std::string_view text);
    static std::string Join(const std::vector<std::string>& items, std::string_view delimiter);
    static std::vector<std::string> Split(std::string_view text, std::string_view delimiter, bool keepEmpty = true);
};

}  // namespace vexa
