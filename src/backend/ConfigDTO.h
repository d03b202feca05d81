#pragma once

#include <optional>
#include <vector>

#include "backend/CardConfig.h"
#include "backend/EconomyConfig.h"
#include "backend/GeneralConfig.h"
#include "backend/LeagueConfig.h"
#include "backend/LootConfig.h"
#include "backend/ProgressionConfig.h"
#include "backend/StoreConfig.h"

namespace vexa {

struct ProjectEnums {
    // Each document of the configuration has a name here: that of its record type. Nothing uses these names yet.
    // GameConfig.inc undefines DOCUMENT at its end.
    enum class ConfigID {
#define DOCUMENT(Record, File, Kept, Member, Key) Record,
#include "backend/GameConfig.inc"
    };
};

// A document is one record, or a list of them.
template <class Record>
struct DocumentOf {
    using Type = Record;
};
template <>
struct DocumentOf<RewardTrackDTO> {
    using Type = std::vector<RewardTrackDTO>;
};

// All documents of the configuration in one object, which GameConfig::Initialize takes its values from. When a document
// is missing here, GameConfig keeps the values that it has.
struct ConfigDTO {
#define DOCUMENT(Record, File, Kept, Member, Key) std::optional<DocumentOf<Record>::Type> Member;
#include "backend/GameConfig.inc"

    static void Describe(auto& type) {
#define DOCUMENT(Record, File, Kept, Member, Key) type.Field(#Member, Key, &ConfigDTO::Member);
#include "backend/GameConfig.inc"
    }
};

}  // namespace vexa
