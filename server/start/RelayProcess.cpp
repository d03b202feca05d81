#include "server/start/RelayProcess.h"

#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>

#include "engine/base/Log.h"

namespace server {

static constexpr auto Rest = std::chrono::seconds(1);  // between two starts

RelayProcess::RelayProcess(std::vector<std::string> arguments) : _line(std::move(arguments)) {
    std::error_code ignored;
    const std::filesystem::path here = std::filesystem::read_symlink("/proc/self/exe", ignored);
    _line.insert(_line.begin(), here.parent_path() / "skidmoor-relay");
    Start();
}

RelayProcess::~RelayProcess() {
    if (_process <= 0) return;
    kill(_process, SIGTERM);
    waitpid(_process, nullptr, 0);
}

void RelayProcess::Start() {
    _started = std::chrono::steady_clock::now();
    std::vector<char*> line;
    for (std::string& word : _line) line.push_back(word.data());
    line.push_back(nullptr);
    const pid_t server = getpid();
    _process = fork();
    if (_process != 0) return;
    // Until `execv`, the new process may only call functions that need no lock. If another thread of the server held a
    // lock at the fork, that lock is never released here.
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    // Hides what the relay prints: the server itself tells how players reach the relay.
    dup2(open("/dev/null", O_WRONLY | O_CLOEXEC), STDOUT_FILENO);
    // If the relay inherited the server's connections to players, they would stay open after the server has closed
    // them.
    close_range(STDERR_FILENO + 1, ~0U, 0);
    // When the server ends, the relay gets the signal that `prctl` has asked for. If the server has ended before that
    // call, the signal never comes, so the relay isn't started.
    if (getppid() != server) _exit(0);
    execv(line[0], line.data());
    static constexpr char trouble[] = "skidmoor-relay can't be started: it must lie beside skidmoor-server.\n";
    [[maybe_unused]] const auto written = write(STDERR_FILENO, trouble, sizeof trouble - 1);
    _exit(1);
}

bool RelayProcess::KeepRunning() {
    int end = 0;
    if (_process > 0 && waitpid(_process, &end, WNOHANG) == _process) {
        _process = -1;
        if (WIFEXITED(end) && WEXITSTATUS(end) != 0) return false;  // it gave up by itself, and would do so again
        engine::LogWarning("The relay has ended and starts anew");
    }
    if (_process <= 0 && std::chrono::steady_clock::now() - _started >= Rest) Start();
    return true;
}

}  // namespace server
