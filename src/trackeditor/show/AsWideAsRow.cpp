/*
 * Sets the panel's width again in each late frame, so it follows its row.
 */
#include "trackeditor/show/AsWideAsRow.h"

#include <algorithm>

namespace vexa {

static RegisterComponent<AsWideAsRow> registered("AsWideAsRow");

void AsWideAsRow::OnLateFrame() {
    Rect& panel = *Owner().Get<Rect>();
    // With Row 300, Border 20, parent 400 and SpaceBeside 100, min(320, 300) gives 300.
    panel.Size.X = std::min(Row->Width() + Border, panel.ParentRect()->Width() - SpaceBeside);
}

}  // namespace vexa
