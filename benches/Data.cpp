#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <thread>

#include "app/Boot.h"
#include "app/OwnServer.h"
#include "backend/ServerAPI.h"
#include "benches/Bench.h"
#include "core/flow/MainController.h"
#include "core/values/Gval.h"
#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/base/Preferences.h"
#include "engine/net/Http.h"
#include "player/record/PlayerDataParser.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"
#include "server/start/LocalServer.h"

using namespace vexa;
using Clock = std::chrono::steady_clock;

namespace {

struct Folder {
    const std::filesystem::path Path =
        std::filesystem::temp_directory_path() / ("skidmoor-bench-" + std::to_string(getpid()));
    ~Folder() { std::filesystem::remove_all(Path); }
};

// How many milliseconds pass from the login until the menu is open, for a player whom the server knows. The game's
// clock is driven by hand, so that nothing waits for the end of an animation.
double LogIn() {
    const Folder folder;
    Files::SetData(folder.Path / "player");
    Preferences::Reload();
    // To a player without an id, the game would show its terms of service first.
    Preferences::Set(OrvelHTTPManager::PLAYERID, "nobody yet");
    Application::SetHeadless(true);
    Time::DriveByHand(Time::UnixNow());
    ConnectRooms();
    const OwnServer server(folder.Path / "server");
    World& world = World::Instance();

    // A new player would go to his first cup, not to the menu. So this one is marked as having finished it.
    world.LoadScene(std::string(Gval::MainSceneName));
    while (!PlayerData::Self) world.Frame(1 / 60.0f);
    StatsManager::Instance().Complete(StatIds::TUTORIAL_CUP_COMPLETE);
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    world.Clear();
    PlayerData::Self.reset();

    Clock::time_point loginBegan;  // the game logs in as soon as it is connected
    const int listener = OrvelHTTPManager::OnConnectedEvent.Add([&](bool) { loginBegan = Clock::now(); });
    world.LoadScene(std::string(Gval::MainSceneName));
    while (world.SceneName() != Gval::MenuSceneName) world.Frame(1 / 60.0f);
    world.Frame(1 / 60.0f);  // the menu's first frame: a scene is loaded at the end of a frame
    const double milliseconds = std::chrono::duration<double, std::milli>(Clock::now() - loginBegan).count();
    OrvelHTTPManager::OnConnectedEvent.Remove(listener);
    world.Clear();
    PlayerData::Self.reset();
    return milliseconds;
}

// Players who save their whole record again and again.
class Savers {
public:
    static constexpr int Count = 200;

    Savers() : _server({.Folder = _folder.Path, .GamePort = 0, .BackendPort = 0}) {
        while (!_server.IsReady()) std::this_thread::yield();
        const auto record = PlayerDataService::ReadTemplate("catalog/new-player.json");
        constexpr const char* newPlayer = R"({"D":{"_id":null,"PPW":null,"PW":""}})";  // has no id and no password yet
        _players.resize(Count);
        for (Player& player : _players) {
            player.Record = PlayerDataParser().CompressPlayerData(*record);
            Post(player, ServerAPI::LOGIN, newPlayer, [&player](const Json& answer) {
                player.Record.Id = answer["_id"].AsString();
                player.Token = answer["AD"]["T"].AsString();
            });
        }
        WaitForAll();
    }

    // How many saves the server takes in a second, when every player saves again as soon as his last save was answered.
    double Rate() {
        const auto start = Clock::now();
        int saves = 0;
        while (Clock::now() - start < std::chrono::seconds(3)) {
            for (Player& player : _players)
                if (!player.Busy) {
                    Save(player);
                    ++saves;
                }
            Http::Deliver();
            std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
        WaitForAll();
        const double seconds = std::chrono::duration<double>(Clock::now() - start).count();
        return NothingLost() ? saves / seconds : 0;
    }

    // Each player saves once a second. Returns the milliseconds that 99 % of the saves don't exceed.
    double SlowestHundredth() {
        _milliseconds.clear();
        const auto start = Clock::now();
        for (int i = 0; i < 5 * Count; ++i) {
            Player& player = _players[static_cast<std::size_t>(i % Count)];
            while (player.Busy || Clock::now() < start + std::chrono::microseconds(1000000LL * i / Count)) {
                Http::Deliver();
                std::this_thread::sleep_for(std::chrono::microseconds(100));
            }
            Save(player);
        }
        WaitForAll();
        std::ranges::sort(_milliseconds);
        return NothingLost() ? _milliseconds[_milliseconds.size() * 99 / 100] : 1e9;
    }

private:
    struct Player {
        PlayerDTO Record;
        std::string Token;
        int Saves = 0;  // also written into the record, as its experience: so NothingLost can find a lost save
        int Busy = 0;   // calls without an answer yet
    };

    void Post(Player& player, const char* path, std::string body, std::function<void(const Json&)> answered) {
        ++player.Busy;
        HttpRequest request;
        request.Url = "https://127.0.0.1:" + std::to_string(_server.GamePort()) + path;
        request.Method = "POST";
        request.Headers = {{"x-access-token", player.Token}};
        request.TrustedCertificate = _server.CertificateFile();
        request.Body = std::move(body);
        Http::Send(std::move(request), [&player, answered = std::move(answered)](const HttpAnswer& answer) {
            --player.Busy;
            if (!answer.IsSuccess()) std::fprintf(stderr, "%d %s\n", answer.Status, answer.Message.c_str());
            answered(ParseJson(answer.Body).Value);
        });
    }

    void Save(Player& player) {
        player.Record.Progression->Experience = ++player.Saves;
        const auto sent = Clock::now();
        Post(player, ServerAPI::SYNC_PLAYER, Json::Object({{"D", ToJson(player.Record, JsonStyle::Wire)}}).Text(),
             [this, sent](const Json&) {
                 _milliseconds.push_back(std::chrono::duration<double, std::milli>(Clock::now() - sent).count());
             });
    }

    void WaitForAll() {
        while (std::ranges::any_of(_players, [](const Player& player) { return player.Busy > 0; })) {
            Http::Deliver();
            std::this_thread::sleep_for(std::chrono::microseconds(100));
        }
    }

    bool NothingLost() {
        int lost = 0;
        for (Player& player : _players)
            Post(player, ServerAPI::GET_PLAYER, R"({"D":{}})",
                 [&](const Json& record) { lost += record["P"]["E"].AsInt() != player.Saves; });
        WaitForAll();
        if (lost > 0) std::fprintf(stderr, "%d players lost a save\n", lost);
        return lost == 0;
    }

    const Folder _folder;
    server::LocalServer _server;
    std::vector<Player> _players;
    std::vector<double> _milliseconds;
};

const Bench login("login-ms", "ms", "<300", [] { return MedianOf(3, LogIn); });
const Bench saves("server-saves-per-s", "1/s", ">200", [] { return Savers().Rate(); });
const Bench slowest("server-save-p99-ms", "ms", "<100", [] { return Savers().SlowestHundredth(); });

}  // namespace
