#pragma once

#include <vector>

namespace engine {

// While it lives, the calls that draw a frame reach no graphics driver: what a frame still costs is our own
// work. For measurements, after a few whole frames; nothing must be loaded meanwhile.
class DriverPause {
public:
    DriverPause();
    ~DriverPause();
    DriverPause(const DriverPause&) = delete;
    DriverPause& operator=(const DriverPause&) = delete;

private:
    std::vector<void*> _calls;
};

}  // namespace engine
