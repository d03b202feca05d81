#pragma once

#include <string>
#include <vector>

#include "core/UseEngine.h"

namespace engine {
class Text;
}

namespace vexa {

// One look of a text: what a RichTextStringBuilder puts in for SIZE0, SIZE1... and COLOR0, COLOR1...
struct RichTextStringVersion {
    std::vector<int> sizes;
    std::vector<Color> colors;

    static void Describe(auto& type) {
        type.Field("sizes", &RichTextStringVersion::sizes);
        type.Field("colors", &RichTextStringVersion::colors);
    }
};

// Takes a label's own text as a template and fills its COLOR0, SIZE0 and VALUE0 and so on.
class RichTextStringBuilder : public Component {
public:
    std::vector<RichTextStringVersion> StringVersions;

    // Takes the label's present text as the template. The first ModifyRichText does this by itself.
    void Init();
    // Shows the template with these values, in the look StringVersions[version].
    void ModifyRichText(const std::string& value) { ModifyRichText(0, std::vector{value}); }
    void ModifyRichText(int version, const std::string& value) { ModifyRichText(version, std::vector{value}); }
    void ModifyRichText(int version, const std::vector<std::string>& values);

    // Each fills in the placeholders of one kind.
    static std::string InitializeColors(std::string origText, const std::vector<Color>& colors);
    static std::string InitializeSizes(std::string origText, const std::vector<int>& sizes);
    static std::string InitializeValues(std::string origText, const std::vector<std::string>& values);

    static void Describe(auto& type) { type.Field("StringVersions", &RichTextStringBuilder::StringVersions); }

private:
    Ref<Text> _label;
    std::string _originalText;
    bool _initialized = false;
};

}  // namespace vexa
