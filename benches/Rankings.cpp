#include <algorithm>
#include <chrono>
#include <filesystem>
#include <optional>
#include <thread>

#include "app/Boot.h"
#include "backend/OrvelHTTPManager.h"
#include "benches/Bench.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/ui/ScrollView.h"
#include "reports/GuestRace.h"
#include "server/Database.h"
#include "server/start/LocalServer.h"
#include "social/list/UIListScroller.h"
#include "social/rankings/LeaderboardController.h"

namespace vexa {

namespace {

// The rankings page, with a server on which ten thousand others play.
class Ranking {
public:
    static constexpr int Players = 10000;

    Ranking() {
        _server.emplace(server::LocalServer::Settings{.Folder = _folder, .GamePort = 0, .BackendPort = 0});
        OpenUnseenWindow();
        Time::DriveByHand(Time::UnixNow());
        World::Instance().Clear();
        ConnectRooms();
        GuestRace::SignIn();
        while (!_server->IsReady()) std::this_thread::yield();
        server::Database(_folder / "rankings.sqlite")
            .Run("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < " + std::to_string(Players) +
                 ") INSERT INTO users (id, account, password, name, country, avatar, trophies) SELECT 2000 + i, 'a' || "
                 "i, '', 'Driver ' || i, 'FI', 'UI_sprite_avatar_default_3', i * 7 % 5000 FROM n");
        EnvironmentSetting& settings = EnvironmentSettings::Active();
        settings.BackendPort = _server->BackendPort();
        settings.BackendIsHttps = true;
        OrvelHTTPManager::TrustedCertificate = _server->CertificateFile();
        LogInToGameServer();
        auto& backend = Object::Create("Backend").Add<Backend>();
        Object& page = *Instantiate("widgets/events/rankings");
        page.Find("View")->SetActive(true);
        _list = page.GetInChildren<LeaderboardController>(InactiveToo);
        while (!backend.HasLoggedIn) DrawFrame();  // it logs in by itself
        // Further requests follow the login. They must be over before anything is measured.
        for (int i = 0; i < 100 || backend.IsRequesting(); ++i) DrawFrame();
    }
    ~Ranking() {
        World::Instance().Clear();
        _server.reset();
        std::filesystem::remove_all(_folder);
    }

    // How many milliseconds pass from the touch that opens the page to the frame that shows the list.
    double Open() {
        const Ref<UIListScroller> rows = _list->List;
        _list->Owner().SetActive(false);
        rows->SetItems(UIListScroller::Items());
        const double seconds = SecondsOf([&] {
            _list->Owner().SetActive(true);
            while (rows->Data().empty()) DrawFrame();
            DrawFrame();
        });
        const bool isComplete = static_cast<int>(rows->Data().size()) >= Players;
        return isComplete ? seconds * 1000 : 1e9;
    }

    // Scrolls from the top of the list to its end. Returns the milliseconds that 95 % of the frames don't exceed.
    double Scroll() {
        Open();
        auto& view = *_list->List->Owner().Get<ScrollView>();
        view.ScrollToTop();
        DrawFrame();
        view.ScrollToBottom(/*seconds=*/3);
        std::vector<double> frames;
        constexpr int UntilItRests = 190;  // frames: a little more than 3 seconds
        for (int i = 0; i < UntilItRests; ++i) frames.push_back(DrawFrame());
        std::ranges::sort(frames);
        return frames[frames.size() * 95 / 100];
    }

private:
    // Logs in without an id, so the server makes a new player. With his token, `Backend` logs in to the server of the
    // rankings.
    void LogInToGameServer() {
        HttpRequest login;
        login.Url = "https://127.0.0.1:" + std::to_string(_server->GamePort()) + Endpoints::LOGIN;
        login.Method = "POST";
        login.Body = R"({"D":{"_id":"","PPW":"","PW":""}})";
        login.TrustedCertificate = OrvelHTTPManager::TrustedCertificate;
        Http::Send(std::move(login), [](const HttpAnswer& answer) {
            const Json record = ParseJson(answer.Body).Value;
            PlayerData::Self->Profile.Id = record["_id"].AsString();
            OrvelHTTPManager::AuthenticationToken = record["AD"]["T"].AsString();
        });
        Http::WaitForAll(10);
        Http::Deliver();
    }

    const std::filesystem::path _folder =
        std::filesystem::temp_directory_path() / ("skidmoor-ranking-" + std::to_string(getpid()));
    std::optional<server::LocalServer> _server;
    Ref<LeaderboardController> _list;
};

const Bench opening("ranking-opening-ms", "ms", "<100", [] {
    Ranking ranking;
    return MedianOf(5, [&] { return ranking.Open(); });
});
const Bench scrolling("ranking-scroll-p95-ms", "ms", "<16.7", [] { return Ranking().Scroll(); });

}  // namespace

}  // namespace vexa
