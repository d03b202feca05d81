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

// Lets this program have as many files open as the system allows: without asking it may have only a few.
inline void AskForOpenFiles() {
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

}  // namespace server
