#pragma once

#include "engine/ui/Image.h"

#include "core/UseEngine.h"

namespace vexa {

// One portion of the boost store.
class UIBoosterChunk : public Component {
public:
    Ref<Image> ChunkMeter;

    float FillValue() const { return _fillValue; }
    void SetFillValue(float value);

    static void Describe(auto& type) { type.Field("ChunkMeter", &UIBoosterChunk::ChunkMeter); }

private:
    float _fillValue = -1;
};

}  // namespace vexa
