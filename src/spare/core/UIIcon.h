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
    bool dynamicOn = true;  // when false, SetIcon does nothing, and the template's picture stays

    void SetIcon(std::string_view sprite);

    static void Describe(auto& type) {
        type.Field("inspIconImage", &UIIcon::inspIconImage);
        type.Field("dynamicOn", &UIIcon::dynamicOn);
    }
};

// The icon of a car part. It works like any UIIcon.
class UIIconCarPart : public UIIcon {};

}  // namespace vexa
