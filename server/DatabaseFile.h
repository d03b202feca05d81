#pragma once

#include <filesystem>
#include <optional>
#include <string>

namespace server {

// What is done with a whole SQLite file. Only `Copy` may be called while a Database has it open.
struct DatabaseFile {
    // Builds the file's indexes anew when only they are damaged. True when the content is damaged, too. A file that is
    // missing, empty, busy or on a full disk isn't damaged.
    static bool RepairFails(const std::filesystem::path& file);
    // Moves a damaged file out of the way, together with its log. The file stays in its folder under a new name, which
    // is returned. Files that were set aside earlier stay, too.
    static std::filesystem::path SetAside(const std::filesystem::path& file);
    // The first value of a query's answer; `value` stands for a "?" in the query. Empty when the answer has no rows,
    // and for a file that is missing, empty or without the table. No value at all when the file can't be read now.
    static std::optional<std::string> FirstValue(const std::filesystem::path& file, const std::string& sql,
                                                 const std::string& value = "");

    // Lets Copy bring back values that the file has lost, but that its earlier copy still has. `Sql` runs on the new
    // copy, which then replaces the earlier one. The statement may read the earlier copy, as the database "before", and
    // call the function Mended.
    struct Mending {
        const char* Sql;
        std::string (*Mended)(const std::string& now, const std::string& before);  // answers the value to keep
    };
    // Replaces `copy` with a copy of the file as it is on disk now. Readers and writers go on meanwhile.
    static void Copy(const std::filesystem::path& file, const std::filesystem::path& copy, const Mending& mending = {});
};

}  // namespace server
