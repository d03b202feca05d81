#include "app/OwnServer.h"

#include "backend/Logins.h"
#include "backend/OrvelHTTPManager.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/base/Preferences.h"
#include "server/Certificate.h"
#include "server/LocalServer.h"

namespace vexa {

OwnServer::OwnServer(std::filesystem::path folder, std::optional<Other> other)
    : _folder(std::move(folder)), _other(std::move(other)) {
    Bind(*this);
}

OwnServer::~OwnServer() = default;

// Who has played here before, and can't say so any more: the file with his id or with his password is lost. A new
// player has neither, and leaves no damaged file: his server may be one on which somebody else plays alone.
static std::optional<std::string> LostLogin() {
    const std::string id = OrvelHTTPManager::PlayerId(), password = OrvelHTTPManager::Password();
    const bool isNew = id.empty() && password.empty() && !std::filesystem::exists(Preferences::DamagedFile());
    return isNew || (!id.empty() && !password.empty()) ? std::nullopt : std::optional(id);
}

bool OwnServer::IsUp() {
    EnvironmentSetting& settings = EnvironmentSettings::Active();
    if (_other) {
        settings.GameServerHost = settings.BackendHost = _other->Host;
        settings.GameServerPort = _other->Port;
        settings.GameServerCertificate = _other->Certificate;
        settings.GameServerLoginPassword = _other->Password;
        settings.BackendIsHttps = true;
    }
    if (!_server) {
        if (!settings.GameServerCertificate.empty() || settings.GameServerHost != EnvironmentSetting().GameServerHost) {
            OrvelHTTPManager::TrustedCertificate = settings.GameServerCertificate;
            Logins::IsOwnServer = false;
            const std::string key = server::Certificate::NameOfKey(settings.GameServerCertificate);
            Logins::Server =
                key.empty() ? settings.GameServerHost + ":" + std::to_string(settings.GameServerPort) : key;
            return true;
        }
        _server = std::make_unique<server::LocalServer>(server::LocalServer::Settings{
            .Folder = _folder,
            .Host = settings.GameServerHost,
            .GamePort = settings.GameServerPort,
            .BackendPort = settings.BackendPort,
            .LoginPassword = settings.GameServerLoginPassword,
            .LostLogin = LostLogin(),
        });
    }
    if (_server->HasFailed()) return true;
    if (!_server->IsReady()) return false;
    if (const auto renewed = _server->TakeRenewedLogin()) {
        LogWarning("The player's login was lost; his own server gave him a new one");
        OrvelHTTPManager::SetPlayerId(renewed->Id);
        OrvelHTTPManager::SetPassword(renewed->Password);
    }
    settings.GameServerPort = _server->GamePort();
    settings.BackendPort = _server->BackendPort();
    settings.BackendIsHttps = true;
    OrvelHTTPManager::TrustedCertificate = _server->CertificateFile();
    Logins::Server = server::Certificate::NameOfKey(_server->CertificateFile());
    Logins::IsOwnServer = true;
    return true;
}

std::string OwnServer::Trouble() const { return _server && _server->HasFailed() ? _server->Trouble() : ""; }

}  // namespace vexa
