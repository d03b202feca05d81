#pragma once

#include <filesystem>

namespace server {

// Copies a server's folder while the server runs: each database as it is at one moment. If the folder can't be
// copied, an exception says why, and no part of the copy is left.
void CopyFolder(const std::filesystem::path& folder, const std::filesystem::path& copy);

}  // namespace server
