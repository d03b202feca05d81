#include "protocol/relay/TextPatch.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>

#include "engine/base/text/Utf8.h"

namespace vexa {

static constexpr std::size_t Context = 4;  // kept bytes that a patch shows on each side

static bool InsideCharacter(std::string_view text, std::size_t at) {
    return at > 0 && at < text.size() && engine::ContinuesCharacter(text[at]);
}

static std::string Encode(std::string_view text) {
    static constexpr std::string_view plain = " ;,/?:@&=+$-_.!~*'()#";
    std::string encoded;
    for (const char c : text) {
        const bool isPlain =
            (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || plain.find(c) != plain.npos;
        char hex[4];
        std::snprintf(hex, sizeof hex, "%%%02X", static_cast<unsigned char>(c));
        encoded += isPlain ? std::string(1, c) : hex;
    }
    return encoded;
}

static std::string Decode(std::string_view text) {
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '%' && i + 2 < text.size()) {
            decoded += static_cast<char>(std::strtol(std::string(text.substr(i + 1, 2)).c_str(), nullptr, 16));
            i += 2;
        } else {
            decoded += text[i];
        }
    }
    return decoded;
}

// A range as a patch writes it: the number of its first byte, counted from 1, and its length in bytes if that isn't 1.
// An empty range has the number of the byte before it.
static std::string Range(std::size_t start, std::size_t length) {
    if (length == 0) return std::to_string(start) + ",0";
    return std::to_string(start + 1) + (length == 1 ? "" : "," + std::to_string(length));
}

// Reads the range with which `text` begins. Returns the `start` from which Range has made it.
static std::size_t StartOfRange(const std::string& text) {
    char* afterNumber = nullptr;
    const std::size_t number = std::strtoul(text.c_str(), &afterNumber, 10);
    const bool isEmpty = std::string_view(afterNumber).starts_with(",0");
    // Without ",0", the number is 0 only in a damaged patch.
    return isEmpty || number == 0 ? number : number - 1;
}

std::string TextPatch::Make(std::string_view from, std::string_view to) {
    const std::size_t shorter = std::min(from.size(), to.size());
    std::size_t head = 0, tail = 0;  // bytes that both texts have in common at the start and at the end
    while (head < shorter && from[head] == to[head]) ++head;
    while (InsideCharacter(from, head) || InsideCharacter(to, head)) --head;
    while (tail < shorter - head && from[from.size() - 1 - tail] == to[to.size() - 1 - tail]) ++tail;
    // The tail mustn't begin inside a character. Its bytes are the same in both texts, so it is enough to look at
    // `from`.
    while (tail > 0 && InsideCharacter(from, from.size() - tail)) --tail;

    // The patch shows the head from `start` on, and the first `after` bytes of the tail.
    std::size_t start = head - std::min(head, Context);
    while (InsideCharacter(from, start)) --start;
    std::size_t after = std::min(tail, Context);
    while (InsideCharacter(from, from.size() - tail + after)) ++after;
    const std::string_view removed = from.substr(head, from.size() - tail - head);
    const std::string_view inserted = to.substr(head, to.size() - tail - head);
    const std::size_t kept = head - start + after;

    std::string patch =
        "@@ -" + Range(start, kept + removed.size()) + " +" + Range(start, kept + inserted.size()) + " @@\n";
    const std::pair<char, std::string_view> lines[] = {{' ', from.substr(start, head - start)},
                                                       {'-', removed},
                                                       {'+', inserted},
                                                       {' ', from.substr(from.size() - tail, after)}};
    for (const auto& [mark, text] : lines)
        if (!text.empty()) patch += mark + Encode(text) + "\n";
    return patch;
}

std::string TextPatch::Apply(std::string_view from, std::string_view patch) {
    std::string result;
    std::size_t at = 0;  // in `from`
    while (!patch.empty()) {
        const std::size_t end = std::min(patch.find('\n'), patch.size());
        const std::string_view line = patch.substr(0, end);
        patch.remove_prefix(std::min(end + 1, patch.size()));
        if (line.empty()) continue;
        if (line.starts_with("@@ -")) {
            const std::size_t start = StartOfRange(std::string(line.substr(4)));
            if (start < at || start > from.size()) throw std::invalid_argument("a patch for another text");
            result += from.substr(at, start - at);
            at = start;
            continue;
        }
        const std::string text = Decode(line.substr(1));
        const bool isInserted = line[0] == '+', isRemoved = line[0] == '-';
        if (!isInserted) {
            if (from.substr(at, text.size()) != text) throw std::invalid_argument("a patch for another text");
            at += text.size();
        }
        if (!isRemoved) result += text;
    }
    return result += from.substr(at);
}

}  // namespace vexa
