#include "spare/backend/BackendUtils.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>

#include <algorithm>
#include <charconv>
#include <chrono>
#include <cmath>
#include <stdexcept>

#include "engine/base/text/Codec.h"
#include "protocol/IsoDate.h"

namespace vexa {

std::future<std::string> BackendUtils::DecompressGzip(std::string bytes) {
    return std::async(std::launch::async, [bytes = std::move(bytes)] {
        auto text = engine::GzipUnpack(bytes);
        if (!text) throw std::runtime_error("This is no gzip data");
        return std::move(*text);
    });
}

std::vector<std::string> BackendUtils::GetPhysicalIPAdresses() {
    std::vector<std::string> addresses;
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return addresses;
    for (const ifaddrs* at = first; at; at = at->ifa_next) {
        if (!at->ifa_addr || at->ifa_addr->sa_family != AF_INET) continue;
        if (at->ifa_flags & (IFF_LOOPBACK | IFF_POINTOPOINT) || !(at->ifa_flags & IFF_UP)) continue;
        char text[INET_ADDRSTRLEN] = {};
        inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(at->ifa_addr)->sin_addr, text, sizeof text);
        addresses.emplace_back(text);
    }
    freeifaddrs(first);
    return addresses;
}

bool BackendUtils::IsValidPath(std::string_view path) { return path.find('\0') == std::string_view::npos; }

void BackendUtils::RemoveCompletedTasks(std::deque<std::future<void>>& tasks) {
    while (!tasks.empty() && tasks.front().valid() &&
           tasks.front().wait_for(std::chrono::seconds(0)) == std::future_status::ready)
        tasks.pop_front();
}

std::string Extensions::ToHexString(std::string_view bytes) { return engine::HexText(bytes); }

std::string Extensions::ToZuluTimeString(double unixSeconds) {
    const double whole = std::floor(unixSeconds);
    char part[16];
    std::snprintf(part, sizeof part, ".%07dZ", static_cast<int>((unixSeconds - whole) * 1e7));
    std::string text = IsoDate::Of(static_cast<std::int64_t>(whole));
    text.pop_back();
    return text + part;
}

template <class T>
static T Parse(std::string text) {
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size())
        throw std::invalid_argument("This is no number: " + text);
    return value;
}

double Extensions::ParseDouble(std::string_view text) {
    std::string clean(text);
    std::erase_if(clean, [](char letter) { return letter == '"' || letter == '\''; });
    std::ranges::replace(clean, ',', '.');
    return Parse<double>(std::move(clean));
}

long long Extensions::ParseLong(std::string_view text) {
    std::string clean(text);
    std::erase(clean, '"');
    return Parse<long long>(std::move(clean));
}

std::string Extensions::Join(const std::vector<std::string>& items, std::string_view delimiter) {
    std::string joined;
    for (std::size_t i = 0; i < items.size(); ++i) {
        if (i > 0) joined += delimiter;
        joined += items[i];
    }
    return joined;
}

std::vector<std::string> Extensions::Split(std::string_view text, std::string_view delimiter, bool keepEmpty) {
    std::vector<std::string> parts;
    while (true) {
        const std::size_t at = delimiter.empty() ? std::string_view::npos : text.find(delimiter);
        if (keepEmpty || !text.substr(0, at).empty()) parts.emplace_back(text.substr(0, at));
        if (at == std::string_view::npos) return parts;
        text.remove_prefix(at + delimiter.size());
    }
}

}  // namespace vexa
