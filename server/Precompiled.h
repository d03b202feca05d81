#pragma once

// The same for the servers.
#include "engine/base/Precompiled.h"
#include "protocol/EventRecords.h"
#include "protocol/PlayerRecords.h"
#include "protocol/relay/Asio.h"
#include "server/Database.h"
