#pragma once

// What most files of this room and those above it know of a race, compiled once for all.
#include "career/CupManager.h"
#include "career/PlayerLapTimes.h"
#include "career/RaceObject.h"
#include "core/flow/EventManager.h"
#include "player/Precompiled.h"
#include "progression/PlayerProgressionManager.h"
#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"
#include "vehicle/drive/Drv_CarControllerV3.h"
