#pragma once

#include "protocol/ServiceRecords.h"

namespace vexa {

// Links a login to the player. When another player belongs to it, he is asked which of the two goes on; with
// `onlyIfBetter` a weaker one is left alone.
void LinkAccount(const LoginTokenDTO& login, bool isSocial, bool onlyIfBetter);

}  // namespace vexa
