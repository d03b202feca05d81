#pragma once

// What nearly every file of the servers needs, as in the engine's own Precompiled.h.
#include "engine/base/Precompiled.h"
#include "protocol/EventRecords.h"
#include "protocol/PlayerRecords.h"
#include "protocol/relay/Asio.h"
#include "server/Database.h"
