#pragma once

// Headers about races that most files need in src/career and in the rooms above it. They are compiled once for all of
// these files.
#include "career/CupManager.h"
#include "career/PlayerLapTimes.h"
#include "career/RaceObject.h"
#include "core/flow/EventManager.h"
#include "player/Precompiled.h"
#include "progression/PlayerProgressionManager.h"
#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"
#include "vehicle/drive/Drv_CarControllerV3.h"
