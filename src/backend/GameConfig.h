#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "backend/ConfigDTO.h"

namespace vexa {

struct CupHolder {
    std::map<std::string, std::vector<CupConfigDTO>> Cups;  // by league
};

// The type in which GameConfig keeps a document. It is the type that the document has in ConfigDTO, unless there is a
// specialisation below.
template <class Record>
struct KeptAs : DocumentOf<Record> {};
template <>
struct KeptAs<CupsConfigDTO> {
    using Type = CupHolder;
};

// The documents that set the game's balance and content. GameConfig.inc has a row for each document. They are loaded at
// each start-up, and the game doesn't change them after that.
class GameConfig {
public:
    // A document that `config` lacks keeps its earlier value.
    static void Initialize(const ConfigDTO& config);
    // Reads the documents from `files`, which are paths inside content/. There must be a file for each row of
    // GameConfig.inc, in the order of the rows. Throws std::runtime_error when a file is missing or isn't JSON. A wrong
    // value in a file is reported in `problems`, and its default is used.
    static ConfigDTO Load(const std::vector<std::string>& files, Problems& problems);
    static std::vector<std::string> Documents();  // the game's own files, for Load
    // The strength with which a league's opponents start.
    static float InitialDifficulty(std::string_view league);

    // Values that the game server has sent, by name. They take the place of the values that the game comes with.
    static inline std::map<std::string, float, std::less<>> RemoteSettings;
    static std::optional<float> RemoteSetting(std::string_view name);

#define DOCUMENT(Record, File, Kept, Member, Key) static KeptAs<Record>::Type Kept;
#include "backend/GameConfig.inc"
    static vexa::EventTierCalculatorConfig EventTierCalculatorConfig;  // a part of LeagueCalculatorConfig
};

}  // namespace vexa
