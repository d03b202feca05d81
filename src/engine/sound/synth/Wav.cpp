#include "engine/sound/synth/Wav.h"

#include <cstring>
#include <fstream>

#include "engine/base/Files.h"
#include "engine/sound/synth/Samples.h"

namespace engine::synth {
namespace {

// A file holds a Header, the samples, and a Trailer. A sample is a number of 16 bits. A frame is what sounds at one
// moment: one sample for each channel.

constexpr std::uint32_t BytesInSample = 2;

struct Header {
    char Riff[4] = {'R', 'I', 'F', 'F'};
    std::uint32_t Size = 0;  // bytes of the file behind this number
    char Wave[4] = {'W', 'A', 'V', 'E'};
    char Format[4] = {'f', 'm', 't', ' '};
    std::uint32_t FormatSize = 16;  // bytes from Kind to Bits
    std::uint16_t Kind = 1;         // 1 stands for samples that aren't compressed
    std::uint16_t Channels = 1;
    std::uint32_t Rate = 0;  // frames a second
    std::uint32_t BytesInSecond = 0;
    std::uint16_t BytesInFrame = 0;
    std::uint16_t Bits = 16;  // of a sample
    char Data[4] = {'d', 'a', 't', 'a'};
    std::uint32_t DataSize = 0;  // bytes of all samples
};
static_assert(sizeof(Header) == 44);

// Each sound is computed from a text that describes it. The trailer keeps the TextMark of this text, which tells later
// whether the text has changed. Programs that play the file skip the trailer.
struct Trailer {
    char Name[4] = {'t', 'e', 'x', 't'};
    std::uint32_t Size = sizeof(std::uint64_t);  // bytes behind this number
    std::uint64_t Mark = 0;                      // the TextMark
};
static_assert(sizeof(Trailer) == 16);

// Reads the header of a file that WriteWav has made. False for an incomplete file, and for any other kind of file.
bool ReadHeader(std::ifstream& in, const std::filesystem::path& file, Header& header) {
    if (!in.read(reinterpret_cast<char*>(&header), sizeof header)) return false;
    const Header expected;
    if (std::memcmp(header.Riff, expected.Riff, 4) != 0) return false;
    if (std::memcmp(header.Data, expected.Data, 4) != 0) return false;
    if (header.Bits != 16 || header.Rate == 0 || header.Channels < 1 || header.Channels > 2) return false;
    std::error_code error;
    const std::uintmax_t wholeSize = sizeof header + std::uintmax_t{header.DataSize} + sizeof(Trailer);
    return std::filesystem::file_size(file, error) == wholeSize;
}

}  // namespace

// Computes the FNV-1a hash of the text. Both constants belong to the definition of this hash.
std::uint64_t TextMark(const Json& text) {
    constexpr std::uint64_t Beginning = 14695981039346656037u, Factor = 1099511628211u;
    std::uint64_t mark = Beginning;
    for (const char letter : text.Text()) mark = (mark ^ static_cast<unsigned char>(letter)) * Factor;
    return mark;
}

std::uint64_t MarkKeptIn(const std::filesystem::path& file) {
    std::ifstream in(file, std::ios::binary);
    Header header;
    if (!ReadHeader(in, file, header)) return 0;
    Trailer trailer;
    in.seekg(header.DataSize, std::ios::cur);
    return in.read(reinterpret_cast<char*>(&trailer), sizeof trailer) ? trailer.Mark : 0;
}

bool WriteWav(const Sound& sound, std::uint64_t textMark, const std::filesystem::path& file) {
    Header header;
    header.DataSize = static_cast<std::uint32_t>(sound.Samples.size() * BytesInSample);
    constexpr std::uint32_t BytesUpToSize = 8;  // the fields Riff and Size, which Size itself doesn't count
    header.Size = sizeof(Header) + header.DataSize + sizeof(Trailer) - BytesUpToSize;
    header.Channels = static_cast<std::uint16_t>(sound.Channels);
    header.Rate = Rate;
    header.BytesInFrame = static_cast<std::uint16_t>(sound.Channels * int{BytesInSample});
    header.BytesInSecond = header.Rate * header.BytesInFrame;
    const Trailer trailer{.Mark = textMark};
    std::string bytes(sizeof header + header.DataSize + sizeof trailer, '\0');
    std::memcpy(bytes.data(), &header, sizeof header);
    std::memcpy(bytes.data() + sizeof header, sound.Samples.data(), header.DataSize);
    std::memcpy(bytes.data() + sizeof header + header.DataSize, &trailer, sizeof trailer);
    std::error_code error;
    std::filesystem::create_directories(file.parent_path(), error);
    return Files::Write(file, bytes);
}

bool ReadWavHeader(const std::filesystem::path& file, AudioClip& clip) {
    std::ifstream in(file, std::ios::binary);
    Header header;
    if (!ReadHeader(in, file, header)) return false;
    clip.Rate = static_cast<int>(header.Rate);
    clip.Channels = header.Channels;
    clip.Frames = header.DataSize / (BytesInSample * header.Channels);
    return true;
}

std::vector<std::int16_t> ReadSamples(const std::filesystem::path& file, const AudioClip& clip, std::size_t from,
                                      std::size_t frames) {
    const auto channels = static_cast<std::size_t>(clip.Channels);
    std::vector<std::int16_t> samples(frames * channels);
    const std::size_t firstByte = sizeof(Header) + from * channels * BytesInSample;
    const std::size_t bytes = samples.size() * BytesInSample;
    std::ifstream in(file, std::ios::binary);
    in.seekg(static_cast<std::streamoff>(firstByte));
    if (!in.read(reinterpret_cast<char*>(samples.data()), static_cast<std::streamsize>(bytes))) samples.clear();
    return samples;
}

}  // namespace engine::synth
