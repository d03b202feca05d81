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

// False when the file isn't whole, or of another kind than WriteWav makes.
bool ReadHeader(std::ifstream& in, const std::filesystem::path& file, Header& header) {
    const Header plain;
    if (!in.read(reinterpret_cast<char*>(&header), sizeof header)) return false;
    if (std::memcmp(header.Riff, plain.Riff, 4) != 0 || std::memcmp(header.Data, plain.Data, 4) != 0) return false;
    if (header.Bits != 16 || header.Rate == 0 || header.Channels < 1 || header.Channels > 2) return false;
    std::error_code error;
    return std::filesystem::file_size(file, error) == sizeof header + std::uintmax_t{header.DataSize} + sizeof(Trailer);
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
    constexpr std::uint32_t UpToSize = 8;  // bytes of the header up to the end of Size
    Header header;
    header.DataSize = static_cast<std::uint32_t>(sound.Samples.size() * BytesInSample);
    header.Size = sizeof(Header) - UpToSize + header.DataSize + sizeof(Trailer);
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
    const std::size_t start = sizeof(Header) + from * channels * BytesInSample, length = samples.size() * BytesInSample;
    std::ifstream in(file, std::ios::binary);
    in.seekg(static_cast<std::streamoff>(start));
    if (!in.read(reinterpret_cast<char*>(samples.data()), static_cast<std::streamsize>(length))) samples.clear();
    return samples;
}

}  // namespace engine::synth
