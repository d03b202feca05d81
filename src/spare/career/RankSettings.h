#pragma once

namespace vexa {

// Which ranks a season covers, as an online service would set them beside the other shared settings.
struct RankSettings {
    int StartRank = 0;
    int EndGameRank = 0;

    static void Describe(auto& type) {
        type.Field("StartRank", &RankSettings::StartRank);
        type.Field("EndGameRank", &RankSettings::EndGameRank);
    }
};

}  // namespace vexa
