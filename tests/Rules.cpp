#include <gtest/gtest.h>

#include "core/values/Gval.h"
#include "engine/base/Log.h"

// The game's rules are there before the first test, as they are before the first scene.
class Rules : public testing::Environment {
    void SetUp() override {
        std::string complaints;
        const engine::LogListener before =
            engine::SetLogListener([&](engine::LogLevel, std::string_view text) { (complaints += text) += '\n'; });
        const bool areRead = vexa::Gval::Read();
        engine::SetLogListener(before);
        ASSERT_TRUE(areRead) << complaints;
    }
};

[[maybe_unused]] static const auto* const rules = testing::AddGlobalTestEnvironment(new Rules);
