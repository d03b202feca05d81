#include "app/OwnServer.h"

#include "backend/OrvelHTTPManager.h"
#include "core/values/EnvironmentSettings.h"
#include "server/LocalServer.h"

namespace vexa {

OwnServer::OwnServer(std::filesystem::path folder) : _folder(std::move(folder)) {
    OrvelHTTPManager::IsServerUp = [this] { return IsUp(); };
}

OwnServer::~OwnServer() {
    OrvelHTTPManager::IsServerUp = [] { return true; };
}

bool OwnServer::IsUp() {
    EnvironmentSetting& settings = EnvironmentSettings::Active();
    if (!_server) {
        if (settings.GameServerHost != EnvironmentSetting().GameServerHost) return true;
        _server = std::make_unique<server::LocalServer>(server::LocalServer::Settings{
            .Folder = _folder,
            .Host = settings.GameServerHost,
            .GamePort = settings.GameServerPort,
            .BackendPort = settings.BackendPort,
            .LoginPassword = settings.GameServerLoginPassword,
        });
    }
    if (_server->HasFailed()) return true;
    if (!_server->IsReady()) return false;
    settings.GameServerPort = _server->GamePort();
    settings.BackendPort = _server->BackendPort();
    OrvelHTTPManager::TrustedCertificate = _server->CertificateFile();
    return true;
}

}  // namespace vexa
