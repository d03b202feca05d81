#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "server/Certificate.h"

namespace server {

struct HttpCall {
    std::string Path;  // without the query
    std::string Token;
    std::string Body;
    std::string Cookie;
    std::multimap<std::string, std::string> Query;
    std::string Address;  // of the caller
    int User = 0;         // who calls, once the second backend knows it
};
struct HttpReply {
    int Status = 200;
    std::string Body;    // JSON
    std::string Cookie;  // to be kept by the caller; none when it is empty
};

// Answers HTTP, each connection on a thread of its own.
class Listener {
public:
    using Answer = std::function<HttpReply(const HttpCall&)>;

    // HTTPS with a certificate, plain HTTP without one.
    explicit Listener(Answer answer, const Certificate* certificate = nullptr);
    ~Listener();

    // Listens there, or at any free port when another program holds this one. Answers the port; 0 when none is free.
    int Start(const std::string& host, int port);

private:
    struct Inside;
    std::unique_ptr<Inside> _inside;
};

}  // namespace server
