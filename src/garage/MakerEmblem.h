#pragma once

#include "core/UseEngine.h"

namespace vexa {

struct CardAssetData;

// On an image: shows the emblem of a car's maker. Parts and packs of money have none.
class MakerEmblem : public Component {
public:
    void Show(const CardAssetData* card);
};

}  // namespace vexa
