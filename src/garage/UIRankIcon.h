#pragma once

#include "core/UseEngine.h"

namespace engine {
class Image;
}

namespace vexa {

struct RankAssetData;

// The badge of a rank, with its number.
class UIRankIcon : public Component {
public:
    const RankAssetData* RankAsset = nullptr;  // the shown rank; null before the first
    Ref<Image> inspRankIcon;
    Ref<Image> inspRankNumeral;  // optional: for a badge that has no room for the rank's name beside it

    void Initialize(int rank);

    static void Describe(auto& type) {
        type.Field("inspRankIcon", &UIRankIcon::inspRankIcon);
        type.Field("inspRankNumeral", &UIRankIcon::inspRankNumeral);
    }
};

}  // namespace vexa
