#pragma once

#include "server/Database.h"

namespace server {

// Those of teams, their members, and players that are invited or have asked to join. What an earlier version has made
// is brought up to date.
void MakeTeamTables(Database& database);

}  // namespace server
