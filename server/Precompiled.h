#pragma once

// Headers that nearly every file of the servers needs, read once for all of these files. Each file still includes what
// it uses.
#include "engine/base/Precompiled.h"
#include "protocol/EventRecords.h"
#include "protocol/PlayerRecords.h"
#include "protocol/relay/Asio.h"
#include "server/Database.h"
