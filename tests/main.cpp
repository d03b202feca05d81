#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/base/Files.h"
#include "engine/base/Preferences.h"

using namespace engine;

// Each test finds an empty data folder and no preferences, and leaves nothing behind.
class FreshPlayer : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        std::filesystem::remove_all(_folder);
        Files::SetData(_folder);
        Preferences::Reload();
    }
    void OnTestProgramEnd(const testing::UnitTest&) override { std::filesystem::remove_all(_folder); }

    const std::filesystem::path _folder =
        std::filesystem::temp_directory_path() / ("skidmoor-test-" + std::to_string(getpid()));
};

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    testing::UnitTest::GetInstance()->listeners().Append(new FreshPlayer);
    return RUN_ALL_TESTS();
}
