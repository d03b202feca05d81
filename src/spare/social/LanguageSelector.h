#pragma once

#include "gamedata/CardTypes.h"

namespace engine {
class Image;
}

namespace vexa {

// Leafs through flags, one for each language. It only shows them: the game's language stays.
class LanguageSelector : public Component {
public:
    // Only the length of this list matters: the player can choose among that many of the catalog's flags.
    std::vector<std::string> languages;
    Ref<Image> inspFlagPreview;

    // Begins with the player's own flag.
    void Initialize();
    void OnNextLanguageClick() { Step(1); }
    void OnPreviousLanguageClick() { Step(-1); }
    void ChangeLanguage(int value);  // shows the catalog's flag of that index
    const std::string& CurrentSelectedFlag() const;

    static void Describe(auto& type) {
        type.Field("languages", &LanguageSelector::languages);
        type.Field("inspFlagPreview", &LanguageSelector::inspFlagPreview);
    }

private:
    void Step(int by);

    int _index = 0;
};

}  // namespace vexa
