#pragma once

#include "track/build/GeneratorBase.h"

namespace vexa {

// Marks the end of each segment in the editor.
class SegmentIndicatorGenerator : public GeneratorBase {
public:
    Ref<Object> SegmentIndicatorSource;

    void Execute(Track& track) override;

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("SegmentIndicatorSource", &SegmentIndicatorGenerator::SegmentIndicatorSource);
    }
};

}  // namespace vexa
