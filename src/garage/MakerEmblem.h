#pragma once

#include "core/UseEngine.h"

namespace vexa {

struct CardAssetData;

// On an image: shows the emblem of a car's maker. For anything else, such as a part, the image is hidden.
class MakerEmblem : public Component {
public:
    void Show(const CardAssetData* card);
};

}  // namespace vexa
