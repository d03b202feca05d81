#pragma once

#include "server/Database.h"

namespace server {

// Makes the tables of teams, their members, and players that are invited or have asked to join. Tables of an earlier
// version are brought up to date.
void MakeTeamTables(Database& database);

}  // namespace server
