#pragma once

namespace vexa {

// The first and the last rank of a season. Nothing reads them yet.
struct RankSettings {
    int StartRank = 0;
    int EndGameRank = 0;

    static void Describe(auto& type) {
        type.Field("StartRank", &RankSettings::StartRank);
        type.Field("EndGameRank", &RankSettings::EndGameRank);
    }
};

}  // namespace vexa
