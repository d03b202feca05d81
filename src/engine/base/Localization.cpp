/*
 * Looks up texts by term in three maps: the chosen language, then English, then texts that other
 * code provided. One shared State holds them and is built at first use, which loads English from
 * the content folder, so Files::SetContent has to come before any call here. SetLanguage replaces
 * only the first map and raises the version, by which others notice the change.
 */
#include "engine/base/Localization.h"

#include <algorithm>
#include <filesystem>
#include <map>

#include "engine/base/Files.h"
#include "engine/base/Log.h"

namespace engine {

namespace {

constexpr const char* NameTerm = "LanguageName";
constexpr const char* BaseLanguage = "en";

using Texts = std::map<std::string, std::string, std::less<>>;

Texts Load(std::string_view code) {
    Texts texts;
    for (const std::string& name : Files::List("texts/" + std::string(code))) {
        const Json file = Files::ReadJson(Files::Content() / (name + ".json"));
        // Files come in alphabetical order, so for a term that stands in two of them the later
        // file wins.
        for (const auto& [term, text] : file.Fields()) texts[term] = text.AsString();
    }
    return texts;
}

struct State {
    std::string Code = BaseLanguage;
    Texts Base = Load(BaseLanguage);
    Texts Own;        // of the chosen language
    Texts Provided;   // English texts that stand elsewhere in the content
    int Version = 1;  // texts on the screen are translated anew when it has changed
};

State& Current() {
    static State state;
    return state;
}

}  // namespace

std::optional<std::string> Localization::Find(std::string_view term) {
    // Own is empty until SetLanguage succeeds, so at first the search falls through to English.
    for (const Texts* texts : {&Current().Own, &Current().Base, &Current().Provided}) {
        const auto found = texts->find(term);
        if (found != texts->end()) return found->second;
    }
    return std::nullopt;
}

std::string Localization::Translate(std::string_view term) { return Find(term).value_or(std::string(term)); }

std::string Localization::Translate(std::string_view term, std::string_view value) {
    std::string text = Translate(term);
    // Only the first "{0}" is replaced, and its length is 3: "Lap {0}" with "4" becomes "Lap 4".
    // Without it, the value is dropped.
    if (const std::size_t at = text.find("{0}"); at != std::string::npos) text.replace(at, 3, value);
    return text;
}

void Localization::Provide(std::string term, std::string text) {
    // A second text for the same term replaces the first. The version stays, so texts already on
    // the screen aren't refreshed by this.
    Current().Provided[std::move(term)] = std::move(text);
}

const std::string& Localization::Language() { return Current().Code; }

bool Localization::SetLanguage(std::string_view code) {
    // The code becomes part of a path, so it is checked before loading. Loading into a local map
    // leaves the old language untouched on failure.
    Texts texts = Files::IsSafeName(code) ? Load(code) : Texts();
    if (texts.empty()) {
        LogWarning("No texts for the language \"" + std::string(code) + "\"");
        return false;
    }
    Current().Code = code;
    Current().Own = std::move(texts);
    ++Current().Version;
    return true;
}

std::vector<Localization::Entry> Localization::Languages() {
    std::vector<Entry> languages;
    std::error_code error;
    for (const auto& folder : std::filesystem::directory_iterator(Files::Content() / "texts", error)) {
        const std::string code = folder.path().filename().string();
        // Reads all files of each other language anew at every call, just to find its name.
        // Folders without that term are left out.
        const Texts texts = code == BaseLanguage ? Current().Base : Load(code);
        const auto name = texts.find(NameTerm);
        if (name != texts.end()) languages.push_back({code, name->second});
    }
    std::ranges::sort(languages, {}, &Entry::Code);
    return languages;
}

int Localization::Version() { return Current().Version; }

}  // namespace engine
