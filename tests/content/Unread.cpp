#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <regex>
#include <set>
#include <sstream>

#include "core/UseEngine.h"
#include "engine/base/Files.h"

// A designer would change a value in vain if no code read it. So each value is read by the game, or
// content/config/waiting.json names the feature that it waits for.
namespace vexa {
namespace {

using Names = std::set<std::string>;

struct Code {
    std::map<std::string, Names> Members;  // by a field's name in JSON: the members that hold it
    Names Used;                            // names in functions that are called; declarations don't count
    Names Quoted;

    Code() {
        static const std::regex field(R"re(type\.Field\(\s*"(\w+)",\s*(?:"\w+",\s*)?&[\w:]+::(\w+)\)\s*;)re");
        for (const auto& file : std::filesystem::recursive_directory_iterator("src")) {
            const std::string kind = file.path().extension().string();
            if ((kind != ".cpp" && kind != ".h") || file.path().string().starts_with("src/spare")) continue;
            std::string rest;
            const std::string text = WithoutComments(Files::Read(file.path()).value_or(""));
            static const std::regex quoted(R"re("([\w.]+)")re");
            for (std::sregex_iterator found(text.begin(), text.end(), quoted), end; found != end; ++found)
                Quoted.insert((*found)[1]);
            auto from = text.begin();
            for (std::sregex_iterator found(text.begin(), text.end(), field), end; found != end; ++found) {
                Members[(*found)[1]].insert((*found)[2]);
                rest.append(from, (*found)[0].first);
                from = (*found)[0].second;
            }
            rest.append(from, text.end());
            // A function in a source file is searched only when something calls it. A header is searched as a whole.
            if (kind == ".cpp")
                Follow(TakeFunctions(rest));
            else
                FindUses(rest);
        }
        // Each function that is called may call others.
        for (bool isMore = true; isMore;) {
            isMore = false;
            for (Function& function : _functions) {
                if (function.Body.empty() || !_called.contains(function.Name)) continue;
                Follow(std::exchange(function.Body, ""));
                isMore = true;
            }
        }
    }

    bool Reads(const std::string& name) const {
        const auto members = Members.find(name);
        if (members == Members.end()) return Quoted.contains(name);
        return std::ranges::any_of(members->second,
                                   [this](const std::string& member) { return Used.contains(member); });
    }

private:
    struct Function {
        std::string Name, Body;
    };
    std::vector<Function> _functions;
    Names _called;

    // A name counts as used after one of these signs or `return`. After its type, as in `int Amount`, it is only
    // declared.
    void FindUses(const std::string& text) {
        static const std::regex use(R"((?:\.|->|::|[(!\[*+<=%?:-] ?|return |, |&& |\|\| )([A-Za-z_]\w*))");
        for (std::sregex_iterator found(text.begin(), text.end(), use), end; found != end; ++found) {
            Used.insert((*found)[1]);
            _called.insert((*found)[1]);
        }
    }

    // Also finds calls that begin a statement, with no sign before them: each word may be one. Not for headers, where
    // such a word may be a declaration.
    void Follow(const std::string& text) {
        static const std::regex word("[A-Za-z_]\\w*");
        FindUses(text);
        for (std::sregex_iterator found(text.begin(), text.end(), word), end; found != end; ++found)
            _called.insert(found->str());
    }

    // Moves functions into _functions, and returns the rest of the source. A function begins at the left edge, and ends
    // there or on its first line.
    std::string TakeFunctions(const std::string& source) {
        std::istringstream lines(source);
        std::string rest;
        for (std::string line; std::getline(lines, line);) {
            const std::size_t open = line.find('(');
            const bool mayBeFunction = open != line.npos && std::isalpha(static_cast<unsigned char>(line[0]));
            bool isBody = line.ends_with('{');
            std::string text = line + "\n";
            const auto isAtEnd = [&] { return isBody ? line == "}" : line.ends_with(';') || line.ends_with('}'); };
            while (mayBeFunction && !isAtEnd() && std::getline(lines, line)) {
                isBody = isBody || line.ends_with('{');
                text += line + "\n";
            }
            const bool isFunction = mayBeFunction && line.ends_with('}');
            if (!isFunction) {
                rest += text;
                continue;
            }
            const std::size_t nameStart = text.find_last_of(" :*&", open) + 1;
            _functions.push_back({text.substr(nameStart, open - nameStart), text.substr(open)});
        }
        return rest;
    }

    static std::string WithoutComments(const std::string& text) {
        std::string code;
        for (std::size_t start = 0; start < text.size();) {
            const std::size_t end = std::min(text.find('\n', start), text.size());
            const std::string_view line = std::string_view(text).substr(start, end - start);
            code.append(line.substr(0, line.find("//"))) += '\n';
            start = end + 1;
        }
        return code;
    }
};

void CollectNames(const Json& json, Names& names) {
    for (const Json& item : json.Items()) CollectNames(item, names);
    for (const auto& [name, value] : json.Fields()) {
        names.insert(name == "Key" ? value.AsString() : name);  // tracks list some as {"Key": …, "Val": …}
        CollectNames(value, names);
    }
}

TEST(Values, AreReadOrWaitForAFeature) {
    // Designers choose the names in these files, such as those of colours and layers. No code knows them.
    const Names freelyNamed = {"config/palette", "config/layers",     "config/waiting",        "catalog/sprites",
                               "catalog/notes",  "catalog/team-talk", "catalog/quickest-laps", "skins/splatmap"};
    std::map<std::string, std::string> waiting;
    const Json list = Files::ReadJson(Files::Content() / "config/waiting.json");
    for (const auto& [feature, names] : list.Fields())
        for (const Json& name : names.Items()) waiting[name.AsString()] = feature;

    std::vector<std::string> files;
    for (const char* folder : {"config", "catalog", "cars", "tracks", "advertisements", "scenery", "skins"})
        for (const std::string& file : Files::List(folder))
            if (!freelyNamed.contains(file)) files.push_back(file + ".json");

    const Code code;
    ASSERT_GT(code.Members.size(), 1000u);
    EXPECT_FALSE(code.Reads("CupName")) << "no code reads CupName, but the search has found some";
    const Json leagues = Files::ReadJson(Files::Content() / "catalog/leagues.json");
    Names inFiles;
    for (const std::string& file : files) {
        Names names;
        CollectNames(Files::ReadJson(Files::Content() / file), names);
        for (const Json& league : leagues.Items()) names.erase(league["Id"].AsString());  // cups are listed by league
        for (const std::string& name : names)
            EXPECT_TRUE(code.Reads(name) || waiting.contains(name)) << file << ": nothing reads " << name;
        inFiles.merge(names);
    }
    for (const auto& [name, feature] : waiting) {
        EXPECT_TRUE(inFiles.contains(name)) << "waiting.json: no file has " << name;
        EXPECT_FALSE(code.Reads(name)) << "waiting.json: " << name << " is read now: " << feature << " no longer waits";
    }
}

}  // namespace
}  // namespace vexa
