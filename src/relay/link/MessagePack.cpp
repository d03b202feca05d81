#include "relay/link/MessagePack.h"

#include <algorithm>

#include "protocol/relay/Bytes.h"

namespace vexa {

using engine::Json;

static constexpr int Deepest = 32;  // levels of lists and maps within each other

// Each value begins with one byte, its mark, which tells the kind of the value. A small number is written into the mark
// itself, and so is the size of a short text, list or map. The MessagePack format says which mark stands for what.

// Numbers have their high byte first.
template <class T>
static void Add(std::string& out, unsigned char mark, T value) {
    out += static_cast<char>(mark);
    const std::size_t start = out.size();
    AddBytes(out, value);
    std::reverse(out.begin() + static_cast<std::ptrdiff_t>(start), out.end());
}

// Throws std::out_of_range where ByteReader does: at the end of the bytes, and at a number that isn't finite.
template <class T>
static T Read(ByteReader& in) {
    std::string bytes(in.Take(sizeof(T)));
    std::ranges::reverse(bytes);
    return ByteReader(bytes).Read<T>();
}

// Each text, list and map starts with a mark and its size. A size below `smallEnd` is a part of the mark, which is then
// `smallMark` plus the size. A larger size follows behind the mark, as a number of two or four bytes. The mark for four
// bytes is always the next one after the mark for two.
static void AddSize(std::string& out, std::size_t size, unsigned char smallMark, std::size_t smallEnd,
                    unsigned char twoByteMark) {
    if (size < smallEnd)
        out += static_cast<char>(smallMark | size);
    else if (size <= 0xFFFF)
        Add(out, twoByteMark, static_cast<std::uint16_t>(size));
    else
        Add(out, twoByteMark + 1, static_cast<std::uint32_t>(size));
}

static void AddText(std::string& out, const std::string& text) {
    constexpr std::size_t smallEnd = 32;
    // Texts also have a mark for a size of one byte. Lists and maps have none.
    if (text.size() >= smallEnd && text.size() <= 0xFF)
        Add(out, 0xD9, static_cast<std::uint8_t>(text.size()));
    else
        AddSize(out, text.size(), 0xA0, smallEnd, 0xDA);
    out += text;
}

static void AddValue(std::string& out, const Json& value) {
    if (value.IsNull()) {
        out += '\xC0';
    } else if (value.IsBool()) {
        out += value.AsBool() ? '\xC3' : '\xC2';
    } else if (value.IsInt()) {
        const std::int64_t number = value.AsInt();
        const bool isSmall = number >= -32 && number < 128;  // then the number itself is the mark
        const bool fitsIn32Bits = number == static_cast<std::int32_t>(number);
        if (isSmall)
            out += static_cast<char>(number);
        else if (fitsIn32Bits)
            Add(out, 0xD2, static_cast<std::int32_t>(number));
        else
            Add(out, 0xD3, number);
    } else if (value.IsNumber()) {
        Add(out, 0xCB, value.AsNumber());
    } else if (value.IsString()) {
        AddText(out, value.AsString());
    } else if (value.IsArray()) {
        AddSize(out, value.Size(), 0x90, 16, 0xDC);
        for (const Json& item : value.Items()) AddValue(out, item);
    } else {
        AddSize(out, value.Size(), 0x80, 16, 0xDE);
        for (const auto& [name, member] : value.Fields()) {
            AddText(out, name);
            AddValue(out, member);
        }
    }
}

std::string MessagePack::Write(const Json& value) {
    std::string out;
    AddValue(out, value);
    return out;
}

static Json ReadValue(ByteReader& in, int depth);

// No memory is reserved for the size that the bytes claim: each item must first be there.
static Json ReadList(ByteReader& in, std::size_t size, int depth) {
    Json list = Json::Array();
    for (std::size_t i = 0; i < size; ++i) list.Add(ReadValue(in, depth + 1));
    return list;
}

static Json ReadMap(ByteReader& in, std::size_t size, int depth) {
    Json::Members members;
    for (std::size_t i = 0; i < size; ++i) {
        const Json name = ReadValue(in, depth + 1);
        if (!name.IsString()) throw std::out_of_range("a name is no text");
        members.emplace_back(name.AsString(), ReadValue(in, depth + 1));
    }
    return Json::Object(std::move(members));
}

static Json ReadText(ByteReader& in, std::size_t size) { return std::string(in.Take(size)); }

static Json ReadValue(ByteReader& in, int depth) {
    if (depth > Deepest) throw std::out_of_range("nested too deeply");
    const auto mark = in.Read<std::uint8_t>();
    if (mark < 0x80) return mark;  // a small number
    if (mark < 0x90) return ReadMap(in, mark & 0x0F, depth);
    if (mark < 0xA0) return ReadList(in, mark & 0x0F, depth);
    if (mark < 0xC0) return ReadText(in, mark & 0x1F);
    if (mark >= 0xE0) return static_cast<std::int8_t>(mark);  // a small number below 0
    switch (mark) {
        case 0xC0:
            return {};
        case 0xC2:
        case 0xC3:
            return mark == 0xC3;
        case 0xC4:  // plain bytes, here and at 0xC5 and 0xC6: read as a text
        case 0xD9:
            return ReadText(in, Read<std::uint8_t>(in));
        case 0xC5:
        case 0xDA:
            return ReadText(in, Read<std::uint16_t>(in));
        case 0xC6:
        case 0xDB:
            return ReadText(in, Read<std::uint32_t>(in));
        case 0xCA:
            return static_cast<double>(Read<float>(in));
        case 0xCB:
            return Read<double>(in);
        case 0xCC:
            return Read<std::uint8_t>(in);
        case 0xCD:
            return Read<std::uint16_t>(in);
        case 0xCE:
            return static_cast<std::int64_t>(Read<std::uint32_t>(in));
        case 0xCF: {
            const auto number = Read<std::uint64_t>(in);
            // Json keeps whole numbers with a sign, so that one bit less is left. A number that needs this bit becomes
            // a double.
            const bool needsSignBit = number >> 63 != 0;
            return needsSignBit ? Json(static_cast<double>(number)) : Json(static_cast<std::int64_t>(number));
        }
        case 0xD0:
            return Read<std::int8_t>(in);
        case 0xD1:
            return Read<std::int16_t>(in);
        case 0xD2:
            return Read<std::int32_t>(in);
        case 0xD3:
            return Read<std::int64_t>(in);
        case 0xDC:
            return ReadList(in, Read<std::uint16_t>(in), depth);
        case 0xDD:
            return ReadList(in, Read<std::uint32_t>(in), depth);
        case 0xDE:
            return ReadMap(in, Read<std::uint16_t>(in), depth);
        case 0xDF:
            return ReadMap(in, Read<std::uint32_t>(in), depth);
        default:
            throw std::out_of_range("an unknown kind of value");
    }
}

std::optional<Json> MessagePack::Read(std::string_view bytes) {
    try {
        ByteReader in(bytes);
        Json value = ReadValue(in, 0);
        if (in.Left() == 0) return value;
    } catch (const std::out_of_range&) {
    }
    return {};
}

}  // namespace vexa
