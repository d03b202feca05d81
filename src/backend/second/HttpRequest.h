#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "core/UseEngine.h"
#include "engine/net/Http.h"

namespace vexa::second {

enum class HttpRequestState { INIT, STARTED, SUCCESS, ERROR };

// One call of the second backend, from its making to its answer. All of it happens on the main thread; only the
// transfer runs beside the game.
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
    // Sends the request, and calls OnComplete once when the transfer is over.
    virtual void Request() = 0;
    void OnComplete();
};

// Sends through the client that the whole game shares: its connections stay open, and cookies go with later calls.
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
