#pragma once

#include <functional>
#include <string>

namespace vexa::Ostrel {

// What a device can tell about how the game came to it. Each question is answered once, maybe much later.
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
