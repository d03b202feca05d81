#pragma once

#include <algorithm>
#include <string>

#include "protocol/relay/Asio.h"

namespace server {

// An address that stands for the client's whole home. In IPv4, all devices of a home have the same address, and this is
// it.
//
// In IPv6, each device has its own address, and only the first bits are the same in the whole home: 48 bits in the
// largest homes, and 64 in the smallest. An address doesn't tell how large its home is. So the first 50 bits are
// always kept, as a compromise, and the others are set to 0. One of the largest homes can then count as up to four
// homes, and a small home counts as one with its neighbours.
inline std::string HomeOf(const asio::ip::address& address) {
    if (address.is_v4()) return address.to_string();
    if (address.to_v6().is_v4_mapped())
        return asio::ip::make_address_v4(asio::ip::v4_mapped, address.to_v6()).to_string();
    constexpr unsigned char FirstTwoBits = 0xC0;
    auto bytes = address.to_v6().to_bytes();
    bytes[6] &= FirstTwoBits;  // the six bytes before it are the first 48 bits
    std::fill(bytes.begin() + 7, bytes.end(), static_cast<unsigned char>(0));
    return asio::ip::address_v6(bytes).to_string();
}

// Empty when the client has left already.
inline std::string HomeOf(const asio::ip::tcp::socket& socket) {
    asio::error_code failure;
    const asio::ip::address address = socket.remote_endpoint(failure).address();
    return failure ? "" : HomeOf(address);
}

// True for this machine itself: what is sent there takes no bandwidth. "::" is what HomeOf makes of its address "::1".
inline bool IsThisMachine(const std::string& home) { return home == "127.0.0.1" || home == "::"; }

}  // namespace server
