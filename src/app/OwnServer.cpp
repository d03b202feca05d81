#include "app/OwnServer.h"

#include "backend/OrvelHTTPManager.h"
#include "core/values/EnvironmentSettings.h"
#include "server/LocalServer.h"

namespace vexa {

OwnServer::OwnServer(std::filesystem::path folder, std::optional<Other> other)
    : _folder(std::move(folder)), _other(std::move(other)) {
    Bind(*this);
}

OwnServer::~OwnServer() = default;

bool OwnServer::IsUp() {
    EnvironmentSetting& settings = EnvironmentSettings::Active();
    if (_other) {
        settings.GameServerHost = settings.BackendHost = _other->Host;
        settings.GameServerPort = _other->Port;
        settings.GameServerCertificate = _other->Certificate;
        settings.BackendIsHttps = true;
    }
    if (!_server) {
        if (!settings.GameServerCertificate.empty() || settings.GameServerHost != EnvironmentSetting().GameServerHost) {
            OrvelHTTPManager::TrustedCertificate = settings.GameServerCertificate;
            return true;
        }
        _server = std::make_unique<server::LocalServer>(server::LocalServer::Settings{
            .Folder = _folder,
            .Host = settings.GameServerHost,
            .GamePort = settings.GameServerPort,
            .BackendPort = settings.BackendPort,
            .LoginPassword = settings.GameServerLoginPassword,
            .LostLogin = OrvelHTTPManager::Password().empty() ? OrvelHTTPManager::PlayerId() : "",
        });
    }
    if (_server->HasFailed()) return true;
    if (!_server->IsReady()) return false;
    if (const std::string renewed = _server->TakeRenewedPassword(); !renewed.empty()) {
        LogWarning("The player's password was lost; his own server gave him a new one");
        OrvelHTTPManager::SetPassword(renewed);
    }
    settings.GameServerPort = _server->GamePort();
    settings.BackendPort = _server->BackendPort();
    settings.BackendIsHttps = true;
    OrvelHTTPManager::TrustedCertificate = _server->CertificateFile();
    return true;
}

std::string OwnServer::Trouble() const { return _server && _server->HasFailed() ? _server->Trouble() : ""; }

}  // namespace vexa
