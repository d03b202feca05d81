#pragma once

#include <sys/resource.h>

#include <cstddef>

namespace server {

// How many files this program may have open. Each connection is one.
inline std::size_t MostOpenFiles() {
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    return files.rlim_cur;
}

// A terminal lets a program have few of them, as long as it doesn't ask for more.
inline void AskForOpenFiles() {
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

}  // namespace server
