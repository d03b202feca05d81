#include "engine/net/Http.h"

#include <curl/curl.h>

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <unordered_map>

#include "engine/base/Log.h"

namespace engine {

// One request, from Http::Send until its answer is delivered.
struct Transfer {
    HttpRequest Request;
    std::function<void(const HttpAnswer&)> Done;
    std::shared_ptr<HttpCall> Call;
    HttpAnswer Answer;
    curl_slist* Headers = nullptr;
    char Failure[CURL_ERROR_SIZE] = {};  // the library writes here why the request failed
};

// One thread that drives every transfer; connections stay open for the next request.
class HttpWorker {
public:
    static HttpWorker& Instance() {
        static HttpWorker worker;
        return worker;
    }

    void Add(std::unique_ptr<Transfer> transfer) {
        const std::lock_guard lock(_mutex);
        _new.push_back(std::move(transfer));
        ++_onTheWay;
        curl_multi_wakeup(_multi);
    }

    std::vector<std::unique_ptr<Transfer>> TakeFinished() {
        const std::lock_guard lock(_mutex);
        return std::exchange(_finished, {});
    }

    void WaitForAll(double seconds) {
        std::unique_lock lock(_mutex);
        _allOver.wait_for(lock, std::chrono::duration<double>(seconds), [this] { return _onTheWay == 0; });
    }

private:
    HttpWorker() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        _multi = curl_multi_init();
        curl_multi_setopt(_multi, CURLMOPT_MAXCONNECTS, 300L);  // connections that may stay open
        _cookies = curl_share_init();
        curl_share_setopt(_cookies, CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
        _thread = std::thread([this] { Run(); });
    }
    ~HttpWorker() {
        _stopping = true;
        curl_multi_wakeup(_multi);
        _thread.join();
        for (auto& [easy, transfer] : _running) {
            curl_multi_remove_handle(_multi, easy);
            curl_easy_cleanup(easy);
            curl_slist_free_all(transfer->Headers);
        }
        curl_multi_cleanup(_multi);
        curl_share_cleanup(_cookies);
    }

    void Run() {
        while (!_stopping) {
            std::vector<std::unique_ptr<Transfer>> fresh;
            {
                const std::lock_guard lock(_mutex);
                fresh.swap(_new);
            }
            for (std::unique_ptr<Transfer>& transfer : fresh) Start(std::move(transfer));
            int running = 0;
            curl_multi_perform(_multi, &running);
            int left = 0;
            while (const CURLMsg* message = curl_multi_info_read(_multi, &left))
                if (message->msg == CURLMSG_DONE) Finish(message->easy_handle, message->data.result);
            // Waits until there is something to do. Add and the destructor end the wait early, but HttpCall::Abort
            // doesn't. So the wait is short while requests are running, and an aborted one soon ends.
            const int longestWait = _running.empty() ? 60000 : 50;  // milliseconds
            curl_multi_poll(_multi, nullptr, 0, longestWait, nullptr);
        }
    }

