#include <gtest/gtest.h>

#include "core/values/Gval.h"

// The game's rules are there before the first test, as they are before the first scene.
class Rules : public testing::Environment {
    void SetUp() override { ASSERT_TRUE(vexa::Gval::Read()); }
};

[[maybe_unused]] static const auto* const rules = testing::AddGlobalTestEnvironment(new Rules);
