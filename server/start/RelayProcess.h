#pragma once

#include <sys/types.h>

#include <chrono>
#include <string>
#include <vector>

namespace server {

// The relay beside a server, as a process of its own: whatever happens to one of them, the other goes on.
class RelayProcess {
public:
    // Starts skidmoor-relay, which lies beside this program, with these arguments.
    explicit RelayProcess(std::vector<std::string> arguments);
    ~RelayProcess();
    RelayProcess(const RelayProcess&) = delete;

    // To be called again and again: starts the relay anew when something has killed it. False when it can't run at all;
    // then the relay has printed why.
    bool KeepRunning();

private:
    void Start();

    std::vector<std::string> _line;  // the program and its arguments
    pid_t _process = -1;
    std::chrono::steady_clock::time_point _started;
};

}  // namespace server
