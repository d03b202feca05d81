#pragma once

#include <set>

#include "core/values/MonoSingleton.h"
#include "debug/online/StatCounter.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// Shows developers, over the picture, how well the session's link to the relay works, and what has happened on it.
class Stats : public MonoSingleton<Stats> {
public:
    bool IsInfoActive = false;  // shows the panel
    bool IsLogActive = false;   // shows the log in it
    Ref<Object> Panel, LogPanel;
    Ref<Text> Status, LogText;

    // Adds a line to the log. With `collapse`, a line that was already logged since the last Clear isn't added again.
    // Without a `color`, the line has the usual colour of the log.
    void Log(const std::string& line, const std::string& color = "", bool collapse = false);
    void Error(const std::string& line, bool collapse = false);  // in red
    void Clear();
    void DebugDisconnect();        // as if the player's links to the relay had broken
    void DebugConnectionFailed();  // as if he hadn't reached the relay at all

    void OnAwake() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("IsInfoActive", &Stats::IsInfoActive);
        type.Field("IsLogActive", &Stats::IsLogActive);
        type.Field("Panel", &Stats::Panel);
        type.Field("LogPanel", &Stats::LogPanel);
        type.Field("Status", &Stats::Status);
        type.Field("LogText", &Stats::LogText);
    }

private:
    void ListenToSession();
    std::string StatusLine();

    StatCounter _dataIn{3}, _dataOut{3}, _framesPerSecond{3};  // of the last 3 seconds; data in bytes
    std::set<std::string> _rows;                               // all lines since the last Clear
    float _untilRefresh = 0;                                   // seconds
};

}  // namespace vexa
