#include "server/Caller.h"

#include "engine/base/text/Codec.h"

namespace server {

const std::string& Caller::Address() {
    static const std::string none;
    return _address ? *_address : none;
}

// A part of the address's hash. The database keeps only this, so that nobody can read the address there.
std::string Caller::AddressHash() {
    if (Address().empty()) return "";
    return engine::HexText(engine::Sha256(Address())).substr(0, 16);
}

}  // namespace server
