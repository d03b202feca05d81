#include <sys/resource.h>

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <thread>
#include <vector>

#include "benches/Bench.h"
#include "engine/base/Files.h"
#include "protocol/relay/Asio.h"
#include "server/http/OpenFiles.h"
#include "server/start/LocalServer.h"

#include <asio/ssl.hpp>  // only after Asio.h, which prepares asio

namespace {

// Processor time that this program has used so far, its server included.
double ProcessorSeconds() {
    rusage used{};
    getrusage(RUSAGE_SELF, &used);
    const auto seconds = [](const timeval& time) {
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_usec) / 1e6;
    };
    return seconds(used.ru_utime) + seconds(used.ru_stime);
}

// How much of one core the server takes, in percent, while players are connected who do nothing.
double IdlePercent() {
    constexpr int players = 500, seconds = 5;
    server::AskForOpenFiles();
    const std::filesystem::path folder = engine::Files::Data() / "idle";
    double percent = 0;
    {
        const server::LocalServer server({.Folder = folder, .GamePort = 0, .BackendPort = 0});
        while (!server.IsReady()) std::this_thread::yield();
        asio::io_context context;
        asio::ssl::context cipher(asio::ssl::context::tls_client);
        std::vector<std::unique_ptr<asio::ssl::stream<asio::ip::tcp::socket>>> idle;
        for (int i = 0; i < players; ++i) {
            auto& line =
                *idle.emplace_back(std::make_unique<asio::ssl::stream<asio::ip::tcp::socket>>(context, cipher));
            line.next_layer().connect(
                {asio::ip::make_address("127.0.0.1"), static_cast<unsigned short>(server.GamePort())});
            line.handshake(asio::ssl::stream_base::client);
            asio::write(line, asio::buffer(std::string("GET /test HTTP/1.1\r\nHost: x\r\n\r\n")));
            char answer[1000];
            line.read_some(asio::buffer(answer));
        }
        const double before = ProcessorSeconds();
        std::this_thread::sleep_for(std::chrono::seconds(seconds));
        percent = (ProcessorSeconds() - before) / seconds * 100;
    }
    std::filesystem::remove_all(folder);
    return percent;
}

// A hostile guest does all the harm to a server that he can, for a minute. If that can't be measured, each figure is
// 1e9, which misses its goal.
struct Siege {
    double ServerMegabytes = 1e9;  // the most memory of the server
    double Megabytes = 1e9;        // the same, together with its relay
    double SlowestLogin = 1e9;     // seconds that another player's slowest login takes meanwhile
};

const Siege& HostileMinute() {
    static const Siege siege = [] {
        const std::string build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        FILE* tool = popen(("tools/besiege " + build + " 60").c_str(), "r");
        Siege told;
        const bool isTold =
            tool && std::fscanf(tool, "%lf %lf %lf", &told.ServerMegabytes, &told.Megabytes, &told.SlowestLogin) == 3;
        return tool && pclose(tool) == 0 && isTold ? told : Siege();
    }();
    return siege;
}

const Bench idle("idle-connections-cpu-percent", "%", "<=3", &IdlePercent);
// These three figures share a process, so that they come from one siege.
const Bench server("hostile-minute-mb", "MB", "<=300", [] { return HostileMinute().ServerMegabytes; },
                   {.SharedProcess = "siege"});
const Bench both("hostile-minute-with-relay-mb", "MB", "<=500", [] { return HostileMinute().Megabytes; },
                 {.SharedProcess = "siege"});
const Bench login("hostile-minute-login-s", "s", "<=1", [] { return HostileMinute().SlowestLogin; },
                  {.SharedProcess = "siege"});

}  // namespace
