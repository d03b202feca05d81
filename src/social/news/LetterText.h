#pragma once

#include <string>

#include "protocol/PlayerRecords.h"

namespace vexa {

// The header and the text of a letter or an item of the news, as the player reads them. They come in English; the
// player's language may have words of its own for them, under their id: "Letters/welcome/Header".
std::string HeaderOf(const MailboxMessageDTO& letter);
std::string MessageOf(const MailboxMessageDTO& letter);

}  // namespace vexa
