#pragma once

#include <atomic>
#include <cstddef>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace engine {

struct HttpRequest {
    std::string Url;
    std::string Method = "GET";
    std::vector<std::pair<std::string, std::string>> Headers;
    std::string Body;
    double ConnectTimeOut = 10;            // seconds
    double TimeOut = 20;                   // seconds, from start to end
    std::size_t LongestAnswer = 16 << 20;  // bytes
    // The only certificate that is trusted for https. When this is empty, the system's certificate authorities are
    // trusted instead.
    std::filesystem::path TrustedCertificate;
    // Sends the cookies that the server has set in earlier answers, and keeps new ones until the program ends. All
    // requests with this flag share their cookies.
    bool Cookies = false;
    bool FollowRedirects = false;
};

enum class HttpState {
    Finished,  // an answer came, whatever its status
    Error,     // there was no connection, the connection broke, or the answer made no sense
    Aborted,
    ConnectionTimedOut,
    TimedOut,
};

struct HttpAnswer {
    HttpState State = HttpState::Error;
    int Status = 0;
    std::string Body;
    std::string Message;       // why the request failed
    bool IsUntrusted = false;  // the request failed because of the server's certificate

    bool IsSuccess() const {
        return State == HttpState::Finished && ((Status >= 200 && Status < 300) || Status == 304);
    }
};

// One request on its way. `done` is the function that Http::Send was given for the answer.
class HttpCall {
public:
    // Ends the request soon, with the state Aborted.
    void Abort() { _aborted = true; }
    // True once `done` has run.
    bool IsDone() const { return _isDelivered; }
    // Blocks until the request has its answer or has failed, but no longer than `seconds`. Returns true for a good
    // answer. `done` doesn't run in here, but later. This is for the last requests before the program ends.
    bool Wait(double seconds) const;

private:
    friend class Http;
    friend class HttpWorker;
    std::atomic<bool> _aborted = false;
    std::atomic<bool> _isTransferred = false;
    std::atomic<bool> _succeeded = false;
    std::atomic<bool> _isDelivered = false;
};

// Requests run beside the game. When the answer has come, `done` gets it: on the main thread, in a later frame, and
// exactly once.
class Http {
public:
    static std::shared_ptr<HttpCall> Send(HttpRequest request, std::function<void(const HttpAnswer&)> done);
    // Hands out the answers that have come. Each frame does this by itself; a tool without frames calls it.
    static void Deliver();
    // Blocks until every request has its answer, but no longer than `seconds`. Tests call this before each frame: their
    // game runs faster than real time, so without this call it would be far ahead when an answer comes.
    static void WaitForAll(double seconds);
};

}  // namespace engine
