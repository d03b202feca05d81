#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "core/UseEngine.h"
#include "engine/net/Http.h"

namespace vexa::second {

enum class HttpRequestState { INIT, STARTED, SUCCESS, ERROR };

// One call to the second backend: the request and, later, its answer. The game goes on during the transfer. OnStarted
// and OnFinished are called on the main thread.
class HttpRequest : public std::enable_shared_from_this<HttpRequest> {
public:
    using Callback = std::function<void(HttpRequest&)>;

    HttpRequestState State = HttpRequestState::INIT;
    std::string ErrorMessage;  // the transport's reason, or the server's
    std::string Method = "GET";
    bool IsLogEnabled = true;
    double RequestStarted = 0, RequestFinished = 0;  // seconds since 1970
    std::string Host, Path;
    std::string RequestBody;
    std::map<std::string, std::string> RequestHeaders;
    std::string PostContentType = "application/json";
    Callback OnStarted, OnFinished;
    std::string ResponseString;
    int ResponseCode = 0;  // 0 when no answer came

    virtual ~HttpRequest() = default;

    std::string Url() const { return Host + Path; }
    // A 502 comes from a gateway that can't reach the server.
    bool IsNetworkError() const { return ResponseCode <= 0 || ResponseCode == 502; }
    bool IsDone() const { return IsSuccess() || IsError(); }
    bool IsSuccess() const { return State == HttpRequestState::SUCCESS; }
    bool IsError() const { return State == HttpRequestState::ERROR; }
    int ResponseTimeMs() const { return static_cast<int>((RequestFinished - RequestStarted) * 1000); }

    template <class T>
    HttpRequest& SetBody(const T& record) {
        RequestBody = ToJson(record).Text();
        return *this;
    }
    HttpRequest& SetLogEnabled(bool isEnabled);
    void StartRequest();

protected:
    // Sends the request. When the transfer is over, this must set State, fill in the answer and call OnComplete once.
    virtual void Request() = 0;
    // Notes the time, and calls OnFinished.
    void OnComplete();
};

// Sends through the HTTP client that the whole game shares. This client keeps its connections open for later requests,
// and also the cookies that a server has set.
class SharedClientHttpRequest : public HttpRequest {
protected:
    void Request() override;
};

struct HttpHelper {
    static std::shared_ptr<HttpRequest> CreateWebRequest(std::string host, std::string path,
                                                         HttpRequest::Callback callback,
                                                         HttpRequest::Callback onStarted, std::string method);
};

}  // namespace vexa::second
