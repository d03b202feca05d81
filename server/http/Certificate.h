#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace server {

// How clients know this server. Its key is made once and kept in its folder. A client that trusts the key talks to this
// server and to nobody else, also when its name or address changes.
struct Certificate {
    std::filesystem::path File;     // the certificate that the server shows to its clients
    std::filesystem::path KeyFile;  // readable by its owner only
    // Another certificate for the same key. Clients need it to check `File`. It stays the same when `File` is renewed.
    std::filesystem::path ForClients;

    // Takes the files from `folder`, and makes those that are missing or no longer good. The certificate is valid for
    // this machine's loopback addresses, and for `names`, which may be addresses, too.
    static Certificate In(const std::filesystem::path& folder, const std::vector<std::string>& names = {});
    // A fingerprint of the key in a certificate file. It tells servers apart, since each has a key of its own. Empty
    // when the file can't be read.
    static std::string NameOfKey(const std::filesystem::path& file);
};

}  // namespace server
