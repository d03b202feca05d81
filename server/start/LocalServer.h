#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <filesystem>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "server/Players.h"

namespace server {

// The servers that the game needs, on this machine. Several processes can name the same folder. Then one of them runs
// the servers, and the others use them. When that process ends or is killed, another one takes over with the same
// records.
class LocalServer {
public:
    struct Settings {
        std::filesystem::path Folder;
        std::string Address = "127.0.0.1";  // where it listens
        std::vector<std::string> Names;     // further names or addresses at which games reach it, for its certificate
        // The port for the folder's first start. Later, the server tries the port that it had the last time. If the
        // port is taken, the server uses any free one.
        int GamePort = 3000;
        bool GamePortIsNamed = false;  // true: at every start, the server uses exactly `GamePort`, or fails
        int BackendPort = 5000;        // as `GamePort`
        bool BackendPortIsNamed = false;
        int RelayPort = 6000;  // where games are told to find the relay; this class doesn't start it
        // When false, the server fails if another process already serves the folder.
        bool SharesFolder = true;
        std::string LoginPassword;            // that each game must know; empty for none
        std::optional<Players::Owner> Owner;  // the player who starts it
        // How often the records are copied, in case they get damaged.
        std::chrono::seconds CopyEvery = std::chrono::hours(1);
    };

    // Returns at once; everything happens on a thread.
    explicit LocalServer(Settings settings);
    ~LocalServer();

    // True while a server answers for the folder, in this process or in another one. Its ports and its certificate are
    // known then.
    bool IsReady() const { return _ready; }
    // True when the server will never be ready.
    bool HasFailed() const { return _failed; }
    // Why the server has failed.
    const std::string& Trouble() const { return _trouble; }
    // The new login that the owner gets when his old one no longer opens his record. It is returned only once.
    std::optional<PlayerKeys::Key> TakeRenewedLogin();
    int GamePort() const { return _gamePort; }
    int BackendPort() const { return _backendPort; }
    std::filesystem::path CertificateFile() const;

private:
    // Serves the folder on the thread. While another process serves it, waits for that process to end.
    void Run();
    void Serve();
    // Reads the server's ports from the folder: those that it uses now, or used the last time. False when the folder
    // doesn't tell them.
    bool ReadPorts();
    // Returns when `time` has passed, or when the server is to end.
    void Wait(std::chrono::milliseconds time);
    void Fail(const std::string& why);

    const Settings _settings;
    std::atomic<bool> _ready = false, _failed = false, _ending = false;
    std::atomic<int> _gamePort = 0, _backendPort = 0;
    std::string _trouble;  // may be read once `_failed` is true: it is written before
    std::mutex _waitLock;  // with `_ends`, wakes Wait when the server is to end
    std::condition_variable _ends;
    std::mutex _loginLock;  // held while `_renewedLogin` is read or written
    std::optional<PlayerKeys::Key> _renewedLogin;
    std::thread _thread;
};

}  // namespace server
