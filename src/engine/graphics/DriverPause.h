#pragma once

#include <utility>
#include <vector>

namespace engine {

// While a DriverPause lives, the calls that draw a frame reach no graphics driver: what a frame still costs is our own
// work. For measurements: begin one after a few whole frames, when everything is loaded.
class DriverPause {
public:
    enum class Of {
        Everything,  // nothing may be loaded meanwhile: it would never get to the card
        Drawing,     // the driver still gets new meshes and pictures, but draws nothing
    };

    explicit DriverPause(Of what = Of::Everything);
    ~DriverPause();
    DriverPause(const DriverPause&) = delete;
    DriverPause& operator=(const DriverPause&) = delete;

private:
    std::vector<std::pair<void**, void*>> _calls;  // each call, with the driver's function that belongs there
};

}  // namespace engine
