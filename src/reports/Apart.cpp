#include "reports/Apart.h"

#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <thread>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Preferences.h"

namespace vexa {

// How many jobs may run at the same time. Each job runs in a process of its own.
static const std::size_t AtOnce = std::max(2u, std::thread::hardware_concurrency());

namespace {

struct Running {
    std::size_t Job = 0;
    pid_t Process = -1;
    int Pipe = -1;
};

}  // namespace

static void WriteAll(int pipe, const std::string& text) {
    for (std::size_t sent = 0; sent < text.size();) {
        const ssize_t count = write(pipe, text.data() + sent, text.size() - sent);
        if (count <= 0) return;
        sent += static_cast<std::size_t>(count);
    }
}

static std::string ReadAndClose(int pipe) {
    std::string text;
    char piece[4096];
    for (ssize_t count; (count = read(pipe, piece, sizeof piece)) > 0;)
        text.append(piece, static_cast<std::size_t>(count));
    close(pipe);
    return text;
}

// Waits for the first job that answers or ends.
static std::vector<Running>::iterator WaitForOne(std::vector<Running>& running) {
    std::vector<pollfd> pipes;
    for (const Running& each : running) pipes.push_back({each.Pipe, POLLIN, 0});
    constexpr int ForEver = -1;
    while (poll(pipes.data(), pipes.size(), ForEver) < 0) {
        // a signal has interrupted it
    }
    const auto ready = std::ranges::find_if(pipes, [](const pollfd& pipe) { return pipe.revents != 0; });
    return running.begin() + (ready - pipes.begin());
}

std::vector<std::string> RunApart(const std::vector<std::function<std::string()>>& jobs) {
    std::vector<std::string> answers(jobs.size());
    std::vector<Running> running;
    const auto finishOne = [&] {
        const auto done = WaitForOne(running);
        const std::string answer = ReadAndClose(done->Pipe);
        int status = 0;
        if (waitpid(done->Process, &status, 0) > 0 && status == 0)
            answers[done->Job] = answer;
        else
            engine::LogError("A race's process has died: its result is missing in what follows");
        running.erase(done);
    };
    std::fflush(nullptr);  // otherwise each job would print the buffered text again
    for (std::size_t job = 0; job < jobs.size(); ++job) {
        if (running.size() == AtOnce) finishOne();
        int ends[2];
        if (pipe(ends) != 0) break;  // the jobs from here on give empty answers
        const pid_t child = fork();
        if (child == 0) {
            close(ends[0]);
            // Games that save at the same time would overwrite each other's files.
            engine::Files::SetData(engine::Files::Data() / ("job-" + std::to_string(job)));
            engine::Preferences::Reload();
            WriteAll(ends[1], jobs[job]());
            std::fflush(nullptr);
            _exit(0);
        }
        close(ends[1]);
        if (child < 0)
            close(ends[0]);
        else
            running.push_back({job, child, ends[0]});
    }
    while (!running.empty()) finishOne();
    return answers;
}

}  // namespace vexa
