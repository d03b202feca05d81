#pragma once

#include <algorithm>
#include <cstddef>

namespace server {

// Bounds what the server sends to one home (one address), and to others because of that home. All players share the
// server's line, which may carry only 2 MB a second.
class HomeLine {
public:
    static constexpr double BytesPerSecond = 512 << 10;  // more than fifty racing players need
    static constexpr double AtOnce = 1;                  // seconds' worth that may go at once, after a silence

    void CountSent(std::size_t bytes, double now) {
        _until = std::max(_until, now) + static_cast<double>(bytes) / BytesPerSecond;
    }
    bool IsFull(double now) const { return _until > now + AtOnce; }  // nothing more may be sent now
    bool IsFree(double now) const { return _until <= now; }          // all that was sent has left

private:
    double _until = 0;  // when all that was sent has left, at that pace
};

}  // namespace server
