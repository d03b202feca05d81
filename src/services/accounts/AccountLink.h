#pragma once

#include "services/accounts/LoginProvider.h"

namespace vexa {

// Links the login to the player. When another player belongs to it, he is asked which of the two goes on, and nothing
// changes until he has answered; with `onlyIfBetter` a weaker one is left alone.
void LinkAccount(LoginProvider& provider, bool isSocial, bool onlyIfBetter);

}  // namespace vexa
