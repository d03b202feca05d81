#include "app/TemporaryPlayerFolder.h"

#include <unistd.h>

#include "engine/base/Files.h"
#include "engine/base/Preferences.h"

namespace vexa {

using namespace engine;

TemporaryPlayerFolder::TemporaryPlayerFolder() : _former(Files::Data()) {
    std::error_code ignored;
    _folder = std::filesystem::temp_directory_path(ignored) / ("skidmoor-" + std::to_string(getpid()));
    std::filesystem::remove_all(_folder, ignored);  // it may be left from a killed process with the same id
    Files::SetData(_folder);  // the game reads and writes there until the destructor brings the former folder back
    Preferences::Reload();
}

TemporaryPlayerFolder::~TemporaryPlayerFolder() {
    Files::SetData(_former);
    Preferences::Reload();
    std::error_code ignored;
    std::filesystem::remove_all(_folder, ignored);
}

}  // namespace vexa
