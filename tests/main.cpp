/*
 * Runs the test program with two listeners appended to GoogleTest. One gives every test the same
 * clock, an empty data folder and reloaded preferences. The other sends the log to a temporary
 * file and copies its end to stderr when a test fails or a fatal signal arrives. Start callbacks
 * run in the order of appending, so the log is emptied after that reset and holds just the test's
 * own lines.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/LogFile.h"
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

// Shows the end of a test's log, but only when the test fails or crashes.
class LogOfFailures : public testing::EmptyTestEventListener {
public:
    LogOfFailures() {
        // ShowEnd reads through the file descriptor, past any stdio buffer, so each line must
        // reach the file at once.
        std::setvbuf(_log, nullptr, _IONBF, 0);
        SetLogFile(_log);
        for (const int signal : {SIGSEGV, SIGABRT, SIGBUS, SIGFPE, SIGILL})
            std::signal(signal, [](int number) {
                ShowEnd();
                // Raising the signal again with its default action ends the process as a real
                // crash.
                std::signal(number, SIG_DFL);
                std::raise(number);
            });
    }

private:
    void OnTestStart(const testing::TestInfo&) override {
        Empty();
        SetLogLevel(LogLevel::Warning);
    }
    void OnTestEnd(const testing::TestInfo& test) override {
        if (test.result()->Failed()) ShowEnd();
        Empty();
    }

    static void Empty() {
        // Without the rewind, the next write would land at the old offset and leave a gap of
        // zeros.
        std::rewind(_log);
        [[maybe_unused]] const int emptied = ftruncate(fileno(_log), 0);
    }
    // Calls only what may be called after a crash.
    static void ShowEnd() {
        constexpr off_t MostBytes = 4000;
        static char end[MostBytes];
        const int file = fileno(_log);
        const off_t length = lseek(file, 0, SEEK_END);
        // Of 10,000 bytes, reading starts at 6,000; of 500, at 0.
        const ssize_t count = pread(file, end, MostBytes, std::max<off_t>(0, length - MostBytes));
        if (count <= 0) return;
        [[maybe_unused]] const ssize_t written = write(STDERR_FILENO, end, static_cast<std::size_t>(count));
    }

    static inline std::FILE* const _log = std::tmpfile();
};

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    testing::UnitTest::GetInstance()->listeners().Append(new FreshPlayer);
    testing::UnitTest::GetInstance()->listeners().Append(new LogOfFailures);
    return RUN_ALL_TESTS();
}
