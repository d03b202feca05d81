#include "core/values/Gval.h"

#include "core/UseEngine.h"
#include "engine/base/Files.h"

namespace vexa {

// Reads what Gval describes. Its fields belong to no object, and each must be there.
class RulesReader {
public:
    explicit RulesReader(const Json& rules) : _rules(rules) {}

    template <class T>
    void Field(const char* name, T* value) {
        if (_rules[name].IsNull())
            Found.push_back(std::string(name) + ": is missing");
        else
            ReadValue(ValueOf<T>(), value, _rules[name], name, &Found);
    }

    Problems Found;

private:
    const Json& _rules;
};

bool Gval::Read() {
    const char* file = "config/rules.json";
    const Json rules = Files::ReadJson(Files::Content() / file);
    RulesReader reader(rules);
    if (!rules.IsNull()) Describe(reader);
    for (const std::string& problem : reader.Found) LogError(std::string(file) + ": " + problem);
    return !rules.IsNull() && reader.Found.empty();
}

}  // namespace vexa
