#pragma once

// Headers about the player, the catalog and the screens. Most files in the rooms above src/player need them, so they
// are compiled once for all of these files.
#include "backend/GameConfig.h"
#include "core/Precompiled.h"
#include "core/flow/StateBase.h"
#include "core/popups/PopUpManager.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/tracks/TrackData.h"
#include "player/record/PlayerData.h"
