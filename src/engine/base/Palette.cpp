/*
 * Turns text into a colour. Find tries hex digits first, so only a name needs the table that Load
 * reads from JSON. The table is read once, at the first name, and later changes to the file don't
 * show until the next start.
 */
#include "engine/base/Palette.h"

#include <charconv>
#include <map>
#include <string>

#include "engine/base/Files.h"
#include "engine/base/Log.h"

namespace engine {

static std::map<std::string, Color, std::less<>> Load() {
    std::map<std::string, Color, std::less<>> colors;
    const std::filesystem::path file = Files::Content() / "config/palette.json";
    if (!std::filesystem::exists(file)) return colors;
    const Json json = Files::ReadJson(file);
    for (const auto& [name, value] : json.Fields()) colors[name] = Color::Hex(value.AsString().c_str());
    return colors;
}

static bool IsHex(std::string_view text) {
    return (text.size() == 7 || text.size() == 9) && text[0] == '#' &&
           text.find_first_not_of("0123456789abcdefABCDEF", 1) == std::string_view::npos;
}

std::optional<Color> Palette::Find(std::string_view text) {
    if (IsHex(text)) return Color::Hex(std::string(text).c_str());
    static const std::map<std::string, Color, std::less<>> colors = Load();
    const std::size_t slash = text.find('/');  // "accent/60" is the accent with 60 % opacity
    // Without a slash, substr takes the whole text, as npos stands for the largest length.
    const auto found = colors.find(text.substr(0, slash));
    if (found == colors.end()) return std::nullopt;
    if (slash == std::string_view::npos) return found->second;
    int percent = 100;
    // When no number follows the slash, from_chars leaves percent at 100. The result scales the
    // colour's own opacity: 0.5 with "/60" becomes 0.3.
    std::from_chars(text.data() + slash + 1, text.data() + text.size(), percent);
    return found->second.WithAlpha(found->second.A * static_cast<float>(percent) / 100);
}

Color Palette::Get(std::string_view text) {
    const std::optional<Color> found = Find(text);
    if (!found) LogWarning("no colour is called \"" + std::string(text) + "\"");
    return found.value_or(Color{});
}

}  // namespace engine
