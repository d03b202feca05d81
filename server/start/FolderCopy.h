#pragma once

#include <filesystem>

namespace server {

// Copies a server's folder while the server runs: each database as it is at one moment. The copy is there as a whole or
// not at all. Throws an exception that says why it can't be.
void CopyFolder(const std::filesystem::path& folder, const std::filesystem::path& copy);

}  // namespace server
