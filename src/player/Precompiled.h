#pragma once

// The same for the rooms above this one: what most of them know of the player, the catalog and the screens.
#include "backend/GameConfig.h"
#include "core/Precompiled.h"
#include "core/flow/StateBase.h"
#include "core/popups/PopUpManager.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/tracks/TrackData.h"
#include "player/record/PlayerData.h"
