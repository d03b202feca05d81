#pragma once

#include <memory>

#include "core/ports/Relays.h"

namespace server {
class RelayServer;
}

namespace vexa {

// Lets players on one machine race each other without a program beside the game: the first one's serves them all.
class OwnRelay : public Relays {
public:
    explicit OwnRelay(std::optional<Address> named = std::nullopt);
    ~OwnRelay() override;

    std::optional<Address> Named() override { return _named; }
    void Serve(const std::string& host, int port) override;

private:
    std::optional<Address> _named;
    std::unique_ptr<server::RelayServer> _relay;
};

}  // namespace vexa
