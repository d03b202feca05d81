#pragma once

#include "core/UseEngine.h"
#include "engine/ui/Rect.h"

namespace vexa {

// A panel that ends where its row of buttons does, at the latest where something else needs the room.
class AsWideAsRow : public Component {
public:
    Ref<Rect> Row;
    float Border = 0;    // on both sides of the row together
    float LeftFree = 0;  // how much of the parent's width the panel never covers

    void OnLateFrame() override;

    static void Describe(auto& type) {
        type.Field("Row", &AsWideAsRow::Row);
        type.Field("Border", &AsWideAsRow::Border);
        type.Field("LeftFree", &AsWideAsRow::LeftFree);
    }
};

}  // namespace vexa
