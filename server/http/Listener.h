#pragma once

#include <functional>
#include <memory>
#include <string>

#include "server/http/Certificate.h"
#include "server/http/HttpCall.h"

namespace server {

// Answers HTTP. One thread has all connections, others answer the calls.
class Listener {
public:
    using Answer = std::function<HttpReply(const HttpCall&)>;

    // HTTPS with a certificate, plain HTTP without one. Throws for a certificate that can't be read.
    explicit Listener(Answer answer, const Certificate* certificate = nullptr);
    ~Listener();

    // Listens at `host` and `port`. If another program holds that port, listens at any free one. Returns the port at
    // which it listens; 0 when none is free.
    int Start(const std::string& host, int port);

private:
    struct Inside;
    std::unique_ptr<Inside> _inside;
};

}  // namespace server
