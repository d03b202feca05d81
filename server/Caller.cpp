#include "server/Caller.h"

#include "engine/base/text/Codec.h"

namespace server {

const std::string& Caller::Address() {
    static const std::string host;  // he has no address
    return _address ? *_address : host;
}

std::string Caller::Home() { return Address().empty() ? "" : engine::HexText(engine::Sha256(Address())).substr(0, 16); }

}  // namespace server
