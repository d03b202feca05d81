#pragma once

#include "protocol/relay/Asio.h"

namespace vexa::relay {

// The thread on which all sockets of the game work.
asio::io_context& NetThread();

}  // namespace vexa::relay
