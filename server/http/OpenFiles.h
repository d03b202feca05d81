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

// Raises the limit of open files as far as the system allows. A program starts with a low limit.
inline void AskForOpenFiles() {
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

}  // namespace server
