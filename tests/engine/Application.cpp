/*
 * Tests two places where the program meets the system around it: opening a web page in a browser
 * and writing the log. A shell script stands in for the browser, and a temporary file for the
 * terminal.
 */
#include "engine/base/Application.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/LogFile.h"

using namespace engine;

TEST(ApplicationTest, ABrowserOpensWebPagesAndInheritsNoOpenFiles) {
    // F_DUPFD gives the lowest free number from 100 up, and a descriptor that a child process
    // inherits unless it is closed or marked.
    const int openFile = fcntl(STDERR_FILENO, F_DUPFD, 100);
    // This browser writes down the page that it is told to open, or "held" if it has inherited the open file.
    const std::filesystem::path browser = Files::Data() / "xdg-open", page = Files::Data() / "page";
    // The page is written under another name and then renamed, so the loop below never finds it
    // half written.
    Files::Write(browser, "#!/bin/sh\ntest -e /proc/$$/fd/" + std::to_string(openFile) + " && set held\necho $1 > " +
                              page.string() + ".new\nmv " + page.string() + ".new " + page.string() + "\n");
    std::filesystem::permissions(browser, std::filesystem::perms::owner_all);
    const std::string path = std::getenv("PATH");
    setenv("PATH", (Files::Data().string() + ":" + path).c_str(), 1);
    EXPECT_TRUE(Application::OpenUrl("https://skidmoor.example"));
    EXPECT_FALSE(Application::OpenUrl("file:///etc/passwd"));
    // The browser may still be running when OpenUrl returns, so the test looks for the page for
    // about 10 s.
    for (int tries = 0; tries < 10000 && !std::filesystem::exists(page); ++tries) usleep(1000);
    EXPECT_EQ(Files::Read(page), "https://skidmoor.example\n");
    setenv("PATH", path.c_str(), 1);
    close(openFile);
}

TEST(LogTest, ControlCharactersDontReachTheTerminal) {
    std::FILE* const file = std::tmpfile();
    std::FILE* const before = SetLogFile(file);
    LogError("KICKED: else\x1b[2Jwh\u009b2Jere");  // "elsewhere", and in it two codes that clear a terminal's screen
    SetLogFile(before);
    std::rewind(file);
    std::string told(1000, ' ');
    told.resize(std::fread(told.data(), 1, told.size(), file));
    std::fclose(file);
    EXPECT_NE(told.find("KICKED"), told.npos);
    EXPECT_EQ(told.find('\x1b'), told.npos);
    EXPECT_EQ(told.find("\u009b"), told.npos);
}
