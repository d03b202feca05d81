#include "app/OwnServer.h"

#include "backend/Logins.h"
#include "backend/OrvelHTTPManager.h"
#include "engine/base/Files.h"
#include "player/saving/KeptRecord.h"
#include "server/http/Certificate.h"

namespace vexa {

OwnServer::OwnServer(std::filesystem::path folder, std::optional<Other> other)
    : _folder(std::move(folder)), _other(std::move(other)) {
    Bind(*this);
}

OwnServer::~OwnServer() = default;

// Tells `Logins` on which server the game plays.
static void NameServer(const std::filesystem::path& certificate, const std::string& address) {
    Logins::Server = server::Certificate::NameOfKey(certificate);
    Logins::Address = address;
}

// The built-in server has no lasting address, because its port may change. In place of one, the game uses the path from
// the player's folder to the server's folder. This path stays the same when both folders are moved together.
std::string OwnServer::Address() const {
    const auto whole = [](const std::filesystem::path& folder) {
        return std::filesystem::absolute(folder).lexically_normal();
    };
    return whole(_folder).lexically_relative(whole(Files::Data()));
}

server::Players::Owner OwnServer::Owner() const {
    const Logins::Login login = Logins::Here();
    std::string id = login.Id.empty() ? OrvelHTTPManager::PlayerId() : login.Id;
    if (id.empty()) id = KeptRecord::WhoPlayedHere();
    return {.Login = {id, login.Password},
            // A server whose folder lies outside of the player's may serve somebody else, too.
            .IsOwnFolder = !Address().starts_with("..")};
}

static void UseOther(const OwnServer::Other& other, EnvironmentSetting& settings) {
    settings.GameServerHost = settings.BackendHost = other.Host;
    settings.GameServerPort = other.Port;  // once connected, this server tells the BackendPort
    settings.GameServerCertificate = other.Certificate;
    settings.GameServerLoginPassword = other.Password;
    settings.BackendIsHttps = true;
}

void OwnServer::Start(const EnvironmentSetting& settings) {
    NameServer(_folder / "certificate.pem", Address());  // Owner needs the login that was kept for this server
    _server = std::make_unique<server::LocalServer>(server::LocalServer::Settings{
        .Folder = _folder,
        .Address = settings.GameServerHost,
        .GamePort = settings.GameServerPort,
        .BackendPort = settings.BackendPort,
        .LoginPassword = settings.GameServerLoginPassword,
        .Owner = Owner(),
    });
}

void OwnServer::UseIt(EnvironmentSetting& settings) const {
    settings.GameServerPort = _server->GamePort();
    settings.BackendPort = _server->BackendPort();
    settings.BackendIsHttps = true;
    OrvelHTTPManager::TrustedCertificate = _server->CertificateFile();
    NameServer(_server->CertificateFile(), Address());  // again: a server that is new has only now made its certificate
    if (const auto renewed = _server->TakeRenewedLogin()) {
        LogWarning("The player's login was lost; his own server gave him a new one");
        Logins::Use(renewed->Id, renewed->Password);
    }
}

// True once there is nothing to wait for: the server runs or has failed, or the game plays on another one.
bool OwnServer::GoOnStarting() {
    EnvironmentSetting& settings = EnvironmentSettings::Active();
    if (_other) UseOther(*_other, settings);
    const bool isAnotherNamed =
        !settings.GameServerCertificate.empty() || settings.GameServerHost != EnvironmentSetting().GameServerHost;
    // When the settings name another server, the game plays there, and doesn't start the built-in one. But the settings
    // come with a scene. When a script plays, or the game has no window, the built-in server starts before that scene
    // is loaded. Then the game stays on the built-in server.
    if (!_server && isAnotherNamed) {
        OrvelHTTPManager::TrustedCertificate = settings.GameServerCertificate;
        NameServer(settings.GameServerCertificate,
                   settings.GameServerHost + ":" + std::to_string(settings.GameServerPort));
        return true;
    }
    if (!_server) Start(settings);
    if (_server->HasFailed()) return true;
    if (!_server->IsReady()) return false;
    UseIt(settings);
    return true;
}

std::string OwnServer::Trouble() const { return _server && _server->HasFailed() ? _server->Trouble() : ""; }

}  // namespace vexa
