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
#include "server/Clock.h"
#include "server/calls/GameServer.h"
#include "server/http/Door.h"
#include "server/http/Listener.h"
#include "server/second/SecondBackend.h"

namespace server {

static constexpr const char* PortsFile = "ports.json";
static constexpr std::chrono::milliseconds ShortestWait(20);

// The lock of a server's folder. The process that serves the folder holds it, and the system frees it however that
// process ends.
class FolderLock {
public:
    // Takes the lock, unless another process holds it.
    explicit FolderLock(const std::filesystem::path& folder)
        : _file(open((folder / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)), _held(_file >= 0 && Take()) {}
    ~FolderLock() {
        if (_file >= 0) close(_file);
    }
    FolderLock(const FolderLock&) = delete;
    bool CanBeUsed() const { return _file >= 0; }  // false when the file of the lock can't be opened
    bool IsHeld() const { return _held; }          // by this process

private:
    bool Take() const {
        if (flock(_file, LOCK_EX | LOCK_NB) == 0) return true;
        const bool isHeldByAnother = errno == EWOULDBLOCK;
        return !isHeldByAnother;  // any other error means that the file system knows no locks: then the folder is free
    }

    int _file;
    bool _held;
};

LocalServer::LocalServer(Settings settings) : _settings(std::move(settings)) {
    _thread = std::thread([this] { Run(); });
}

LocalServer::~LocalServer() {
    {
        const std::lock_guard lock(_waitLock);
        _ending = true;
    }
    _ends.notify_all();
    _thread.join();
}

std::filesystem::path LocalServer::CertificateFile() const { return _settings.Folder / "certificate.pem"; }

void LocalServer::Wait(std::chrono::milliseconds time) {
    std::unique_lock lock(_waitLock);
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
            // Another process serves the folder. While it starts, `PortsFile` still names the ports of an earlier run.
            // So this process isn't ready before the other server has answered at its port once.
            const bool hasPorts = ReadPorts();
            _ready = hasPorts && (_ready || Answers(_gamePort));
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
    const std::lock_guard lock(_loginLock);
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

// Opens the listener at `port`, or at any free port when another program holds that one. With `onlyThere`, no other
// port will do. Returns the port at which the listener is open; throws when there is none.
static int Open(Listener& listener, const std::string& address, int port, bool onlyThere) {
    if (onlyThere) {
        const std::string whyNot = DoorTrouble(address, port);  // empty when the port can be opened
        if (!whyNot.empty()) throw std::runtime_error(whyNot);
    }
    const int opened = listener.Start(address, port);
    if (!opened || (onlyThere && opened != port))
        throw std::runtime_error("Nobody can listen at port " + std::to_string(port) + " of " + address + ".");
    return opened;
}

void LocalServer::Serve() {
    _ready = false;
    // Clients that already talk to this folder's server expect it at the same ports.
    const bool hadPorts = ReadPorts();
    if (!hadPorts || _settings.GamePortIsNamed) _gamePort = _settings.GamePort;
    if (!hadPorts || _settings.BackendPortIsNamed) _backendPort = _settings.BackendPort;
    ClockWatch clock;  // begins before anything reads the clock
    const Certificate certificate = Certificate::In(_settings.Folder, _settings.Names);
    GameServer game(_settings.Folder, _settings.LoginPassword);
    if (_settings.Owner) {
        // The player who has started this server gets a new login if his old one no longer opens his record.
        const std::lock_guard lock(_loginLock);
        _renewedLogin = game.RenewLogin(*_settings.Owner);
    }
    // Called before each answer. When the machine's clock was set, undoes what the wrong clock has done.
    const auto followClock = [&clock, &game] {
        if (clock.HasJumped()) game.FollowClock();
    };
    AnalyticsLog analytics(_settings.Folder);
    Listener gameListener(
        [&game, &analytics, &followClock, this](const HttpCall& call) -> HttpReply {
            followClock();
            if (call.Path == vexa::Endpoints::GAME_EVENTS)
                return {analytics.Take(call.Body, call.Address) ? 200 : 400, "{}"};
            if (call.Path == vexa::Endpoints::TEST_CONNECTION) return game.Handshake(_backendPort);
            if (call.Path == vexa::Endpoints::DEV_CONFIG) return game.DeveloperValues();
            return game.Handle(call.Path, call.Token, call.Body, call.Address);
        },
        &certificate);
    SecondBackend backend(_settings.Folder, game.People(), game.Players(), game.Teams(), _settings.RelayPort);
    Listener backendListener(
        [&backend, &followClock](const HttpCall& call) {
            followClock();
            return backend.Handle(call);
        },
        &certificate);
    // The second backend's port is opened first, because `gameListener` tells it to each game that connects.
    _backendPort = Open(backendListener, _settings.Address, _backendPort, _settings.BackendPortIsNamed);
    _gamePort = Open(gameListener, _settings.Address, _gamePort, _settings.GamePortIsNamed);
    const Json ports = Json::Object({{"Game", _gamePort.load()}, {"Backend", _backendPort.load()}});
    engine::Files::Write(_settings.Folder / PortsFile, ports.Text());
    _ready = true;
    while (!_ending) {
        game.Tidy();
        game.KeepCopy();  // a copy of all records, in case they get damaged
        Wait(std::max<std::chrono::milliseconds>(_settings.CopyEvery, ShortestWait));
    }
    _ready = false;
    game.KeepCopy();
}

}  // namespace server
