#pragma once

#include <string>

#include "protocol/PlayerRecords.h"

namespace vexa {

// Letters and news come in English. For those that this language knows by their id ("Letters/welcome/Header"), its own
// words take their place.
std::string HeaderOf(const MailboxMessageDTO& letter);
std::string MessageOf(const MailboxMessageDTO& letter);

}  // namespace vexa
