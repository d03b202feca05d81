#include "race/display/UIBoosterChunk.h"

#include <algorithm>

namespace vexa {

static RegisterComponent<UIBoosterChunk> registered("UIBoosterChunk");

void UIBoosterChunk::SetFillValue(float value) {
    value = std::max(value, 0.0f);  // below 0 when the boost ends in a portion before this one
    if (value == _fillValue) return;
    ChunkMeter->FillAmount = _fillValue = value;
}

}  // namespace vexa
