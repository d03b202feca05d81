#pragma once

#include <string>

#include "protocol/PlayerRecords.h"

namespace vexa {

// The header and the text of a letter or an item of the news, as the player reads them. Both come in English. The
// player's language may have its own texts under the letter's id: "Letters/welcome/Header".
std::string HeaderOf(const MailboxMessageDTO& letter);
std::string MessageOf(const MailboxMessageDTO& letter);

}  // namespace vexa
