#pragma once

#include <chrono>
#include <string>
#include <thread>
#include <vector>

#include "protocol/relay/Asio.h"

// Connects from the address `home`. This machine has many addresses, such as 127.0.0.2, and a server takes each of them
// for another home.
inline asio::ip::tcp::socket ConnectFrom(asio::io_context& context, const std::string& home, int port) {
    asio::ip::tcp::socket socket(context, asio::ip::tcp::v4());
    socket.bind({asio::ip::make_address(home), 0});
    socket.connect({asio::ip::make_address("127.0.0.1"), static_cast<unsigned short>(port)});
    return socket;
}

// Returns how many bytes the guests receive within a fifth of a second. Without limits, a server could send them a
// hundred megabytes in that time.
inline std::size_t Hear(std::vector<asio::ip::tcp::socket>& guests) {
    static char bytes[1 << 20];
    std::size_t heard = 0;
    for (int i = 0; i < 200; ++i) {
        for (asio::ip::tcp::socket& guest : guests) {
            asio::error_code nothingMore;
            guest.non_blocking(true);
            while (!nothingMore) heard += guest.read_some(asio::buffer(bytes), nothingMore);
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return heard;
}

// True until the server closes the connection. Reads and drops all that the server has sent.
inline bool IsOpen(asio::ip::tcp::socket& socket) {
    asio::error_code failure;
    static char bytes[1 << 20];
    socket.non_blocking(true);
    while (!failure) socket.read_some(asio::buffer(bytes), failure);
    return failure == asio::error::would_block;
}
