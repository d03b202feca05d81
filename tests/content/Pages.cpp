#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <regex>
#include <set>
#include <sstream>

#include "engine/base/Files.h"
#include "engine/base/Localization.h"

namespace vexa {
namespace {

using engine::Files;
namespace fs = std::filesystem;

template <class Visit>
void VisitNames(const std::string& line, Visit visit) {
    static const std::string letters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_";
    for (std::size_t from = 0; (from = line.find_first_of(letters, from)) != line.npos;) {
        const std::size_t end = std::min(line.find_first_not_of(letters, from), line.size());
        visit(line.substr(from, end - from));
        from = end;
    }
}

// Templates name the components that they hold, and the functions that their buttons call.
std::set<std::string> NamesInTemplates() {
    std::set<std::string> names;
    for (const char* root : {"scenes", "widgets", "popups", "effects", "items", "vehicles", "trackeditor", "scenery",
                             "themes", "trackprefabs"})
        for (const auto& entry : fs::recursive_directory_iterator(Files::Content() / root))
            if (entry.path().extension() == ".json")
                VisitNames(Files::Read(entry.path()).value_or(""), [&](std::string name) { names.insert(name); });
    return names;
}

// All code except src/spare. A header and its source are one text, under their common name without the ending.
std::map<std::string, std::string> CodeInUse(std::set<std::string>* headers = nullptr) {
    std::map<std::string, std::string> files;
    for (const char* root : {"src", "server", "benches", "tools"})
        for (const auto& entry : fs::recursive_directory_iterator(root)) {
            const std::string kind = entry.path().extension().string();
            if (kind != ".cpp" && kind != ".h") continue;
            std::string file = fs::path(entry.path()).replace_extension().string();
            if (file.starts_with("src/")) file.erase(0, 4);
            if (file.starts_with("spare/")) continue;
            if (kind == ".h" && headers) headers->insert(file);
            files[file] += Files::Read(entry.path()).value_or("");
        }
    return files;
}

// Code that nothing reaches would soon mislead its readers.
TEST(Rooms, HoldOnlyWhatTheGameNeeds) {
    static const std::regex include("#include \"([^\"]+)\\.h\""),
        registered("Register\\w+(?:<[^>]*>)? \\w+\\(\"(\\w+)");
    std::set<std::string> headers, included;
    const std::map<std::string, std::string> files = CodeInUse(&headers);
    ASSERT_GT(headers.size(), 500u);
    for (const auto& [file, text] : files)
        for (std::sregex_iterator found(text.begin(), text.end(), include), end; found != end; ++found)
            if ((*found)[1] != file) included.insert((*found)[1]);

    const std::set<std::string> templates = NamesInTemplates();
    for (const std::string& header : headers) {
        const bool isForTheBuild = header.ends_with("/Precompiled");
        if (included.contains(header) || isForTheBuild) continue;
        const std::string& text = files.at(header);
        bool isInTemplate = false;
        for (std::sregex_iterator found(text.begin(), text.end(), registered), end; found != end; ++found)
            isInTemplate = isInTemplate || templates.contains((*found)[1]);
        EXPECT_TRUE(isInTemplate) << header << ".h is used by nothing: its place is src/spare";
    }
}

// A search for a component that nothing makes always finds null. Templates make most components. A popup also needs
// code that opens it: that its own template names it isn't enough. The engine may offer what nobody uses yet.
TEST(Rooms, HoldNoComponentThatNothingMakes) {
    // Add<Image> makes an Image, and so may a class that inherits from Image. Find<Image> only looks for one.
    static const std::regex use("(\\w+)<(?:\\w+::)*(\\w+)>|public (\\w+)"),
        search("Register.*|Ref|Find.*|Get(?!OrAdd).*"),
        registered("Register(Component|Popup)<(?:\\w+::)*(\\w+)> \\w+\\(\"(\\w+)");
    // A PathMeshGenerator is for new tracks that are modelled by hand. The present ones do without it.
    std::set<std::string> made{"PathMeshGenerator"};
    const std::map<std::string, std::string> files = CodeInUse();
    for (const auto& [file, text] : files)
        for (std::sregex_iterator found(text.begin(), text.end(), use), end; found != end; ++found)
            if (!std::regex_match((*found)[1].str(), search)) made.insert((*found)[2].str() + (*found)[3].str());
    const std::set<std::string> templates = NamesInTemplates();
    for (const auto& [file, text] : files) {
        if (file.starts_with("engine/")) continue;
        for (std::sregex_iterator found(text.begin(), text.end(), registered), end; found != end; ++found)
            EXPECT_TRUE(made.contains((*found)[2]) || ((*found)[1] == "Component" && templates.contains((*found)[3])))
                << file << ".cpp: nothing makes " << (*found)[2] << ", its place is src/spare";
    }
}

// Small functions may wait until somebody needs them. Functions that only src/spare calls may stay, too.
TEST(Rooms, HoldNoLongFunctionThatNobodyCalls) {
    constexpr int Small = 5;  // statements
    std::map<std::string, int> uses;
    const std::map<std::string, std::string> files = CodeInUse();
    const auto count = [&](const std::string& name) { ++uses[name]; };
    for (const auto& [file, text] : files) VisitNames(text, count);
    for (const auto& entry : fs::recursive_directory_iterator("src/spare"))
        if (entry.path().extension() == ".cpp") VisitNames(Files::Read(entry.path()).value_or(""), count);
    // The beginning of a function `Class::Name(...) {`, from which the name is taken.
    static const std::regex function("\n[^ \n#/}][^;{}]*?\\w+::(\\w+)\\([^;{}]*\\{\n");
    for (const auto& [file, text] : files) {
        if (file.starts_with("engine/")) continue;
        for (std::sregex_iterator found(text.begin(), text.end(), function), end; found != end; ++found) {
            const auto start = text.begin() + found->position() + found->length();
            const auto statements =
                std::count(start, text.begin() + static_cast<long>(text.find("\n}\n", start - text.begin())), ';');
            constexpr int DeclarationAndDefinition = 2;
            EXPECT_TRUE(uses[(*found)[1]] > DeclarationAndDefinition || statements <= Small)
                << file << ".cpp: nobody calls " << (*found)[1] << ", its place is src/spare";
        }
    }
}

// A wrong name would show the player that name in place of a text, or no page at all.
TEST(Rooms, NameOnlyTextsAndTemplatesThatExist) {
    // A text's name that ends with "/" or a space isn't checked: the code adds the rest of it.
    static const std::regex text("Translate\\(\"([^\"]*[^\"/ ])\""),
        file("\"((?:widgets|popups|items|vehicles|effects|scenes|config|catalog)/[\\w./-]*[\\w])\"");
    for (const auto& [name, code] : CodeInUse()) {
        for (std::sregex_iterator found(code.begin(), code.end(), text), end; found != end; ++found)
            EXPECT_TRUE(engine::Localization::Find((*found)[1].str()))
                << name << ".cpp: there is no text " << (*found)[1];
        for (std::sregex_iterator found(code.begin(), code.end(), file), end; found != end; ++found) {
            const std::string path = (Files::Content() / (*found)[1].str()).string();
            EXPECT_TRUE(fs::exists(path) || fs::exists(path + ".json"))
                << name << ".cpp: there is no " << (*found)[1] << " in content/";
        }
    }
}

// Finds the pages of the documentation that still use the old name of something that was renamed or moved.
TEST(Pages, NameOnlyWhatExists) {
    std::set<std::string> names;
    // One path a line, with a "/" before each. So a search for "/base/Files\n" also finds src/engine/base/Files.
    std::string paths = "/";
    const auto read = [&](const fs::path& file) {
        paths += file.string() + "\n/" + fs::path(file).replace_extension().string() + "\n/";
        const auto keep = [&](std::string name) { names.insert(std::move(name)); };
        VisitNames(file.filename().string(), keep);
        if (file.extension() != ".md" && !fs::is_directory(file)) VisitNames(Files::Read(file).value_or(""), keep);
    };
    for (const char* root : {"src", "server", "content", "tests", "benches", "tools", "docs"})
        for (const auto& entry : fs::recursive_directory_iterator(root))
            if (!entry.path().string().starts_with("src/spare/")) read(entry.path());
    for (const char* file : {"CMakeLists.txt", "play", "test", "bench"}) read(file);

    static const std::regex quoted("`([^`\n]+)`"), path("[\\w-]+(/[\\w.-]+)+/?");
    for (const char* page : {"README.md", "docs/change-the-game.md", "docs/how-it-works.md", "server/README.md",
                             "server/relay/README.md", "src/player/saving/README.md"}) {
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
