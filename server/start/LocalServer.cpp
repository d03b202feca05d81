#include "server/start/LocalServer.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <system_error>
#include <utility>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "protocol/Endpoints.h"
#include "protocol/relay/Asio.h"
#include "server/AnalyticsLog.h"
#include "server/calls/GameServer.h"
#include "server/http/Door.h"
#include "server/http/Listener.h"
#include "server/second/SecondBackend.h"

namespace server {

static constexpr const char* PortsFile = "ports.json";
static constexpr std::chrono::milliseconds ShortestWait(20);

// The lock of a server's folder, held by the process that serves; the system frees it however that process ends.
class FolderLock {
public:
    explicit FolderLock(const std::filesystem::path& folder)
        : _file(open((folder / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)),
          // Where the file system knows no locks, the folder counts as free.
          _held(_file >= 0 && (flock(_file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK)) {}
    ~FolderLock() {
        if (_file >= 0) close(_file);
    }
    FolderLock(const FolderLock&) = delete;
    bool CanBeUsed() const { return _file >= 0; }
    bool IsHeld() const { return _held; }

private:
    int _file;
    bool _held;
};

LocalServer::LocalServer(Settings settings) : _settings(std::move(settings)) {
    _thread = std::thread([this] { Run(); });
}

LocalServer::~LocalServer() {
    {
        const std::lock_guard lock(_resting);
        _ending = true;
    }
    _ends.notify_all();
    _thread.join();
}

std::filesystem::path LocalServer::CertificateFile() const { return _settings.Folder / "certificate.pem"; }

void LocalServer::Wait(std::chrono::milliseconds time) {
    std::unique_lock lock(_resting);
    _ends.wait_for(lock, time, [this] { return _ending.load(); });
}

// Why the server can't start, in words for the person who runs it.
static std::string ReasonOf(const std::exception& failure, const std::filesystem::path& folder) {
    constexpr std::uintmax_t leastRoom = 1 << 20;  // bytes for the certificate, the records' log and their copy
    std::error_code error;
    const std::filesystem::space_info disk = std::filesystem::space(folder, error);
    if (!error && disk.available < leastRoom)
        return "The disk of " + folder.string() + " is full. Nothing is lost: make some room, then start again.";
    const bool isOfFiles = dynamic_cast<const DatabaseFailure*>(&failure) ||
                           dynamic_cast<const std::filesystem::filesystem_error*>(&failure);
    if (!isOfFiles) return failure.what();
    return "The files in " + folder.string() +
           " can't be read or written. They may belong to another user of this computer, or their disk may be failing.";
}

static bool Answers(int port) {
    asio::io_context context;
    asio::ip::tcp::socket line(context);
    asio::error_code failure;
    line.connect({asio::ip::address_v4::loopback(), static_cast<unsigned short>(port)}, failure);
    return !failure;
}

void LocalServer::Run() {
    std::error_code ignored;
    std::filesystem::create_directories(_settings.Folder, ignored);
    while (!_ending) {
        const FolderLock lock(_settings.Folder);
        if (!lock.CanBeUsed())
            return Fail(_settings.Folder.string() + " can't be used: " + std::generic_category().message(errno));
        if (!lock.IsHeld() && !_settings.SharesFolder)
            return Fail("Another server or game already uses " + _settings.Folder.string() + ": end that first.");
        if (!lock.IsHeld()) {
            // While the other server starts, `PortsFile` still names the ports of an earlier run.
            _ready = ReadPorts() && (_ready || Answers(_gamePort));
            Wait(ShortestWait);
            continue;
        }
        try {
            Serve();
        } catch (const std::exception& failure) {
            const std::string reason = ReasonOf(failure, _settings.Folder);
            if (reason != failure.what()) engine::LogWarning(failure.what());
            return Fail(reason);
        }
    }
}

void LocalServer::Fail(const std::string& why) {
    engine::LogError("The server can't run. " + why);
    _trouble = why;
    _ready = false;
    _failed = true;
}

std::optional<PlayerKeys::Key> LocalServer::TakeRenewedLogin() {
    const std::lock_guard lock(_renewing);
    return std::exchange(_renewedLogin, std::nullopt);
}

bool LocalServer::ReadPorts() {
    const auto text = engine::Files::Read(_settings.Folder / PortsFile);
    const Json ports = text ? engine::ParseJson(*text).Value : Json();
    const std::int64_t game = ports["Game"].AsInt(), backend = ports["Backend"].AsInt();
    const auto isPort = [](std::int64_t port) { return port > 0 && port < 65536; };
    if (!isPort(game) || !isPort(backend)) return false;
    _gamePort = static_cast<int>(game);
    _backendPort = static_cast<int>(backend);
    return true;
}

static int Open(Listener& listener, const std::string& address, int port, bool isNamed) {
    if (const std::string trouble = isNamed ? DoorTrouble(address, port) : ""; !trouble.empty())
        throw std::runtime_error(trouble);
    const int opened = listener.Start(address, port);
    if (!opened || (isNamed && opened != port))
        throw std::runtime_error("Nobody can listen at port " + std::to_string(port) + " of " + address + ".");
    return opened;
}

void LocalServer::Serve() {
    _ready = false;
    // Clients that already talk to this folder's server expect it at the same ports.
    const bool hadPorts = ReadPorts();
    if (!hadPorts || _settings.GamePortIsNamed) _gamePort = _settings.GamePort;
    if (!hadPorts || _settings.BackendPortIsNamed) _backendPort = _settings.BackendPort;
    const Certificate certificate = Certificate::In(_settings.Folder, _settings.Names);
    GameServer game(_settings.Folder, _settings.LoginPassword);
    if (_settings.Owner) {  // the player who starts the server; perhaps his old login no longer opens his record
        const std::lock_guard lock(_renewing);
        _renewedLogin = game.RenewLogin(*_settings.Owner);
    }
    AnalyticsLog analytics(_settings.Folder);
    Listener gameListener(
        [&game, &analytics, this](const HttpCall& call) -> HttpReply {
            if (call.Path == vexa::Endpoints::GAME_EVENTS)
                return {analytics.Take(call.Body, call.Address) ? 200 : 400, "{}"};
            if (call.Path == vexa::Endpoints::TEST_CONNECTION) return game.Handshake(_backendPort);
            if (call.Path == vexa::Endpoints::DEV_CONFIG) return game.DeveloperValues();
            return game.Handle(call.Path, call.Token, call.Body, call.Address);
        },
        &certificate);
    SecondBackend backend(_settings.Folder, game.People(), game.Players(), game.Teams(), _settings.RelayPort);
    Listener backendListener([&backend](const HttpCall& call) { return backend.Handle(call); }, &certificate);
    _gamePort = Open(gameListener, _settings.Address, _gamePort, _settings.GamePortIsNamed);
    _backendPort = Open(backendListener, _settings.Address, _backendPort, _settings.BackendPortIsNamed);
    const Json ports = Json::Object({{"Game", _gamePort.load()}, {"Backend", _backendPort.load()}});
    engine::Files::Write(_settings.Folder / PortsFile, ports.Text());
    _ready = true;
    while (!_ending) {
        game.Tidy();
        game.KeepCopy();
        Wait(std::max<std::chrono::milliseconds>(_settings.CopyEvery, ShortestWait));
    }
    _ready = false;
    game.KeepCopy();
}

}  // namespace server
