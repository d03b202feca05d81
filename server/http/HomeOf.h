#pragma once

#include <algorithm>
#include <string>

#include "protocol/relay/Asio.h"

namespace server {

// The address that a client shares with everybody at his home. In the newer protocol a home has up to 256 networks of
// its own, each with more addresses than anybody could count.
inline std::string HomeOf(const asio::ip::address& address) {
    if (address.is_v4()) return address.to_string();
    if (address.to_v6().is_v4_mapped())
        return asio::ip::make_address_v4(asio::ip::v4_mapped, address.to_v6()).to_string();
    auto bytes = address.to_v6().to_bytes();
    std::fill(bytes.begin() + 7, bytes.end(), static_cast<unsigned char>(0));
    return asio::ip::address_v6(bytes).to_string();
}

// Empty when he has left already.
inline std::string HomeOf(const asio::ip::tcp::socket& socket) {
    asio::error_code failure;
    const asio::ip::address address = socket.remote_endpoint(failure).address();
    return failure ? "" : HomeOf(address);
}

// Nothing that is sent there takes a line.
inline bool IsThisMachine(const std::string& home) { return home == "127.0.0.1" || home == "::"; }

}  // namespace server
