#pragma once

#include <stdexcept>
#include <string>

#include "protocol/ServerError.h"

namespace server {

using vexa::ServerErrorType;
using vexa::StatusCode;

// Thrown to end a call: nothing is changed, and the caller is told why.
struct Refusal : std::runtime_error {
    Refusal(ServerErrorType type, const std::string& message, StatusCode status = StatusCode::BAD_REQUEST)
        : std::runtime_error(message), Type(type), Status(status) {}
    ServerErrorType Type;
    StatusCode Status;
};

}  // namespace server
