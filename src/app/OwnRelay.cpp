#include "app/OwnRelay.h"

#include "core/values/EnvironmentSettings.h"
#include "server/relay/RelayServer.h"

namespace vexa {

OwnRelay::OwnRelay(std::optional<Address> named) : _named(std::move(named)) { Bind(*this); }
OwnRelay::~OwnRelay() = default;

void OwnRelay::Serve(const std::string& host, int port) {
    if (host != "127.0.0.1" || (_relay && _relay->Port() == port)) return;
    _relay.reset();
    _relay = std::make_unique<server::RelayServer>(host, port, engine::Json(), EnvironmentSetting::StartsWithCheats);
}

}  // namespace vexa
