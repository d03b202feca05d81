#pragma once

#include <chrono>
#include <string>
#include <thread>
#include <vector>

#include "protocol/relay/Asio.h"

// A guest from one of this machine's many addresses, each of which is a home to the servers.
inline asio::ip::tcp::socket ConnectFrom(asio::io_context& context, const std::string& home, int port) {
    asio::ip::tcp::socket socket(context, asio::ip::tcp::v4());
    socket.bind({asio::ip::make_address(home), 0});
    socket.connect({asio::ip::make_address("127.0.0.1"), static_cast<unsigned short>(port)});
    return socket;
}

// How many bytes these are told within a fifth of a second, in which a server could tell a hundred megabytes.
inline std::size_t Hear(std::vector<asio::ip::tcp::socket>& guests) {
    static char said[1 << 20];
    std::size_t heard = 0;
    for (int i = 0; i < 200; ++i) {
        for (asio::ip::tcp::socket& guest : guests) {
            asio::error_code nothingMore;
            guest.non_blocking(true);
            while (!nothingMore) heard += guest.read_some(asio::buffer(said), nothingMore);
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return heard;
}

// The server hasn't closed it. Whatever it said is read.
inline bool IsOpen(asio::ip::tcp::socket& socket) {
    asio::error_code failure;
    static char said[1 << 20];
    socket.non_blocking(true);
    while (!failure) socket.read_some(asio::buffer(said), failure);
    return failure == asio::error::would_block;
}
