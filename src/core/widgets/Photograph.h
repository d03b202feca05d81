#pragma once

#include <string>

#include "core/UseEngine.h"
#include "engine/ui/RawImage.h"

namespace vexa {

// Shows a picture that was taken while the game was built. When the building machine had no graphics to take it, a
// drawing appears instead.
class Photograph : public RawImage {
public:
    std::string File;     // the picture's name, without folder and ending
    std::string Drawing;  // a template of widgets
    Ref<Object> Place;    // where the drawing appears

    void OnCreated() override;

    static void Describe(auto& type) {
        RawImage::Describe(type);
        type.Field("File", &Photograph::File);
        type.Field("Drawing", &Photograph::Drawing);
        type.Field("Place", &Photograph::Place);
    }
};

}  // namespace vexa
