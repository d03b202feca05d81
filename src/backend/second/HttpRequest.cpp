/*
 * Carries one HTTP call from its creation to its answer. CreateWebRequest fills in the request,
 * StartRequest marks it as started and hands it to the shared client, and the client's answer sets
 * the result before OnComplete reports it through OnFinished.
 */
#include "backend/second/HttpRequest.h"

#include "backend/OrvelHTTPManager.h"

namespace vexa::second {

static constexpr double TimeOut = 10;  // seconds

HttpRequest& HttpRequest::SetLogEnabled(bool isEnabled) {
    IsLogEnabled = isEnabled;
    return *this;
}

void HttpRequest::StartRequest() {
    // State and time are set before OnStarted, whose listener may read them. OnStarted in turn
    // runs before the sending, so the backend has listed the request before an answer can remove
    // it.
    State = HttpRequestState::STARTED;
    RequestStarted = Time::UnixNow();
    if (OnStarted) OnStarted(*this);
    Request();
}

void HttpRequest::OnComplete() {
    // Must be noted before OnFinished, where the log works out the response time from it.
    RequestFinished = Time::UnixNow();
    if (OnFinished) OnFinished(*this);
}

void SharedClientHttpRequest::Request() {
    engine::HttpRequest request;
    request.Url = Url();
    request.Method = Method;
    request.Body = RequestBody;
    request.ConnectTimeOut = request.TimeOut = TimeOut;
    request.TrustedCertificate = OrvelHTTPManager::TrustedCertificate;
    request.Cookies = request.FollowRedirects = true;
    if (!RequestBody.empty()) request.Headers.emplace_back("Content-Type", PostContentType);
    // Only PostContentType decides the Content-Type.
    for (const auto& [name, value] : RequestHeaders)
        if (name != "Content-Type") request.Headers.emplace_back(name, value);
    // Holding self keeps the request alive until the answer is there, even if the caller has let
    // go of its pointer.
    Http::Send(std::move(request), [self = shared_from_this(), this](const HttpAnswer& answer) {
        ResponseString = answer.Body;
        ResponseCode = answer.Status;
        // Only 200 counts as success. Another code, even 204, ends as ERROR.
        State = answer.Status == 200 ? HttpRequestState::SUCCESS : HttpRequestState::ERROR;
        const bool tookTooLong = answer.State == HttpState::TimedOut || answer.State == HttpState::ConnectionTimedOut;
        // The message is for the log. Its first word says whether the call took too long or failed in another way.
        if (answer.State != HttpState::Finished)
            ErrorMessage = (tookTooLong ? "TaskCanceledException: " : "HttpRequestException: ") + answer.Message;
        OnComplete();
    });
}

std::shared_ptr<HttpRequest> HttpHelper::CreateWebRequest(std::string host, std::string path,
                                                          HttpRequest::Callback callback,
                                                          HttpRequest::Callback onStarted, std::string method) {
    auto request = std::make_shared<SharedClientHttpRequest>();
    request->Host = std::move(host);
    request->Path = std::move(path);
    request->OnFinished = std::move(callback);
    request->OnStarted = std::move(onStarted);
    request->Method = std::move(method);
    return request;
}

}  // namespace vexa::second
