#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <regex>
#include <set>
#include <sstream>

#include "engine/base/Files.h"

// The pages on the code stay true. docs/waiting.md says what nothing reaches yet: whoever connects something takes it
// out of there; else it would soon mislead those who look for what is left.
namespace vexa {
namespace {

using engine::Files;
namespace fs = std::filesystem;

struct Use {
    std::string File;  // without its ending: a header and its source are one
    std::string Line;
    bool IsInHeader = false;
};

template <class Visit>
void VisitNames(const std::string& line, Visit visit) {
    static const std::string letters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_";
    for (std::size_t from = 0; (from = line.find_first_of(letters, from)) != line.npos;) {
        const std::size_t end = std::min(line.find_first_not_of(letters, from), line.size());
        visit(line.substr(from, end - from));
        from = end;
    }
}

// By name, each line that has it.
std::map<std::string, std::vector<Use>> FindUses(const std::vector<std::string>& names) {
    std::map<std::string, std::vector<Use>> uses;
    for (const std::string& name : names) uses[name];
    for (const char* root : {"src", "server"})
        for (const auto& entry : fs::recursive_directory_iterator(root)) {
            const std::string kind = entry.path().extension().string();
            if (kind != ".cpp" && kind != ".h") continue;
            const std::string file = fs::path(entry.path()).replace_extension().string();
            std::istringstream text(Files::Read(entry.path()).value_or(""));
            for (std::string line; std::getline(text, line);) {
                if (line.starts_with("#include")) continue;
                line.resize(std::min(line.find("//"), line.size()));
                VisitNames(line, [&](const std::string& name) {
                    if (const auto found = uses.find(name); found != uses.end())
                        found->second.push_back({file, line, kind == ".h"});
                });
            }
        }
    return uses;
}

// The files in which something is declared and defined.
struct Home {
    std::set<std::string> Declared, All;
    bool IsType = false;
};

Home HomeOf(const std::string& name, const std::vector<Use>& uses) {
    const std::regex type("\\b(class|struct|enum) (class )?" + name + "\\b[^;]*(\\{|$)");
    const std::regex declared("[\\w>&*\\]] [&*]?" + name + "\\("), called("\\b(return|co_await) [&*]?" + name + "\\(");
    const std::regex defined("^\\S[^;]*\\w::" + name + "\\(");
    Home home;
    for (const Use& use : uses) {
        const bool makesType = std::regex_search(use.Line, type);
        home.IsType = home.IsType || makesType;
        const bool declares =
            use.IsInHeader && std::regex_search(use.Line, declared) && !std::regex_search(use.Line, called);
        if (makesType || declares) home.Declared.insert(use.File);
        if (makesType || declares || std::regex_search(use.Line, defined)) home.All.insert(use.File);
    }
    return home;
}

// Components are reached by templates, and whatever buttons call.
std::set<std::string> NamesInTemplates() {
    std::set<std::string> names;
    for (const char* root : {"scenes", "widgets", "popups", "effects", "items", "vehicles", "trackeditor", "scenery",
                             "themes", "trackprefabs"})
        for (const auto& entry : fs::recursive_directory_iterator(Files::Content() / root))
            if (entry.path().extension() == ".json")
                VisitNames(Files::Read(entry.path()).value_or(""), [&](std::string name) { names.insert(name); });
    return names;
}

std::vector<std::string> NamesOnPage() {
    static const std::regex quoted("`(?:\\w+::)*(\\w+)`");
    std::istringstream page(Files::Read("docs/waiting.md").value_or(""));
    std::vector<std::string> names;
    for (std::string line; std::getline(page, line);) {
        if (!line.starts_with("| `")) continue;
        const std::string cell = line.substr(0, line.find('|', 1));
        for (std::sregex_iterator found(cell.begin(), cell.end(), quoted), end; found != end; ++found)
            names.push_back((*found)[1]);
    }
    return names;
}

TEST(Waiting, NamesOnlyWhatNothingReaches) {
    const std::vector<std::string> names = NamesOnPage();
    ASSERT_GT(names.size(), 20u);

    const auto uses = FindUses(names);
    std::map<std::string, Home> homes;
    std::set<std::string> waitingFiles;  // what only they use waits as well
    for (const std::string& name : names) {
        const Home& home = homes[name] = HomeOf(name, uses.at(name));
        if (home.IsType) waitingFiles.insert(home.All.begin(), home.All.end());
    }
    const std::set<std::string> templates = NamesInTemplates();
    for (const std::string& name : names) {
        const std::vector<Use>& all = uses.at(name);
        EXPECT_FALSE(all.empty()) << name << " stands in docs/waiting.md, but doesn't exist";
        const bool isComponent = std::ranges::any_of(
            all, [&](const Use& use) { return use.Line.find("RegisterComponent<" + name + ">") != std::string::npos; });
        if (isComponent) {
            EXPECT_FALSE(templates.contains(name)) << name << " stands in docs/waiting.md, but a template has it";
            continue;
        }
        // Several of one name can't be told apart by their text.
        if (homes[name].Declared.size() != 1) continue;
        for (const Use& use : all)
            EXPECT_TRUE(homes[name].All.contains(use.File) || waitingFiles.contains(use.File))
                << name << " stands in docs/waiting.md, but " << use.File << " uses it:\n"
                << use.Line;
    }
}

// A header that no source but its own includes is reached by templates, or it waits.
TEST(Waiting, NamesWhatNothingReaches) {
    static const std::regex include("#include \"([^\"]+)\\.h\""),
        registered("Register\\w+(?:<[^>]*>)? \\w+\\(\"(\\w+)");
    std::map<std::string, std::string> files;  // by name without its ending, a header with its source
    std::set<std::string> headers, included;
    for (const char* root : {"src", "server", "benches"})
        for (const auto& entry : fs::recursive_directory_iterator(root)) {
            const std::string kind = entry.path().extension().string();
            if (kind != ".cpp" && kind != ".h") continue;
            std::string file = fs::path(entry.path()).replace_extension().string();
            if (file.starts_with("src/")) file.erase(0, 4);
            if (kind == ".h") headers.insert(file);
            const std::string text = Files::Read(entry.path()).value_or("");
            files[file] += text;
            for (std::sregex_iterator found(text.begin(), text.end(), include), end; found != end; ++found)
                if ((*found)[1] != file) included.insert((*found)[1]);
        }
    ASSERT_GT(headers.size(), 500u);

    const std::set<std::string> templates = NamesInTemplates();
    const std::vector<std::string> names = NamesOnPage();
    const std::set<std::string> waiting(names.begin(), names.end());
    for (const std::string& header : headers) {
        if (included.contains(header)) continue;
        const std::string& text = files[header];
        bool isKnown = false;
        for (std::sregex_iterator found(text.begin(), text.end(), registered), end; found != end; ++found)
            isKnown = isKnown || templates.contains((*found)[1]);
        std::istringstream lines(text);
        static const std::regex declared("^(class|struct|enum class) (\\w+)[^;]*$|^[^/]* [&*]?(\\w+)\\(.*$");
        std::smatch name;
        for (std::string line; !isKnown && std::getline(lines, line);)
            isKnown =
                std::regex_match(line, name, declared) && (waiting.contains(name[2]) || waiting.contains(name[3]));
        EXPECT_TRUE(isKnown) << header << ".h is reached by nothing, and docs/waiting.md doesn't say what it waits for";
    }
}

// Whoever renames or moves something that a page names finds the page here.
TEST(Pages, NameOnlyWhatExists) {
    std::set<std::string> names;
    std::string paths = "/";
    const auto read = [&](const fs::path& file) {
        paths += file.string() + "\n/" + fs::path(file).replace_extension().string() + "\n/";
        const auto keep = [&](std::string name) { names.insert(std::move(name)); };
        VisitNames(file.filename().string(), keep);
        if (file.extension() != ".md" && !fs::is_directory(file)) VisitNames(Files::Read(file).value_or(""), keep);
    };
    for (const char* root : {"src", "server", "content", "tests", "tools", "docs"})
        for (const auto& entry : fs::recursive_directory_iterator(root)) read(entry.path());
    for (const char* file : {"CMakeLists.txt", "play", "test", "bench"}) read(file);

    static const std::regex quoted("`([^`\n]+)`"), path("[\\w-]+(/[\\w.-]+)+/?");
    for (const char* page : {"README.md", "docs/how-it-works.md", "server/README.md", "server/relay/README.md"}) {
        const std::string text = Files::Read(page).value_or("");
        ASSERT_FALSE(text.empty()) << page;
        for (std::sregex_iterator found(text.begin(), text.end(), quoted), end; found != end; ++found) {
            std::string name = (*found)[1];
            VisitNames(name, [&](const std::string& word) {
                EXPECT_TRUE(names.contains(word)) << page << ": nothing is called " << word;
            });
            if (!std::regex_match(name, path) || name.starts_with("build") || name.find("NAME") != name.npos) continue;
            if (name.back() == '/') name.pop_back();
            EXPECT_NE(paths.find("/" + name + "\n"), paths.npos) << page << ": there is no " << name;
        }
    }
}

}  // namespace
}  // namespace vexa
