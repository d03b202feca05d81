#include "server/start/Options.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstdlib>

#include "engine/base/Files.h"

namespace server {

namespace {

struct Option {
    const char* Name;
    const char* Value;  // how the help names the value; empty for a switch
    const char* Help;
    bool (*Take)(Options&, const std::string&);  // stores the value; false when it isn't allowed
};

bool TakePort(const std::string& text, int& port) {
    const char* const end = text.data() + text.size();
    const auto read = std::from_chars(text.data(), end, port);
    // A relay also takes the next two ports.
    return read.ec == std::errc() && read.ptr == end && port > 0 && port < 65534;
}

bool TakeText(const std::string& text, std::string& to) {
    to = text;
    return !text.empty();
}

// True for a name that can stand in a certificate.
bool IsName(const std::string& text) {
    constexpr std::string_view letters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-.:";
    return !text.empty() && text.size() < 254 && text.find_first_not_of(letters) == std::string::npos;
}

const Option All[] = {
    {"--name", "NAME", "name or address at which players reach this machine from outside; may be given again",
     [](Options& o, const std::string& v) {
         o.Server.Names.push_back(v);
         return IsName(v);
     }},
    {"--listen", "ADDRESS", "listen only at this address of the machine",
     [](Options& o, const std::string& v) { return TakeText(v, o.Server.Address); }},
    {"--port", "N", "where games call (3000)",
     [](Options& o, const std::string& v) { return TakePort(v, o.Server.GamePort); }},
    {"--backend-port", "N", "for rankings and events (5000)",
     [](Options& o, const std::string& v) { return TakePort(v, o.Server.BackendPort); }},
    {"--relay-port", "N", "for online races, with the two ports behind it (6000)",
     [](Options& o, const std::string& v) { return TakePort(v, o.Server.RelayPort); }},
    {"--no-relay", "", "relays run elsewhere, or there are no online races",
     [](Options& o, const std::string&) {
         o.HasRelay = false;
         return true;
     }},
    {"--password", "TEXT", "let in only games that are started with it",
     [](Options& o, const std::string& v) { return TakeText(v, o.Server.LoginPassword); }},
    {"--copy-to", "DIR", "copy the server's folder, also while it runs, and end",
     [](Options& o, const std::string& v) { return TakeText(v, o.CopyTo); }},
    {"--content", "DIR", "read the game's content from another folder",
     [](Options&, const std::string& v) {
         engine::Files::SetContent(v);
         return !v.empty();
     }},
    {"--help", "", "this list",
     [](Options& o, const std::string&) {
         o.Help = true;
         return true;
     }},
};

// The server's folder when the command line names none.
std::filesystem::path UsualFolder() {
    const char *data = std::getenv("XDG_DATA_HOME"), *home = std::getenv("HOME");
    if (data && *data) return std::filesystem::path(data) / "skidmoor-server";
    return std::filesystem::path(home ? home : ".") / ".local/share/skidmoor-server";
}

}  // namespace

void Options::PrintHelp() {
    std::printf(
        "skidmoor-server [FOLDER] [OPTIONS]\nServes players on other machines. Keeps their records in FOLDER, or in "
        "%s.\n\nOptions:\n",
        UsualFolder().c_str());
    for (const Option& option : All)
        std::printf("  %-20s %s\n", (std::string(option.Name) + " " + option.Value).c_str(), option.Help);
}

std::optional<Options> Options::Parse(const std::vector<std::string>& arguments) {
    Options parsed;
    parsed.Server.Address = "0.0.0.0";
    // The machine's owner has opened certain ports to players. So the server may not choose other ports when those are
    // taken.
    parsed.Server.GamePortIsNamed = parsed.Server.BackendPortIsNamed = true;
    parsed.Server.SharesFolder = false;  // a second server on the same folder is an error
    const auto fail = [](const std::string& why) {
        std::fprintf(stderr, "%s. --help lists all options.\n", why.c_str());
        return std::nullopt;
    };
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string& name = arguments[i];
        if (!name.starts_with('-') && !name.empty() && parsed.Server.Folder.empty()) {
            parsed.Server.Folder = name;
            continue;
        }
        const auto option = std::ranges::find(All, name, &Option::Name);
        if (option == std::end(All)) return fail("Unknown option " + name);
        const bool takesValue = *option->Value;
        if (takesValue && i + 1 == arguments.size()) return fail(name + " needs " + option->Value);
        const std::string value = takesValue ? arguments[++i] : "";
        if (!option->Take(parsed, value)) return fail(name + " can't be " + value);
    }
    if (parsed.Server.Folder.empty()) parsed.Server.Folder = UsualFolder();
    return parsed;
}

}  // namespace server
