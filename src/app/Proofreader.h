#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/UseEngine.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// Looks at every text that a player sees, at several sizes of the window. It finds texts that are cut, too small or
// broken inside a word, and those that run out of what they stand on, or touch another text or control.
class Proofreader : public Component {
public:
    // Sizes of the window, in pixels: a small one, a phone's and an old monitor's.
    static constexpr Vector2 Sizes[] = {{1280, 720}, {2400, 1080}, {1024, 768}};

    // Makes one that outlives each scene.
    static Proofreader& Begin();

    // Looks at the texts in all `Sizes` of the window, and then gives the window its old size back.
    Routine ReadInAllSizes();
    // Looks at the texts in the window as it is.
    void ReadNow();
    // A line for each: the text's place, what is wrong, in which windows, and the text.
    std::vector<std::string> Faults() const;

private:
    void Note(const Text& text, const std::string& fault);

    struct Fault {
        std::string Value;             // what was written there when it was first found
        std::vector<Vector2> Windows;  // their sizes
    };
    std::map<std::string, Fault> _faults;  // by the text's place and what is wrong with it
};

}  // namespace vexa
