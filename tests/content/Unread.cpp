#include <gtest/gtest.h>

#include <map>
#include <regex>
#include <set>

#include "backend/GameConfig.h"
#include "engine/base/Files.h"

// A value that nobody reads misleads who tunes it: each is used by the game, or waits for a feature that
// content/config/waiting.json names.
namespace vexa {
namespace {

using Names = std::set<std::string>;

// What the code calls its fields, by the name in the files, and every name that it uses beside declaring it.
struct Code {
    std::map<std::string, Names> Members;
    Names Used, Quoted;

    Code() {
        static const std::regex field(R"re(type\.Field\(\s*"(\w+)",\s*(?:"\w+",\s*)?&[\w:]+::(\w+)\)\s*;)re");
        static const std::regex use(R"((?:\.|->|::|[(!\[*+<=-] ?|return |, |&& |\|\| )([A-Za-z_]\w*))");
        for (const auto& file : std::filesystem::recursive_directory_iterator("src")) {
            const std::string kind = file.path().extension().string();
            if (kind != ".cpp" && kind != ".h") continue;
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
            for (std::sregex_iterator found(rest.begin(), rest.end(), use), end; found != end; ++found)
                Used.insert((*found)[1]);
        }
    }

    bool Reads(const std::string& name) const {
        const auto members = Members.find(name);
        if (members == Members.end()) return Quoted.contains(name);
        return std::ranges::any_of(members->second,
                                   [this](const std::string& member) { return Used.contains(member); });
    }

private:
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
        names.insert(name);
        CollectNames(value, names);
    }
}

TEST(Values, EachIsReadOrWaitsForAFeature) {
    std::map<std::string, std::string> waiting;
    const Json list = Files::ReadJson(Files::Content() / "config/waiting.json");
    for (const auto& [feature, names] : list.Fields())
        for (const Json& name : names.Items()) waiting[name.AsString()] = feature;

    std::vector<std::string> files = GameConfig::Documents();
    files.push_back("config/rules.json");
    for (const char* name : {"chests", "leagues", "parts", "rarities", "tasks"})
        files.push_back("catalog/" + std::string(name) + ".json");
    for (const std::string& car : Files::List("cars")) files.push_back(car + ".json");

    const Code code;
    ASSERT_GT(code.Members.size(), 1000u);
    EXPECT_FALSE(code.Reads("CupName")) << "the search finds readers everywhere";
    const Json leagues = Files::ReadJson(Files::Content() / "catalog/leagues.json");
    Names standing;
    for (const std::string& file : files) {
        Names names;
        CollectNames(Files::ReadJson(Files::Content() / file), names);
        for (const Json& league : leagues.Items()) names.erase(league["Id"].AsString());  // whose cups they are
        for (const std::string& name : names)
            EXPECT_TRUE(code.Reads(name) || waiting.contains(name)) << file << ": nothing reads " << name;
        standing.merge(names);
    }
    for (const auto& [name, feature] : waiting) {
        EXPECT_TRUE(standing.contains(name)) << "waiting.json: no file has " << name;
        EXPECT_FALSE(code.Reads(name)) << "waiting.json: " << name << " is read now, " << feature << " is there";
    }
}

}  // namespace
}  // namespace vexa
