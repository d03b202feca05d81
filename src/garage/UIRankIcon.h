#pragma once

#include "core/UseEngine.h"

namespace engine {
class Image;
}

namespace vexa {

struct RankAssetData;

// The badge of a rank.
class UIRankIcon : public Component {
public:
    const RankAssetData* RankAsset = nullptr;  // the shown rank; null before the first
    Ref<Image> inspRankIcon;
    Ref<Image> inspRankNumeral;  // the rank's number; not needed where the rank's name stands beside the badge

    void Initialize(int rank);

    static void Describe(auto& type) {
        type.Field("inspRankIcon", &UIRankIcon::inspRankIcon);
        type.Field("inspRankNumeral", &UIRankIcon::inspRankNumeral);
    }
};

}  // namespace vexa
