#include "relay/link/NetUtils.h"

#include <chrono>
#include <map>

#include "protocol/relay/Asio.h"
#include "relay/link/NetThread.h"

namespace vexa::relay {

namespace {

struct HostQuestion : std::enable_shared_from_this<HostQuestion> {
    std::string Host;
    std::promise<std::string> Answer;
    std::weak_ptr<void> Wanted;  // expires when nobody waits for the answer any more
    asio::ip::tcp::resolver Resolver{NetThread()};
    asio::steady_timer Pause{NetThread()};

    // Used on the sockets' thread alone. Never destroyed, since that thread goes on at the end of main.
    static std::map<std::string, std::string>& DnsCache() {
        static auto& cache = *new std::map<std::string, std::string>;
        return cache;
    }

    void Ask() {
        if (Wanted.expired()) return;
        asio::error_code notParsed;
        asio::ip::make_address(Host, notParsed);
        const bool isAddress = !notParsed;
        if (isAddress) return Answer.set_value(Host);
        if (const auto known = DnsCache().find(Host); known != DnsCache().end()) return Answer.set_value(known->second);
        Resolver.async_resolve(Host, "", [self = shared_from_this()](asio::error_code failure, const auto& found) {
            failure ? self->AskAgain(failure.message()) : self->Choose(found);
        });
    }

    void Choose(const asio::ip::tcp::resolver::results_type& found) {
        for (const auto& entry : found) {
            if (!entry.endpoint().address().is_v4()) continue;
            const std::string address = entry.endpoint().address().to_string();
            Log("add to cache: " + Host + " -> " + address);
            DnsCache()[Host] = address;
            return Answer.set_value(address);
        }
        Answer.set_value(Host);  // the host has no IPv4 address: connecting to its name fails and reports that
    }

    void AskAgain(const std::string& reason) {
        LogError("dns lookup failed: " + reason);
        Pause.expires_after(std::chrono::seconds(1));
        Pause.async_wait([self = shared_from_this()](asio::error_code) { self->Ask(); });
    }
};

}  // namespace

RelayServerClientNetUtils::Lookup RelayServerClientNetUtils::GetIp(const std::string& host) {
    const auto question = std::make_shared<HostQuestion>();
    // An IPv6 address stands in brackets when it comes from a URL such as https://[::1]:3000.
    const bool isInBrackets = host.starts_with('[') && host.ends_with(']');
    question->Host = isInBrackets ? host.substr(1, host.size() - 2) : host;
    const auto wanted = std::make_shared<int>();
    question->Wanted = wanted;
    Lookup lookup{question->Answer.get_future(), wanted};
    asio::post(NetThread(), [question] { question->Ask(); });
    return lookup;
}

}  // namespace vexa::relay
