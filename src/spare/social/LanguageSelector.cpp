/*
 * Lets the player leaf through flag sprites, previewing one at a time. Initialize sets `_index` to
 * the current flag, or to 0 if the list lacks it, and Step moves it round in a circle. The choice
 * is read back from the preview itself.
 */
#include "spare/social/LanguageSelector.h"

#include <algorithm>

#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

static const RegisterComponent<LanguageSelector> registered("LanguageSelector");
static const RegisterCall<&LanguageSelector::OnNextLanguageClick> goesOn("LanguageSelector.Next");
static const RegisterCall<&LanguageSelector::OnPreviousLanguageClick> goesBack("LanguageSelector.Previous");

void LanguageSelector::Initialize() {
    const std::vector<std::string>& flags = MasterCatalog::SpriteCatalog().FlagSprites;
    const std::string& own = MasterCatalog::SpriteCatalog().CurrentFlag();
    const auto found = std::ranges::find(flags, own);
    _index = found == flags.end() ? 0 : static_cast<int>(found - flags.begin());
    inspFlagPreview->Sprite = own;
}

void LanguageSelector::Step(int by) {
    // The shorter list sets the limit. With 3 languages and 5 flags, a step of 1 from index 2
    // leads to 0, and a step of -1 from 0 leads to 2.
    const auto count = static_cast<int>(std::min(languages.size(), MasterCatalog::SpriteCatalog().FlagSprites.size()));
    if (count == 0) return;
    _index += by;
    if (_index < 0) _index = count - 1;
    if (_index >= count) _index = 0;
    ChangeLanguage(_index);
}

// Only shows the flag: the game's language stays.
void LanguageSelector::ChangeLanguage(int value) {
    inspFlagPreview->Sprite = MasterCatalog::SpriteCatalog().FlagSprites.at(static_cast<std::size_t>(value));
}

const std::string& LanguageSelector::CurrentSelectedFlag() const { return inspFlagPreview->Sprite; }

}  // namespace vexa
