#pragma once

#include <algorithm>
#include <cstddef>

namespace server {

// All players share the server's line, which may carry only 2 MB a second. So the server bounds what it sends for each
// home, that is, for the players at one address: the answers to their calls, and all that the relay sends to anybody
// because of their packets.
class HomeLine {
public:
    static constexpr double BytesPerSecond = 512 << 10;  // fifty racing players need less
    // After a silence, the bytes of this many seconds may be sent at once.
    static constexpr double AtOnce = 1;

    void CountSent(std::size_t bytes, double now) {
        _until = std::max(_until, now) + static_cast<double>(bytes) / BytesPerSecond;
    }
    bool IsFull(double now) const { return _until > now + AtOnce; }  // nothing more may be sent now
    bool IsFree(double now) const { return _until <= now; }          // all that was sent has left

private:
    double _until = 0;  // when all that was sent will have left, at BytesPerSecond
};

}  // namespace server