    void Start(std::unique_ptr<Transfer> transfer) {
        CURL* easy = curl_easy_init();
        const HttpRequest& request = transfer->Request;
        for (const auto& [name, value] : request.Headers)
            transfer->Headers = curl_slist_append(transfer->Headers, (name + ": " + value).c_str());
        // Before a large body, the library would send an "Expect" header and wait until the server asks for the body.
        // The empty value makes it leave out this header, so that it sends the body at once.
        transfer->Headers = curl_slist_append(transfer->Headers, "Expect:");

        curl_easy_setopt(easy, CURLOPT_URL, request.Url.c_str());
        curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(easy, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
        curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(easy, CURLOPT_HTTPHEADER, transfer->Headers);
        curl_easy_setopt(easy, CURLOPT_ACCEPT_ENCODING, "gzip, deflate");
        curl_easy_setopt(easy, CURLOPT_MAXAGE_CONN, 50L);  // servers hang up after a minute
        curl_easy_setopt(easy, CURLOPT_ERRORBUFFER, transfer->Failure);
        curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(request.ConnectTimeOut * 1000));
        curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, static_cast<long>(request.TimeOut * 1000));
        curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, request.FollowRedirects ? 1L : 0L);
        curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 5L);
        if (request.Method != "GET") {
            // The library sends a request with a body as a POST, even when the body is empty. Any other method has to
            // be set.
            curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.Body.size()));
            curl_easy_setopt(easy, CURLOPT_POSTFIELDS, request.Body.c_str());
            if (request.Method != "POST") curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, request.Method.c_str());
        }
        if (request.Cookies) {
            curl_easy_setopt(easy, CURLOPT_SHARE, _cookies);
            curl_easy_setopt(easy, CURLOPT_COOKIEFILE, "");  // reads none, but turns cookies on
        }
        if (!request.TrustedCertificate.empty()) {
            curl_easy_setopt(easy, CURLOPT_CAINFO, request.TrustedCertificate.c_str());
            curl_easy_setopt(easy, CURLOPT_CAPATH, nullptr);  // no other certificates are trusted
            // The file may have been replaced since the last connection, so it is read for each one.
            curl_easy_setopt(easy, CURLOPT_CA_CACHE_TIMEOUT, 0L);
        }
        curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, &OnBytes);
        curl_easy_setopt(easy, CURLOPT_WRITEDATA, transfer.get());
        curl_easy_setopt(easy, CURLOPT_XFERINFOFUNCTION, &OnProgress);
        curl_easy_setopt(easy, CURLOPT_XFERINFODATA, transfer.get());
        curl_easy_setopt(easy, CURLOPT_NOPROGRESS, 0L);
        curl_multi_add_handle(_multi, easy);
        _running[easy] = std::move(transfer);
    }

    static std::size_t OnBytes(char* bytes, std::size_t size, std::size_t count, void* context) {
        Transfer& transfer = *static_cast<Transfer*>(context);
        const bool isTooLong = transfer.Answer.Body.size() + size * count > transfer.Request.LongestAnswer;
        if (isTooLong) return 0;  // fewer bytes than came: the library ends the transfer
        transfer.Answer.Body.append(bytes, size * count);
        return size * count;
    }

    static int OnProgress(void* context, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
        return static_cast<Transfer*>(context)->Call->_aborted ? 1 : 0;
    }

    void Finish(CURL* easy, CURLcode result) {
        std::unique_ptr<Transfer> transfer = std::move(_running[easy]);
        _running.erase(easy);
        HttpAnswer& answer = transfer->Answer;
        answer.State = StateOf(easy, result);
        if (answer.State == HttpState::Finished) {
            long status = 0;
            curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
            answer.Status = static_cast<int>(status);
        } else {
            answer.Body.clear();
            // For some bad certificates the library only reports that the connection has failed. One example is a
            // certificate with the same name as the trusted one, but with another key. The result of the certificate's
            // check then tells that the certificate was the reason.
            long certificateError = 0;  // 0 when the check found nothing wrong
            curl_easy_getinfo(easy, CURLINFO_SSL_VERIFYRESULT, &certificateError);
            const bool hasFailedCheck = result == CURLE_SSL_CONNECT_ERROR && certificateError != 0;
            answer.IsUntrusted =
                result == CURLE_PEER_FAILED_VERIFICATION || result == CURLE_SSL_CACERT_BADFILE || hasFailedCheck;
            answer.Message = transfer->Failure[0] ? transfer->Failure : curl_easy_strerror(result);
        }
        curl_multi_remove_handle(_multi, easy);
        curl_easy_cleanup(easy);
        curl_slist_free_all(std::exchange(transfer->Headers, nullptr));
        transfer->Call->_succeeded = answer.IsSuccess();
        transfer->Call->_isTransferred = true;
        const std::lock_guard lock(_mutex);
        _finished.push_back(std::move(transfer));
        if (--_onTheWay == 0) _allOver.notify_all();
    }

    static HttpState StateOf(CURL* easy, CURLcode result) {
        if (result == CURLE_OK) return HttpState::Finished;
        if (result == CURLE_ABORTED_BY_CALLBACK) return HttpState::Aborted;
        if (result != CURLE_OPERATION_TIMEDOUT) return HttpState::Error;
        curl_off_t connectingTook = 0;  // microseconds; 0 when there never was a connection
        curl_easy_getinfo(easy, CURLINFO_PRETRANSFER_TIME_T, &connectingTook);
        const bool wasConnected = connectingTook != 0;
        return wasConnected ? HttpState::TimedOut : HttpState::ConnectionTimedOut;
    }

    CURLM* _multi = nullptr;                                        // the library's side of all running transfers
    CURLSH* _cookies = nullptr;                                     // shared by the requests that use cookies
    std::unordered_map<CURL*, std::unique_ptr<Transfer>> _running;  // used by the worker's thread alone
    std::mutex _mutex;
    std::vector<std::unique_ptr<Transfer>> _new, _finished;
    int _onTheWay = 0;  // requests that aren't finished yet
    std::condition_variable _allOver;
    std::atomic<bool> _stopping = false;
    std::thread _thread;
};

bool HttpCall::Wait(double seconds) const {
    using namespace std::chrono;
    const auto latest = steady_clock::now() + duration<double>(seconds);
    while (!_isTransferred && steady_clock::now() < latest) std::this_thread::sleep_for(milliseconds(1));
    return _succeeded;
}

std::shared_ptr<HttpCall> Http::Send(HttpRequest request, std::function<void(const HttpAnswer&)> done) {
    auto transfer = std::make_unique<Transfer>();
    transfer->Request = std::move(request);
    transfer->Done = std::move(done);
    transfer->Call = std::make_shared<HttpCall>();
    std::shared_ptr<HttpCall> call = transfer->Call;
    HttpWorker::Instance().Add(std::move(transfer));
    return call;
}

void Http::WaitForAll(double seconds) { HttpWorker::Instance().WaitForAll(seconds); }

void Http::Deliver() {
    for (const std::unique_ptr<Transfer>& transfer : HttpWorker::Instance().TakeFinished()) {
        try {
            if (transfer->Done) transfer->Done(transfer->Answer);
        } catch (const std::exception& failure) {
            LogError("Answer of " + transfer->Request.Url + ": " + failure.what());
        }
        transfer->Call->_isDelivered = true;
    }
}

}  // namespace engine
