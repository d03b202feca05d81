/*
 * Fills the static rules of Gval from a JSON file at startup. Gval::Describe passes each field to
 * RulesReader, which writes the value straight into the static member and collects problems
 * instead of stopping at the first, so one run reports them all.
 */
#include "core/values/Gval.h"

#include <algorithm>

#include "core/UseEngine.h"
#include "engine/base/Files.h"
#include "engine/base/text/Nearest.h"

namespace vexa {

// Reads the fields that Gval describes. They are static, and the file must have all of them.
class RulesReader {
public:
    explicit RulesReader(const Json& rules) : _rules(rules) {}

    template <class T>
    void Field(const char* name, T* value) {
        if (_rules[name].IsNull())
            Found.push_back(std::string(name) + ": is missing" + NearestHint(name, Written()));
        else
            ReadValue(ValueOf<T>(), value, _rules[name], name, &Found);
    }

    Problems Found;

private:
    std::vector<std::string_view> Written() const {
        std::vector<std::string_view> names;
        for (const auto& [name, value] : _rules.Fields()) names.push_back(name);
        return names;
    }

    // Only a reference, so the parsed file must outlive the reader.
    const Json& _rules;
};

bool Gval::Read() {
    const char* file = "config/rules.json";
    const Json rules = Files::ReadJson(Files::Content() / file);
    RulesReader reader(rules);
    // Without a readable file, Describe would report each field as missing.
    if (!rules.IsNull()) Describe(reader);
    for (const std::string& problem : reader.Found) LogError(std::string(file) + ": " + problem);
    return !rules.IsNull() && reader.Found.empty();
}

// Needs the list that Read fills. With three entries, rank 7 takes index 2 and rank -1 takes index
// 0.
int Gval::RoadCoinFactorAt(int rank) {
    const int last = static_cast<int>(roadCoinsByRank.size()) - 1;
    return roadCoinsByRank.at(static_cast<std::size_t>(std::clamp(rank, 0, last)));
}

}  // namespace vexa
