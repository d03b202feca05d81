#pragma once

#include <functional>
#include <string>

namespace vexa::Ostrel {

// Asks the device two questions about how the player came to install the game: which link he followed (the referrer),
// and by which id advertisers know the device. Each `answer` is called once, maybe much later.
class DeviceProvider {
public:
    virtual ~DeviceProvider() = default;
    virtual void FetchReferrer(std::function<void(const std::string& referrer)> answer) = 0;
    virtual void RequestAdvertisingId(std::function<void(const std::string& id, bool mayTrack)> answer) = 0;
};

// A computer knows neither referrer nor advertising id.
class LocalDeviceProvider : public DeviceProvider {
public:
    void FetchReferrer(std::function<void(const std::string&)> answer) override { answer(""); }
    void RequestAdvertisingId(std::function<void(const std::string&, bool)> answer) override { answer("", false); }
};

}  // namespace vexa::Ostrel
