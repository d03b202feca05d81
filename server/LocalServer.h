#pragma once

#include <atomic>
#include <chrono>
#include <filesystem>
#include <mutex>
#include <string>
#include <thread>

namespace server {

// The servers that the game needs, on this machine. Several processes can name the same folder: one of them
// serves, the others use it, and when it ends or is killed the next one takes over with the same records.
class LocalServer {
public:
    struct Settings {
        std::filesystem::path Folder;
        std::string Host = "127.0.0.1";
        int GamePort = 3000;
        int BackendPort = 5000;
        std::string LoginPassword;
        std::string LostLogin;  // a player who owns this folder, and has no password any more
        std::chrono::seconds CopyEvery = std::chrono::hours(1);  // the records, should they get damaged
    };

    // Returns at once; everything happens on a thread.
    explicit LocalServer(Settings settings);
    ~LocalServer();

    // The ports and the certificate are known, and somebody listens.
    bool IsReady() const { return _ready; }
    // It never will be.
    bool HasFailed() const { return _failed; }
    // Why it has failed.
    const std::string& Trouble() const { return _trouble; }
    // Once: the new password for LostLogin, when he is the folder's only player and this process serves it.
    std::string TakeRenewedPassword();
    int GamePort() const { return _gamePort; }
    int BackendPort() const { return _backendPort; }
    std::filesystem::path CertificateFile() const;

private:
    void Run();
    void Serve();
    bool ReadPorts();
    void Wait();
    void Fail(const std::string& why);

    const Settings _settings;
    std::atomic<bool> _ready = false, _failed = false, _ending = false;
    std::atomic<int> _gamePort = 0, _backendPort = 0;
    std::string _trouble;  // written before _failed
    std::mutex _renewing;
    std::string _renewedPassword;
    std::thread _thread;
};

}  // namespace server
