#pragma once

#include <filesystem>
#include <string>

namespace server {

// The key and the self-signed certificate of this server, made once and kept in its folder. A client that
// trusts exactly this certificate talks to this server and to nobody else.
struct Certificate {
    std::filesystem::path File;     // for clients
    std::filesystem::path KeyFile;  // readable by its owner only

    // Valid for this machine's loopback addresses and for the host named.
    static Certificate In(const std::filesystem::path& folder, const std::string& host = "");
    // Names the key that a certificate vouches for: no other server can have it. Empty when it can't be read.
    static std::string NameOfKey(const std::filesystem::path& file);
};

}  // namespace server
