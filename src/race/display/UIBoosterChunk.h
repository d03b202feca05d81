#pragma once

#include "core/UseEngine.h"
#include "engine/ui/Image.h"

namespace vexa {

// One portion of the boost that the player's car holds, as the display shows it.
class UIBoosterChunk : public Component {
public:
    Ref<Image> ChunkMeter;

    float FillValue() const { return _fillValue; }
    void SetFillValue(float value);  // 0: empty, 1: full

    static void Describe(auto& type) { type.Field("ChunkMeter", &UIBoosterChunk::ChunkMeter); }

private:
    float _fillValue = -1;  // -1 until one is set
};

}  // namespace vexa
