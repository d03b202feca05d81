#pragma once

#include "core/UseEngine.h"
#include "engine/ui/Rect.h"

namespace vexa {

// Makes a panel as wide as its row of buttons, but leaves room for what lies beside the panel.
class AsWideAsRow : public Component {
public:
    Ref<Rect> Row;
    float Border = 0;       // added to the row's width
    float SpaceBeside = 0;  // how much of the parent's width stays free for other things

    void OnLateFrame() override;

    static void Describe(auto& type) {
        type.Field("Row", &AsWideAsRow::Row);
        type.Field("Border", &AsWideAsRow::Border);
        type.Field("SpaceBeside", &AsWideAsRow::SpaceBeside);
    }
};

}  // namespace vexa
