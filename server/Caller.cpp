#include "server/Caller.h"

#include "engine/base/text/Codec.h"

namespace server {

const std::string& Caller::Address() {
    static const std::string none;  // the host of the server calls from no address
    return _address ? *_address : none;
}

// A hash, so that the database holds no addresses.
std::string Caller::Home() { return Address().empty() ? "" : engine::HexText(engine::Sha256(Address())).substr(0, 16); }

}  // namespace server
