/*
 * Lists this machine's network addresses from what Linux reports: getifaddrs gives the addresses,
 * /sys/class/net tells the kind of an interface, and /proc/net/route its gateway. An address is
 * listed only if its family, its interface's kind and its gateway all pass the caller's lists. The
 * other functions stand alone: they unpack gzip data on another thread, check paths, trim a queue
 * of tasks and destroy a node's children.
 */
#include "spare/backend/BackendUtils.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if_arp.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <optional>
#include <sstream>
#include <stdexcept>

#include "engine/base/text/Codec.h"

namespace vexa {

std::future<std::string> BackendUtils::DecompressGzip(std::string bytes) {
    // The task owns the packed bytes, so the caller's string may go away at once. A caller that
    // drops the future waits for the unpacking, since the destructor of a std::async future
    // blocks.
    return std::async(std::launch::async, [bytes = std::move(bytes)] {
        auto text = engine::GzipUnpack(bytes);
        if (!text) throw std::runtime_error("This is no gzip data");
        return std::move(*text);
    });
}

static std::optional<NetworkInterfaceType> TypeOf(const std::string& interface) {
    const std::filesystem::path folder = "/sys/class/net/" + interface;
    // If the file can't be opened, this stays -1, which matches neither kind below, and the
    // interface counts as unknown.
    int type = -1;
    std::ifstream(folder / "type") >> type;
    if (type == ARPHRD_LOOPBACK) return NetworkInterfaceType::Loopback;
    if (type != ARPHRD_ETHER) return std::nullopt;
    // Wireless cards report the Ethernet type as well; only the "wireless" folder tells them
    // apart.
    return std::filesystem::exists(folder / "wireless") ? NetworkInterfaceType::Wireless80211
                                                        : NetworkInterfaceType::Ethernet;
}

static std::string TextOf(int family, const void* address) {
    char text[INET6_ADDRSTRLEN] = {};
    return inet_ntop(family, address, text, sizeof text) ? text : "";
}

// The gateway of the interface's first route that has one.
static std::string GatewayOf(const std::string& interface) {
    std::ifstream routes("/proc/net/route");
    for (std::string line; std::getline(routes, line);) {
        std::string name, destination;
        in_addr gateway{};
        // The kernel prints the address as the hexadecimal number that it has in memory, so it
        // goes into s_addr without swapping bytes: on a little-endian machine, 0100A8C0 is
        // 192.168.0.1. The heading line drops out by itself, because "Gateway" is no hexadecimal
        // number and leaves 0.
        std::istringstream(line) >> name >> destination >> std::hex >> gateway.s_addr;
        if (name == interface && gateway.s_addr != 0) return TextOf(AF_INET, &gateway);
    }
    return {};
}

std::vector<std::string> BackendUtils::GetPhysicalIPAdresses(const std::vector<int>& addressFamilyTypes,
                                                             const std::vector<NetworkInterfaceType>& interfaceTypes,
                                                             const std::vector<std::string>& excludeGateways) {
    std::vector<std::string> addresses;
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return addresses;
    const auto holds = [](const auto& list, const auto& value) { return std::ranges::find(list, value) != list.end(); };
    for (const ifaddrs* at = first; at; at = at->ifa_next) {
        // An interface without an address has a null ifa_addr, so this test must come before the
        // family is read.
        if (!at->ifa_addr || !holds(addressFamilyTypes, at->ifa_addr->sa_family)) continue;
        const auto type = TypeOf(at->ifa_name);
        if (!type || !holds(interfaceTypes, *type) || holds(excludeGateways, GatewayOf(at->ifa_name))) continue;
        // IPv4 and IPv6 keep the address at different places in their structures, so the family
        // decides which one is read.
        const void* address = &reinterpret_cast<const sockaddr_in*>(at->ifa_addr)->sin_addr;
        if (at->ifa_addr->sa_family == AF_INET6)
            address = &reinterpret_cast<const sockaddr_in6*>(at->ifa_addr)->sin6_addr;
        addresses.push_back(TextOf(at->ifa_addr->sa_family, address));
    }
    freeifaddrs(first);
    return addresses;
}

bool BackendUtils::IsValidPath(std::string_view path) { return path.find('\0') == std::string_view::npos; }

void BackendUtils::RemoveCompletedTasks(std::deque<std::future<void>>& tasks) {
    // Waiting for zero seconds only asks for the state. valid() must come first, because wait_for
    // needs a future that has a state. With the tasks done, running, done, only the first is
    // removed.
    while (!tasks.empty() && tasks.front().valid() &&
           tasks.front().wait_for(std::chrono::seconds(0)) == std::future_status::ready)
        tasks.pop_front();
}

void BackendUtils::DestroyChildren(engine::Object& node) {
    for (engine::Object* child : node.Children()) child->Destroy();
}

}  // namespace vexa
