#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/UseEngine.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// Finds faults in how texts stand on the screen, for developers. A text may be cut, too small, or broken inside a word.
// It may reach beyond the edge of the panel on which it stands, or touch another text or a control.
class Proofreader : public Component {
public:
    // Sizes of the window, in pixels: a small one, a phone's and an old monitor's.
    static constexpr Vector2 Sizes[] = {{1280, 720}, {2400, 1080}, {1024, 768}};

    // Makes a proofreader, which stays when the scene changes.
    static Proofreader& Begin();

    // Looks at all texts on the screen, and remembers their faults.
    void ReadNow();
    // Gives the window each of the `Sizes` in turn, and calls ReadNow in each. Afterwards the window has its old size
    // again.
    Routine ReadInAllSizes();
    // All faults so far, one line for each. A line names the text's place in the tree, what is wrong with the text, and
    // the sizes of the windows in which this was seen. At the end it quotes the text.
    std::vector<std::string> Faults() const;

private:
    void Note(const Text& text, const std::string& fault);

    struct Fault {
        std::string Value;             // the text when the fault was first found
        std::vector<Vector2> Windows;  // the sizes of the windows in which it was found
    };
    std::map<std::string, Fault> _faults;  // by the text's place and what is wrong with it
};

}  // namespace vexa
