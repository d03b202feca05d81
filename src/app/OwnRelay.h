#pragma once

#include <string>
#include <vector>

#include "core/ports/Relays.h"

namespace vexa {

// Lets players on one machine race each other without starting a relay themselves: the first one's game starts a
// process that serves them all. It outlives that game while anybody is connected, so that no game's end spoils a race.
class OwnRelay : public Relays {
public:
    static constexpr const char* Command = "--own-relay";  // the first argument of a program that shall be the relay

    // `named`: a separate relay that the player has named at the start, if any.
    explicit OwnRelay(std::optional<Address> named = std::nullopt) : _named(std::move(named)) { Bind(*this); }

    std::optional<Address> Named() override { return _named; }
    // Starts the relay at that address, if the address is this machine's and no relay runs there yet.
    void Serve(const std::string& host, int port) override;

    // Runs the relay in a process that was started for it; `arguments` are those after the command. Returns the
    // program's exit code.
    static int Run(const std::vector<std::string>& arguments);

private:
    std::optional<Address> _named;
};

}  // namespace vexa
