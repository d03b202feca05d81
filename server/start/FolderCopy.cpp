/*
 * Builds the copy in a neighbouring folder whose name ends in ".new" and renames it as the last
 * step, so an unfinished copy never bears the chosen name.
 */
#include "server/start/FolderCopy.h"

#include <algorithm>
#include <stdexcept>
#include <string>

#include "server/Database.h"

namespace server {

namespace fs = std::filesystem;

// Files that belong to the running server, and files that are only half written.
static bool IsTemporary(const fs::path& file) {
    const std::string name = file.filename();
    // SQLite keeps the first three endings beside an open database; `CopyTo` handles the database
    // itself.
    return name == "lock" || name.ends_with("-wal") || name.ends_with("-shm") || name.ends_with("-journal") ||
           name.ends_with(".new");
}

void CopyFolder(const fs::path& folder, const fs::path& copy) {
    if (!fs::is_directory(folder)) throw std::runtime_error("There is no folder " + folder.string());
    if (fs::exists(copy)) throw std::runtime_error(copy.string() + " is there already: choose another name.");
    const fs::path from = fs::canonical(folder), to = fs::weakly_canonical(copy);
    // Compares whole path components: /srv/a/b lies within /srv/a, but /srv/ab doesn't.
    const bool isWithin = std::ranges::mismatch(from, to).in1 == from.end();
    if (isWithin) throw std::runtime_error(copy.string() + " lies in the folder itself: choose another place.");
    // For "backup/" this gives "backup"; otherwise the unfinished folder would be "backup/.new",
    // inside the copy's own place.
    const fs::path name = copy.has_filename() ? copy : copy.parent_path();  // without a slash at its end
    const fs::path unfinished = name.string() + ".new";
    // Clears what an interrupted run may have left; does nothing if there is no such folder.
    fs::remove_all(unfinished);
    fs::create_directories(unfinished);
    fs::permissions(unfinished, fs::perms::owner_all);  // the server's key and all records are in there
    try {
        for (const auto& entry : fs::directory_iterator(folder)) {
            const fs::path target = unfinished / entry.path().filename();
            if (IsTemporary(entry.path())) continue;
            if (entry.path().extension() == ".sqlite")
                Database(entry.path()).CopyTo(target);
            else
                fs::copy(entry.path(), target, fs::copy_options::recursive);
        }
        fs::rename(unfinished, name);
    } catch (...) {
        // With an error code, a failed removal doesn't throw, so the caller gets the first
        // exception.
        std::error_code ignored;
        fs::remove_all(unfinished, ignored);
        throw;
    }
}

}  // namespace server
