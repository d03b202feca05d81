#include <charconv>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <string>
#include <thread>

#include "engine/base/Files.h"
#include "server/start/LocalServer.h"

static volatile std::sig_atomic_t ending = 0;

static bool TakePort(const char* text, int& port) {
    const char* const end = text + std::strlen(text);
    const auto read = std::from_chars(text, end, port);
    return read.ec == std::errc() && read.ptr == end && port > 0 && port < 65536;
}

static int Help() {
    std::puts(
        "skidmoor-server FOLDER [--host ADDRESS] [--port N] [--backend-port N] [--password TEXT] [--content DIR]\n"
        "Keeps the players' records in FOLDER. ADDRESS is the one at which players reach this machine. They need\n"
        "certificate.pem from FOLDER:\n\n"
        "    ./play --connect ADDRESS:PORT --certificate certificate.pem [--password TEXT]");
    return 2;
}

int main(int count, char** arguments) {
    server::LocalServer::Settings settings;
    for (int i = 1; i < count; ++i) {
        const std::string argument = arguments[i];
        const bool hasValue = i + 1 < count;
        if (argument == "--host" && hasValue)
            settings.Host = arguments[++i];
        else if (argument == "--port" && hasValue && TakePort(arguments[i + 1], settings.GamePort))
            settings.GamePortIsNamed = ++i;
        else if (argument == "--backend-port" && hasValue && TakePort(arguments[i + 1], settings.BackendPort))
            settings.BackendPortIsNamed = ++i;
        else if (argument == "--password" && hasValue)
            settings.LoginPassword = arguments[++i];
        else if (argument == "--content" && hasValue)
            engine::Files::SetContent(arguments[++i]);
        else if (!argument.starts_with("-") && settings.Folder.empty())
            settings.Folder = argument;
        else
            return Help();
    }
    if (settings.Folder.empty()) return Help();
    if (engine::Files::List("tracks").empty()) {
        std::fputs("The game's content isn't here: name its folder with --content\n", stderr);
        return 1;
    }

    for (const int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { ending = 1; });
    const server::LocalServer server(settings);
    bool told = false;
    while (!ending && !server.HasFailed()) {
        if (!told && server.IsReady()) {
            std::printf("https://%s:%d and https://%s:%d\n", settings.Host.c_str(), server.GamePort(),
                        settings.Host.c_str(), server.BackendPort());
            std::fflush(stdout);
            told = true;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    return server.HasFailed();
}
