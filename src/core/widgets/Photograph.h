#pragma once

#include <string>

#include "core/UseEngine.h"
#include "engine/ui/RawImage.h"

namespace vexa {

// One of the build's photographs, or what is drawn in its place where the build had no graphics for it.
class Photograph : public RawImage {
public:
    std::string File;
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
