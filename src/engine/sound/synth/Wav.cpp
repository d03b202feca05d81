#include "engine/sound/synth/Wav.h"

#include <cstring>
#include <fstream>

#include "engine/base/Files.h"
#include "engine/sound/synth/Samples.h"

namespace engine::synth {
namespace {

struct Header {
    char Riff[4] = {'R', 'I', 'F', 'F'};
    std::uint32_t Size = 0;
    char Wave[4] = {'W', 'A', 'V', 'E'};
    char Format[4] = {'f', 'm', 't', ' '};
    std::uint32_t FormatSize = 16;
    std::uint16_t Kind = 1;
    std::uint16_t Channels = 1;
    std::uint32_t Rate = 0;
    std::uint32_t BytesInSecond = 0;
    std::uint16_t BytesInFrame = 0;
    std::uint16_t Bits = 16;
    char Data[4] = {'d', 'a', 't', 'a'};
    std::uint32_t DataSize = 0;
};
static_assert(sizeof(Header) == 44);

// Follows the samples. Programs that play the file skip it.
struct Trailer {
    char Name[4] = {'t', 'e', 'x', 't'};
    std::uint32_t Size = sizeof(std::uint64_t);
    std::uint64_t Mark = 0;  // of the text that the sound was made from
};
static_assert(sizeof(Trailer) == 16);

bool ReadHeader(std::ifstream& in, const std::filesystem::path& file, Header& header) {
    const Header plain;
    if (!in.read(reinterpret_cast<char*>(&header), sizeof header)) return false;
    if (std::memcmp(header.Riff, plain.Riff, 4) != 0 || std::memcmp(header.Data, plain.Data, 4) != 0) return false;
    if (header.Bits != 16 || header.Rate == 0 || header.Channels < 1 || header.Channels > 2) return false;
    std::error_code error;
    return std::filesystem::file_size(file, error) == sizeof header + std::uintmax_t{header.DataSize} + sizeof(Trailer);
}

}  // namespace

std::uint64_t TextMark(const Json& text) {
    std::uint64_t mark = 14695981039346656037u;  // becomes the text's FNV hash
    for (const char letter : text.Text()) mark = (mark ^ static_cast<unsigned char>(letter)) * 1099511628211u;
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
    header.DataSize = static_cast<std::uint32_t>(sound.Samples.size() * 2);
    header.Size = header.DataSize + sizeof(Header) - 8 + sizeof(Trailer);  // of all that follows this number
    header.Channels = static_cast<std::uint16_t>(sound.Channels);
    header.Rate = Rate;
    header.BytesInFrame = static_cast<std::uint16_t>(sound.Channels * 2);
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
    clip.Frames = header.DataSize / (2u * header.Channels);
    return true;
}

std::vector<std::int16_t> ReadSamples(const std::filesystem::path& file, const AudioClip& clip, std::size_t from,
                                      std::size_t frames) {
    const auto channels = static_cast<std::size_t>(clip.Channels);
    std::vector<std::int16_t> samples(frames * channels);
    std::ifstream in(file, std::ios::binary);
    in.seekg(static_cast<std::streamoff>(sizeof(Header) + from * channels * sizeof samples[0]));
    if (!in.read(reinterpret_cast<char*>(samples.data()),
                 static_cast<std::streamsize>(samples.size() * sizeof samples[0])))
        samples.clear();
    return samples;
}

}  // namespace engine::synth
