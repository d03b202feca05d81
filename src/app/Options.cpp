#include "app/Options.h"

#include <charconv>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <functional>

#include "app/Command.h"

namespace vexa {

namespace {

struct Option {
    const char* Name;
    const char* Value;  // the value's name in the help; empty for a switch, which takes no value
    const char* Help;
    std::function<bool(Options&, const std::string&)> Take;  // false when the value won't do
};

// Removes the slash at the end of a path, which the shell adds when it completes the name of a folder.
std::string WithoutEndSlash(std::string path) {
    while (path.size() > 1 && path.ends_with('/')) path.pop_back();
    return path;
}

bool TurnOn(bool& option) {
    option = true;
    return true;
}

// These three read an option's value from `text`. They return false when the value won't do.

bool TakeText(const std::string& text, std::string& value) {
    value = text;
    return !text.empty();
}

bool TakeNumber(const std::string& text, auto& number) {
    const char* const end = text.data() + text.size();
    const auto read = std::from_chars(text.data(), end, number);
    return read.ec == std::errc() && read.ptr == end;
}

// The address must be given as "host:port".
bool TakeAddress(const std::string& text, std::string& address) {
    address = text;
    const std::size_t colon = text.rfind(':');
    const bool hasHost = colon != std::string::npos && colon > 0;
    int port = 0;
    return hasHost && TakeNumber(text.substr(colon + 1), port) && port > 0 && port < 65536;
}

const std::vector<Option>& KnownOptions() {
    static const std::vector<Option> options = {
        {"--show", "NAME", "start with a scene, a template or a kind such as car/NAME or track/NAME",
         [](Options& o, const std::string& v) { return TakeText(v, o.Show); }},
        {"--picture", "FILE", "save what is seen as a PNG and end; needs no display",
         [](Options& o, const std::string& v) { return TakeText(v, o.Picture); }},
        {"--at", "SECONDS", "how long the game runs before the picture",
         [](Options& o, const std::string& v) { return TakeNumber(v, o.At) && o.At >= 0 && std::isfinite(o.At); }},
        {"--script", "FILE", "play taps, keys and waits from a file",
         [](Options& o, const std::string& v) { return TakeText(v, o.Script); }},
        {"--listen", "FILE", "with --script: save what is heard as a WAV",
         [](Options& o, const std::string& v) { return TakeText(v, o.Listen); }},
        {"--proofread", "LANGUAGE", "with --script: name texts that don't fit, in de or another language",
         [](Options& o, const std::string& v) { return TakeText(v, o.Proofread); }},
        {"--monkey", "SEED", "tap, press and drive without sense until something breaks; begins where --script ends",
         [](Options& o, const std::string& v) { return TakeNumber(v, o.Monkey.emplace()); }},
        {"--for", "SECONDS", "how long the monkey plays",
         [](Options& o, const std::string& v) { return TakeNumber(v, o.For) && o.For > 0; }},
        {"--headless", "", "no window and no sound, as fast as the machine goes",
         [](Options& o, const std::string&) { return TurnOn(o.Headless); }},
        {"--data", "DIR", "the player's folder: two folders are two players",
         [](Options& o, const std::string& v) { return TakeText(WithoutEndSlash(v), o.Data); }},
        {"--server", "DIR", "folder of the built-in server, for players who want to meet",
         [](Options& o, const std::string& v) { return TakeText(WithoutEndSlash(v), o.Server); }},
        {"--later", "SECONDS", "put the built-in server's clock forward, or back by a number below 0",
         [](Options& o, const std::string& v) { return TakeNumber(v, o.Later); }},
        {"--connect", "HOST:PORT", "play on a separate skidmoor-server; needs its certificate",
         [](Options& o, const std::string& v) { return TakeAddress(v, o.Connect); }},
        {"--certificate", "FILE", "certificate.pem from that server's folder",
         [](Options& o, const std::string& v) {
             o.Certificate = v;
             return std::filesystem::is_regular_file(v);
         }},
        {"--password", "TEXT", "what that server was started with, if it asks for one",
         [](Options& o, const std::string& v) { return TakeText(v, o.Password); }},
        {"--relay", "HOST:PORT", "race online by a separate skidmoor-relay",
         [](Options& o, const std::string& v) { return TakeAddress(v, o.Relay); }},
        {"--content", "DIR", "read the game's content from another folder",
         [](Options& o, const std::string& v) { return TakeText(v, o.Content); }},
        {"--seed", "N", "repeat the same chances",
         [](Options& o, const std::string& v) { return TakeNumber(v, o.Seed.emplace()); }},
        {"--size", "WxH", "size of the window",
         [](Options& o, const std::string& v) {
             const std::size_t by = v.find('x');
             return by != std::string::npos && TakeNumber(v.substr(0, by), o.Width) &&
                    TakeNumber(v.substr(by + 1), o.Height) && o.Width >= 320 && o.Height >= 180 && o.Width <= 7680 &&
                    o.Height <= 4320;
         }},
        {"--developer", "", "cheats and tuning panels",
         [](Options& o, const std::string&) { return TurnOn(o.Developer); }},
        {"--fullscreen", "", "fill the screen", [](Options& o, const std::string&) { return TurnOn(o.Fullscreen); }},
        {"--help", "", "this list", [](Options& o, const std::string&) { return TurnOn(o.Help); }},
    };
    return options;
}

}  // namespace

void Options::PrintHelp() {
    std::puts("Skidmoor: collect cars, build them, race them.\n\nOptions:");
    for (const Option& option : KnownOptions())
        std::printf("  %-22s %s\n", (std::string(option.Name) + " " + option.Value).c_str(), option.Help);
    if (!Commands().empty()) std::puts("\nInstead of the game:");
    for (const vexa::Command& command : Commands()) std::printf("  %-22s %s\n", command.Name, command.Help);
}

// Some options may only be given together with another one. Returns the rule that the parsed options break, as a
// sentence for the player, or null when they break none.
static const char* FindBrokenRule(const Options& parsed) {
    if (parsed.Connect.empty() != parsed.Certificate.empty()) return "--connect and --certificate belong together";
    if (!parsed.Password.empty() && parsed.Connect.empty()) return "--password belongs to --connect";
    const bool needsScript = !parsed.Listen.empty() || !parsed.Proofread.empty();
    if (needsScript && parsed.Script.empty()) return "--listen and --proofread belong to --script";
    return nullptr;
}

std::optional<Options> Options::Parse(const std::vector<std::string>& arguments) {
    Options parsed;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string& name = arguments[i];
        for (const vexa::Command& command : Commands()) {
            if (name != command.Name) continue;
            parsed.Command = name;
            parsed.Arguments.assign(arguments.begin() + static_cast<std::ptrdiff_t>(i) + 1, arguments.end());
            return parsed;
        }
        const Option* option = nullptr;
        for (const Option& known : KnownOptions())
            if (name == known.Name) option = &known;
        if (!option) {
            std::fprintf(stderr, "Unknown option %s. --help lists all.\n", name.c_str());
            return std::nullopt;
        }
        const bool takesValue = *option->Value;
        if (takesValue && i + 1 == arguments.size()) {
            std::fprintf(stderr, "%s needs %s\n", option->Name, option->Value);
            return std::nullopt;
        }
        if (takesValue) ++i;  // the value is the next argument
        const std::string value = takesValue ? arguments[i] : "";
        if (!option->Take(parsed, value)) {
            std::fprintf(stderr, "%s can't be %s\n", option->Name, value.c_str());
            return std::nullopt;
        }
    }
    if (const char* rule = FindBrokenRule(parsed)) {
        std::fprintf(stderr, "%s\n", rule);
        return std::nullopt;
    }
    return parsed;
}

}  // namespace vexa
