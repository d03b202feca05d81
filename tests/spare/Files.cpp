/*
 * Checks the backend's helpers for files, hashes, text conversion and network addresses, mostly by
 * comparing results with literal values. The tests are independent of one another and work on real
 * files in the folder that Files::Data gives. The file operations and the writer's thread-safe
 * close return futures, so a test calls get() both to wait for the work and to have its exception
 * thrown here.
 */
#include <gtest/gtest.h>

#include <thread>

#include "engine/base/Files.h"
#include "engine/base/text/Codec.h"
#include "spare/backend/BackendUtils.h"
#include "spare/backend/BatchSynchronizedTextWriter.h"
#include "spare/backend/Extensions.h"
#include "spare/backend/FileHelper.h"
#include "spare/backend/HashHelper.h"

using namespace vexa;
using engine::Files;

namespace {

// Every write comes from its own thread, and each holds one line. The number of files is the
// writes divided by the lines per file, rounded up: 7 writes at 3 lines give files of 3, 3 and 1.
// With 3 writes the only file is exactly full and no empty second one may remain, and without
// writes no file is left at all.
TEST(BatchedWriter, StartsANewFileWhenOneIsFull) {
    const std::string pattern = Files::Data() / "log_{0}.txt";
    struct {
        int LinesPerFile, Writes;  // with 0 lines per file, one file takes everything
        std::size_t Files;
    } cases[] = {{3, 7, 3}, {3, 3, 1}, {0, 7, 1}, {3, 0, 0}};
    for (const auto& c : cases) {
        const auto writer = FileHelper::CreateText(pattern, /*overWrite=*/true, c.LinesPerFile);
        std::vector<std::thread> threads;
        constexpr std::string_view line = "line\n";
        for (int i = 0; i < c.Writes; ++i) threads.emplace_back([&] { writer->Write(line); });
        // The writer may be closed only after all threads are done, since a later Write throws,
        // and an exception that leaves a thread's function ends the program.
        for (std::thread& thread : threads) thread.join();
        writer->CloseThreadSafeAsync().get();
        std::size_t length = 0;
        for (const auto& path : writer->Paths()) length += Files::Read(path)->size();
        EXPECT_EQ(writer->Paths().size(), c.Files);
        // The threads write in no fixed order, so only the total is compared: 7 writes of 5
        // characters make 35.
        EXPECT_EQ(length, static_cast<std::size_t>(c.Writes) * line.size());
        EXPECT_THROW(writer->Write("late"), std::logic_error);
    }
    EXPECT_THROW(BatchSynchronizedTextWriter("log.txt", 3), std::invalid_argument) << "the name lacks a {0}";
}

// The number of the file takes the place of {0}. From the second file on, the name's ending changes, too: a number
// grows by one, and anything else is followed by ".0".
TEST(BatchedWriter, NamesItsFilesByPatternAndEnding) {
    const struct {
        const char* Pattern;
        std::vector<std::string> Names;
    } cases[] = {{"log_{0}.txt", {"log_0.txt", "log_1.txt.0", "log_2.txt.0"}},
                 // log.1 ends in a number, which grows by one, and so does that of log.2
                 {"log.{0}", {"log.0", "log.2", "log.3"}},
                 {"log{0}", {"log0", "log1.0", "log2.0"}}};
    for (const auto& c : cases) {
        // The dot in the folder's name matters for "log{0}": its file names have no ending, so the
        // last dot of the whole path is the folder's.
        const std::filesystem::path folder = Files::Data() / "new.1";  // its own ending mustn't change
        std::filesystem::create_directories(folder);
        BatchSynchronizedTextWriter writer(folder / c.Pattern, /*maxLines=*/1);
        std::vector<std::string> names;
        for (int i = 0; i < 3; ++i) {
            EXPECT_EQ(writer.CurrentFileIndex(), i + 1) << "in spite of its name, this is the next file's number";
            EXPECT_FALSE(writer.HasWritten()) << "a new file, because each line fills one";
            // Asked before the write, because with one line per file the write already moves the
            // writer on to the next path.
            names.push_back(writer.Path().filename());
            writer.Write("line");
        }
        writer.Close();
        EXPECT_EQ(names, c.Names);
        EXPECT_EQ(writer.Paths().size(), 3u) << "the fourth file was empty, so Close deletes it";
    }
}

// The first copy has no target in its way, so it succeeds without permission to overwrite, and it
// creates the missing folder "deeper". After that the target exists, and only a call with
// `overWrite` may replace it.
TEST(FileHelper, NeverReplacesAFileUnasked) {
    constexpr bool overWrite = true;
    const auto from = Files::Data() / "from", to = Files::Data() / "deeper" / "to";
    Files::Write(from, "new");
    FileHelper::CopyFileAsync(from, to, !overWrite).get();
    // Source and target now differ, so the reads below tell which of them survived. A refused move
    // has to leave both as they were.
    Files::Write(to, "old");
    EXPECT_THROW(FileHelper::MoveFileAsync(from, to, !overWrite).get(), std::runtime_error);
    EXPECT_EQ(Files::Read(to), "old");
    EXPECT_EQ(Files::Read(from), "new");
    FileHelper::MoveFileAsync(from, to, overWrite).get();
    EXPECT_EQ(Files::Read(to), "new");
    EXPECT_FALSE(std::filesystem::exists(from));
    // The move took the source away, so this copy must fail before it touches the target, even
    // though it may overwrite it.
    EXPECT_THROW(FileHelper::CopyFileAsync(from, to, overWrite).get(), std::runtime_error);
    EXPECT_EQ(Files::Read(to), "new") << "without a source, the old file stays";
}

// The digest's raw bytes are read as UTF-8, and those that don't fit become U+FFFD. The text is
// therefore good for comparing but can't be turned back into the digest.
TEST(HashHelper, MakesTextOfADigest) {
    const std::string text = HashHelper::GetHashSha256String("skidmoor");
    EXPECT_EQ(text, HashHelper::GetHashSha256String("skidmoor"));
    EXPECT_NE(text, HashHelper::GetHashSha256String("skidmoor "));
    EXPECT_NE(text.find("\uFFFD"), std::string::npos) << "this character stands for bytes that aren't UTF-8";
}

TEST(HashHelper, HashesWhileItCopies) {
    const std::string bytes(3 << 20, 'x');
    // Three megabytes exactly, one byte more, and nothing at all: the sizes at which a copy in
    // blocks could lose its last piece or add one.
    for (const std::string& text : {bytes, bytes + "y", std::string()}) {
        std::istringstream source(text);
        std::ostringstream target;
        EXPECT_EQ(HashHelper::CopyAndCalculateHash(source, target).get(), HashHelper::GetHashSha256(text));
        EXPECT_EQ(target.str(), text);
    }
}

TEST(Extensions, ReadNumbersOfOtherPrograms) {
    // The quotes are dropped and the comma is taken as the decimal point.
    EXPECT_EQ(Extensions::ParseDouble("'1,5'"), 1.5);
    EXPECT_EQ(Extensions::ParseLong("\"7\""), 7);
    EXPECT_THROW(Extensions::ParseLong("'7'"), std::invalid_argument)
        << "for whole numbers, only double quotes are skipped";
    EXPECT_EQ(std::any_cast<float>(Extensions::ParseValue("0,25", typeid(float))), 0.25f);
    EXPECT_THROW(Extensions::ParseValue("1", typeid(char)), std::invalid_argument);
    // The length is given because the text begins with a zero byte, at which a plain C string
    // would end. Each byte becomes two digits, so that zero is written as "00".
    EXPECT_EQ(Extensions::ToHexString(std::string_view("\0\xAB", 2)), "00ab");
    // The number counts seconds since 1970, in UTC. The fraction always has seven digits here,
    // even when it is zero.
    EXPECT_EQ(Extensions::ToZuluTimeString(1577934245), "2020-01-02T03:04:05.0000000Z");
    // Split finds "a", an empty piece and "b". Without keepEmpty the middle one is dropped;
    // otherwise the result would be "a--b".
    EXPECT_EQ(Extensions::Join(Extensions::Split("a..b", ".", /*keepEmpty=*/false), "-"), "a-b");
}

TEST(BackendUtils, FindTheAddressesOfAKindOfInterface) {
    using Types = std::vector<NetworkInterfaceType>;
    const std::vector<std::string> noExcludedGateways;
    EXPECT_EQ(BackendUtils::GetPhysicalIPAdresses({AF_INET}, Types{NetworkInterfaceType::Loopback}, noExcludedGateways),
              (std::vector<std::string>{"127.0.0.1"}));
    EXPECT_TRUE(BackendUtils::GetPhysicalIPAdresses({AF_INET}, Types{NetworkInterfaceType::Loopback}).empty())
        << "the default list of excluded gateways leaves out interfaces without one";
}

}  // namespace
