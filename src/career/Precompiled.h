#pragma once

// The same for the rooms from here on: what most of them know of a race.
#include "career/CupManager.h"
#include "career/PlayerLapTimes.h"
#include "career/RaceObject.h"
#include "core/flow/EventManager.h"
#include "player/Precompiled.h"
#include "progression/PlayerProgressionManager.h"
#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"
#include "vehicle/drive/Drv_CarControllerV3.h"
