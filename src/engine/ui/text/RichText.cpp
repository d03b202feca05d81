#include "engine/ui/text/RichText.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <iterator>

#include "engine/base/Palette.h"
#include "engine/base/Recycled.h"

namespace engine {

static constexpr std::string_view SpriteStandIn = "\xEF\xBF\xBC";  // the character for "an object stands here"

namespace {

std::optional<float> ReadNumber(std::string_view text) {
    if (text.starts_with('+')) text.remove_prefix(1);
    float value = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
    if (result.ec != std::errc() || result.ptr != text.data() + text.size()) return std::nullopt;
    return value;
}

class TagReader {
public:
    TagReader(std::string_view text, float fontSize, bool bold, RichText& result)
        : _text(text), _fontSize(fontSize), _result(result) {
        _result.Plain.clear();
        _result.Spans.clear();
        _result.Align.clear();
        _styles.push_back({.Bold = bold});
    }

    void Read() {
        while (!_text.empty()) {
            const char next = _text.front();
            const std::size_t end = next == '<' ? _text.find('>') : std::string_view::npos;
            if (end != std::string_view::npos && ReadTag(_text.substr(1, end - 1))) {
                _text.remove_prefix(end + 1);
            } else if (_text.starts_with("&lt;")) {
                Take('<', 4);
            } else if (_text.starts_with("&amp;")) {
                Take('&', 5);
            } else {
                Take(next, 1);
            }
        }
        CloseSpan();
    }

private:
    enum class Kind { Size, Color, Bold };

    void Take(char letter, std::size_t length) {
        _result.Plain += letter;
        _text.remove_prefix(length);
    }

    void CloseSpan() {
        const std::size_t end = _result.Plain.size();
        if (end == _start) return;
        TextSpan span = _styles.back();
        span.Start = _start;
        span.End = end;
        _result.Spans.push_back(span);
        _start = end;
    }

    void Open(Kind kind, const TextSpan& style) {
        CloseSpan();
        _styles.push_back(style);
        _open.push_back(kind);
    }

    // Closes the tag of this kind that was opened last. Tags of other kinds stay open, even if they were opened after
    // it. Always returns true, because a closing tag is never shown as text, not even when there is nothing to close.
    bool Close(Kind kind) {
        CloseSpan();
        const auto lastOfKind = std::find(_open.rbegin(), _open.rend(), kind);
        const bool isNoneOpen = lastOfKind == _open.rend();
        if (isNoneOpen) return true;
        const std::ptrdiff_t tag = _open.rend() - lastOfKind - 1;  // its index in _open
        // _styles has one entry more than _open: it begins with the text's own style.
        const auto styleOfTag = _styles.begin() + tag + 1;
        const TextSpan before = *std::prev(styleOfTag);
        // The tags that were opened after this one took over its size, colour or boldness. They lose it now.
        for (auto style = std::next(styleOfTag); style != _styles.end(); ++style) {
            if (kind == Kind::Size) style->Size = before.Size;
            if (kind == Kind::Color) style->Color = before.Color;
            if (kind == Kind::Bold) style->Bold = before.Bold;
        }
        _open.erase(_open.begin() + tag);
        _styles.erase(styleOfTag);
        return true;
    }

    // "24" is a size in units. "+4" or "-4" is the difference from the text's own size, in units. "80%" is a share of
    // the text's own size.
    bool OpenSize(std::string_view value) {
        const bool isDifference = value.starts_with('+') || value.starts_with('-');
        const bool isPercentage = value.ends_with('%');
        if (isPercentage) value.remove_suffix(1);
        const std::optional<float> number = ReadNumber(value);
        if (!number) return false;
        TextSpan style = _styles.back();
        // TextSpan::Size is the share of the text's own size.
        if (isPercentage)
            style.Size = *number / 100;
        else if (isDifference)
            style.Size = 1 + *number / _fontSize;
        else
            style.Size = *number / _fontSize;
        if (style.Size <= 0.01f || style.Size > 50) return false;
        Open(Kind::Size, style);
        return true;
    }

    bool OpenColor(std::string_view value) {
        const std::optional<Color> color = Palette::Find(value);
        if (!color) return false;
        TextSpan style = _styles.back();
        style.Color = color;
        Open(Kind::Color, style);
        return true;
    }

    bool AddSprite(std::string_view value) {
        const std::optional<float> number = ReadNumber(value);
        if (!number) return false;
        CloseSpan();
        _result.Plain += SpriteStandIn;
        CloseSpan();
        _result.Spans.back().Sprite = static_cast<int>(*number);
        return true;
    }

    // `tag` is what stands between < and >. Returns false when the game knows no such tag: then it is shown as text.
    bool ReadTag(std::string_view tag) {
        if (tag == "br") {
            _result.Plain += '\n';
            return true;
        }
        if (tag == "b") {
            TextSpan style = _styles.back();
            style.Bold = true;
            Open(Kind::Bold, style);
            return true;
        }
        if (tag == "/b") return Close(Kind::Bold);
        if (tag == "/size") return Close(Kind::Size);
        if (tag == "/color") return Close(Kind::Color);
        if (tag == "/align") return true;  // without effect: an alignment holds for the whole text
        if (tag.starts_with("align=")) {
            _result.Align = tag.substr(6);
            return true;
        }
        if (tag.starts_with("size=")) return OpenSize(tag.substr(5));
        if (tag.starts_with("color=")) return OpenColor(tag.substr(6));
        if (tag.starts_with("sprite=")) return AddSprite(tag.substr(7));
        return false;
    }

    std::string_view _text;
    float _fontSize;
    std::size_t _start = 0;                                // where in Plain the span begins that isn't closed yet
    std::pmr::vector<TextSpan> _styles{RecycledMemory()};  // the text's own, then one for each open tag
    std::pmr::vector<Kind> _open{RecycledMemory()};        // the open tags, the oldest first
    RichText& _result;
};

}  // namespace

void ReadTags(std::string_view text, float fontSize, bool bold, RichText& result) {
    TagReader(text, fontSize, bold, result).Read();
    MarkTitles(fontSize, result);
}

// True for a plain letter such as "e", and for the first byte of a letter such as "é".
static bool BeginsLetter(unsigned char c) {
    constexpr unsigned char LowestOfAccented = 0xC3;  // "é" and its like begin with this byte or a higher one
    const bool beginsSign = c == 0xE2;                // a sign such as "€"
    const bool beginsSprite = c == static_cast<unsigned char>(SpriteStandIn.front());
    return std::isalpha(c) || (c >= LowestOfAccented && !beginsSign && !beginsSprite);
}

void MarkTitles(float fontSize, RichText& text) {
    constexpr float leastSize = 32;  // the smallest font size of a title, in units
    // A title has words. A word is found by two letters side by side, so "x20" has none. The search compares bytes, and
    // the second byte of an "é" doesn't count as a letter: "né" is found, but "én" isn't. For the game's languages that
    // is enough.
    const bool hasWords =
        std::ranges::adjacent_find(text.Plain, [](char a, char b) {
            return BeginsLetter(static_cast<unsigned char>(a)) && BeginsLetter(static_cast<unsigned char>(b));
        }) != text.Plain.end();
    for (TextSpan& span : text.Spans) span.Title = hasWords && span.Bold && span.Size * fontSize >= leastSize;
}

}  // namespace engine
