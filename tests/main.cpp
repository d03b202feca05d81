#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/base/Files.h"
#include "engine/base/Preferences.h"
#include "server/Clock.h"

using namespace engine;

// Each test finds the same morning, an empty data folder and no preferences, and leaves nothing behind.
class FreshPlayer : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        server::Clock::SetTo(Morning);
        std::filesystem::remove_all(_folder);
        Files::SetData(_folder);
        Preferences::Reload();
    }
    void OnTestProgramEnd(const testing::UnitTest&) override { std::filesystem::remove_all(_folder); }

    static constexpr std::int64_t Morning = 1'799'744'400;  // 2027-01-12, 09:00 UTC
    const std::filesystem::path _folder =
        std::filesystem::temp_directory_path() / ("skidmoor-test-" + std::to_string(getpid()));
};

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    testing::UnitTest::GetInstance()->listeners().Append(new FreshPlayer);
    return RUN_ALL_TESTS();
}
