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
    // Between fork and exec only what needs no lock: another thread may hold any.
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    dup2(open("/dev/null", O_WRONLY | O_CLOEXEC), STDOUT_FILENO);  // the server itself tells where the relay is
    close_range(STDERR_FILENO + 1, ~0U, 0);  // players' connections would stay open when the server ends them
    // Without the server, which may have ended before `prctl`, nobody would end the relay.
    if (getppid() == server) execv(line[0], line.data());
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
