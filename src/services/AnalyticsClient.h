#pragma once

#include <functional>
#include <map>
#include <string>

#include "core/UseEngine.h"

namespace vexa {

using AnalyticsProperties = std::map<std::string, Json>;

// What the game needs of an analytics service.
class AnalyticsClient {
public:
    virtual ~AnalyticsClient() = default;
    virtual void SetLogging(bool on) = 0;  // whether events are also written to the game's log
    virtual void Initialize(const std::string& apiKey, const std::string& userId) = 0;
    virtual void LogEvent(const std::string& name, const AnalyticsProperties& properties) = 0;
    virtual void SetUserProperty(const std::string& key, const Json& value) = 0;
};

// Keeps the events on this device: one JSON line each, in the player's folder. Nothing is sent anywhere.
class LocalAnalyticsClient : public AnalyticsClient {
public:
    void SetLogging(bool on) override { _logs = on; }
    void Initialize(const std::string& apiKey, const std::string& userId) override { _userId = userId; }
    void LogEvent(const std::string& name, const AnalyticsProperties& properties) override;
    void SetUserProperty(const std::string&, const Json&) override {}  // only events are kept

    // Adds a line to a file in the player's folder. A file that is full begins anew.
    static void KeepLine(const char* file, const Json& line);

private:
    bool _logs = false;
    std::string _userId;
};

}  // namespace vexa
