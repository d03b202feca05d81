/*
 * Fills numbered placeholders in a label's text. ModifyRichText starts from the template that Init
 * stored and not from what the label shows, so it can be called again and again with new values.
 * The chosen version's colors and sizes go in before the values, so a COLOR0 or SIZE0 inside a
 * value stays as it is.
 */
#include "core/values/RichTextStringBuilder.h"

#include <cstdio>

#include "engine/base/Localization.h"
#include "engine/ui/text/Text.h"

namespace vexa {

static RegisterComponent<RichTextStringBuilder> registered("RichTextStringBuilder");

static void ReplaceAll(std::string& text, const std::string& what, const std::string& by) {
    // The search goes on behind the inserted text, so a replacement that contains `what` can't
    // cause an endless loop.
    for (std::size_t at = text.find(what); at != std::string::npos; at = text.find(what, at + by.size()))
        text.replace(at, what.size(), by);
}

// From the highest index down, so that COLOR1 doesn't eat the start of COLOR10.
template <class T, class Write>
static std::string FillIn(std::string text, const char* name, const std::vector<T>& values, Write write) {
    for (std::size_t i = values.size(); i-- > 0;) ReplaceAll(text, name + std::to_string(i), write(values[i]));
    return text;
}

static std::string HexDigits(const Color& color) {
    // Adding 0.5 rounds to the nearest number: 0.5 becomes 128, written as 80. The clamp keeps
    // each part at two digits.
    const auto byte = [](float part) { return static_cast<unsigned>(Clamp01(part) * 255 + 0.5f); };
    char text[16];
    std::snprintf(text, sizeof text, "%02X%02X%02X%02X", byte(color.R), byte(color.G), byte(color.B), byte(color.A));
    return text;
}

std::string RichTextStringBuilder::InitializeColors(std::string origText, const std::vector<Color>& colors) {
    return FillIn(std::move(origText), "COLOR", colors, HexDigits);
}

std::string RichTextStringBuilder::InitializeSizes(std::string origText, const std::vector<int>& sizes) {
    return FillIn(std::move(origText), "SIZE", sizes, [](int size) { return std::to_string(size); });
}

std::string RichTextStringBuilder::InitializeValues(std::string origText, const std::vector<std::string>& values) {
    return FillIn(std::move(origText), "VALUE", values, [](const std::string& value) { return value; });
}

void RichTextStringBuilder::Init() {
    _label = Owner().Get<Text>();
    // A term is translated only here, so a later change of language needs another Init.
    _originalText = _label->Term.empty() ? _label->Value : Localization::Translate(_label->Term);
    _initialized = true;
}

void RichTextStringBuilder::ModifyRichText(int version, const std::vector<std::string>& values) {
    if (!_initialized) Init();
    std::string text = _originalText;
    // Without versions, `version` is ignored, and color and size placeholders stay in the text.
    if (!StringVersions.empty()) {
        // A version outside the list, also a negative one, makes `at` throw std::out_of_range.
        const RichTextStringVersion& look = StringVersions.at(static_cast<std::size_t>(version));
        text = InitializeSizes(InitializeColors(std::move(text), look.colors), look.sizes);
    }
    _label->Value = InitializeValues(std::move(text), values);
}

}  // namespace vexa
