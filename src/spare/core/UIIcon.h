#pragma once

#include "core/widgets/UICollectionItem.h"

namespace engine {
class Image;
}

namespace vexa {

// A list item that is one picture.
class UIIcon : public UICollectionItem {
public:
    Ref<Image> inspIconImage;
    bool dynamicOn = true;  // off: the picture stays as it was laid out

    void SetIcon(std::string_view sprite);

    static void Describe(auto& type) {
        type.Field("inspIconImage", &UIIcon::inspIconImage);
        type.Field("dynamicOn", &UIIcon::dynamicOn);
    }
};

// The same for a car part.
class UIIconCarPart : public UIIcon {};

}  // namespace vexa
