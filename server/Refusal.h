#pragma once

#include <stdexcept>
#include <string>

#include "protocol/ServerError.h"

namespace server {

using vexa::ServerErrorType;
using vexa::StatusCode;

// Ends a call: nothing is changed, and the caller sees the reason's number.
struct Refusal : std::runtime_error {
    Refusal(ServerErrorType type, const std::string& message, StatusCode status = StatusCode::BAD_REQUEST)
        : std::runtime_error(message), Type(type), Status(status) {}
    ServerErrorType Type;
    StatusCode Status;
};

}  // namespace server
