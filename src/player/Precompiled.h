#pragma once

// What most files of the rooms above this one need of the player, the catalog and the screens, compiled once for all.
#include "backend/GameConfig.h"
#include "core/Precompiled.h"
#include "core/flow/StateBase.h"
#include "core/popups/PopUpManager.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/tracks/TrackData.h"
#include "player/record/PlayerData.h"
