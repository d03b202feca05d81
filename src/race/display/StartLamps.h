#pragma once

#include "core/UseEngine.h"

namespace vexa {

// The lamps above the starting line. Red ones light one after the other; all turn green together when the race begins.
class StartLamps : public Component {
public:
    Ref<Object> Red, Green;  // a child for each lamp

    static void ShowRed(std::size_t lit);  // `lit`: how many lamps are lit
    static void ShowGreen();

    void OnStart() override { Show(0, false); }  // all dark

    static void Describe(auto& type) {
        type.Field("Red", &StartLamps::Red);
        type.Field("Green", &StartLamps::Green);
    }

private:
    void Show(std::size_t red, bool isGreen);
};

}  // namespace vexa
