#pragma once

#include "core/UseEngine.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

// The league whose cars the player's crates will hold next, and how many trophies he has on the way there.
class NextLeague : public Component {
public:
    Ref<Image> Icon, Progress;
    Ref<Text> League, Trophies;

    // Hides itself when there is none left.
    void Show(int careerTrophies);

    static void Describe(auto& type) {
        type.Field("Icon", &NextLeague::Icon);
        type.Field("Progress", &NextLeague::Progress);
        type.Field("League", &NextLeague::League);
        type.Field("Trophies", &NextLeague::Trophies);
    }
};

}  // namespace vexa
