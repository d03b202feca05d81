#pragma once

#include <algorithm>
#include <cstddef>

namespace server {

// What is sent to those who share an address, or because of them. Many a host's line carries 2 MB a second: however
// much one guest wants to hear, others race on it.
class HomeLine {
public:
    static constexpr double BytesPerSecond = 512 << 10;  // fifty who race tell less
    static constexpr double AtOnce = 1;                  // seconds of that, after a silence

    void Send(std::size_t bytes, double now) {
        _until = std::max(_until, now) + static_cast<double>(bytes) / BytesPerSecond;
    }
    bool IsFull(double now) const { return _until > now + AtOnce; }
    bool IsFree(double now) const { return _until <= now; }

private:
    double _until = 0;  // when all of it has gone, at that pace
};

}  // namespace server
