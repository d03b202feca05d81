#pragma once

#include <sys/socket.h>

#include <deque>
#include <future>
#include <string>
#include <string_view>
#include <vector>

#include "spare/core/ArrayAndListExtensions.h"

namespace vexa {

enum class NetworkInterfaceType { Loopback, Ethernet, Wireless80211 };

// Work on packed data, network addresses and running tasks.
struct BackendUtils {
    // Missing or damaged data throws when the result is taken.
    static std::future<std::string> DecompressGzip(std::string bytes);
    // The addresses of this machine on network interfaces of these types. An interface is left out when its gateway is
    // in `excludeGateways`. With "" in that list, interfaces without a gateway are left out, too.
    static std::vector<std::string> GetPhysicalIPAdresses(
        const std::vector<int>& addressFamilyTypes = {AF_INET},
        const std::vector<NetworkInterfaceType>& interfaceTypes = {NetworkInterfaceType::Wireless80211,
                                                                   NetworkInterfaceType::Ethernet},
        const std::vector<std::string>& excludeGateways = {"", "0.0.0.0"});
    static bool IsValidPath(std::string_view path);  // whether it holds no zero byte
    // Removes tasks from the front, up to the first that still runs.
    static void RemoveCompletedTasks(std::deque<std::future<void>>& tasks);
    static void DestroyChildren(engine::Object& node);
    template <class T>
    static std::vector<T> ListEnums() {
        return Enum<T>::GetAllValues();
    }
};

}  // namespace vexa
