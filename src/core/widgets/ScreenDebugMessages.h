#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

// Shows the messages of one type as lines over the picture, the newest first.
class ScreenDebugMessages : public Component {
public:
    // While this is false, messages are collected, but nobody sees them.
    static inline bool AreShown = false;

    std::string Type = "general";
    Vector2 Position;  // of the first line, from the upper left

    static void Log(std::string_view message, std::string_view type);
    const std::vector<std::string>& Messages() const { return _messages; }

    void OnCreated() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("Type", &ScreenDebugMessages::Type);
        type.Field("Position", &ScreenDebugMessages::Position);
    }

private:
    static std::vector<Ref<ScreenDebugMessages>> _instances;
    std::vector<std::string> _messages;
};

}  // namespace vexa
