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

// How GameConfig keeps a document: as it is, unless a specialisation below says otherwise.
template <class Record>
struct KeptAs : DocumentOf<Record> {};
template <>
struct KeptAs<CupsConfigDTO> {
    using Type = CupHolder;
};

// The balance and content tables of the game, a row in GameConfig.inc for each document. Filled at each start-up and
// only read after that.
class GameConfig {
public:
    // A document that `config` lacks keeps its earlier value.
    static void Initialize(const ConfigDTO& config);
    // Reads the documents from these files in content/, which stand in the order of the rows. One that is missing or no
    // JSON throws std::runtime_error; wrong values are named in `problems` and keep their defaults.
    static ConfigDTO Load(const std::vector<std::string>& files, Problems& problems);
    static std::vector<std::string> Documents();  // the game's own files, for Load
    // The strength with which a league's opponents start.
    static float InitialDifficulty(std::string_view league);

    // Values that the game server sets over the shipped ones, by name.
    static inline std::map<std::string, float, std::less<>> RemoteSettings;
    static std::optional<float> RemoteSetting(std::string_view name);

#define DOCUMENT(Record, File, Kept, Member, Key) static KeptAs<Record>::Type Kept;
#include "backend/GameConfig.inc"
    static vexa::EventTierCalculatorConfig EventTierCalculatorConfig;  // of the leagues' document
};

}  // namespace vexa
