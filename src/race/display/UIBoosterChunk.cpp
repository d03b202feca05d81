/*
 * Fills a meter image, and touches it only when the value has changed.
 */
#include "race/display/UIBoosterChunk.h"

namespace vexa {

static RegisterComponent<UIBoosterChunk> registered("UIBoosterChunk");

void UIBoosterChunk::SetFillValue(float value) {
    if (value == _fillValue) return;
    ChunkMeter->FillAmount = _fillValue = value;
}

}  // namespace vexa
