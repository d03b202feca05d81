/*
 * Registers three components by name during static initialisation; the plain TrackBlock base gets
 * no registration here.
 */
#include "track/build/TrackBlock.h"

namespace vexa {

static RegisterComponent<TrackBlockShapeInfo> registeredShape("TrackBlockShapeInfo");
static RegisterComponent<TrackBlockSource> registeredSource("TrackBlockSource");
static RegisterComponent<DynamicTrackBlock> registeredBlock("DynamicTrackBlock");

}  // namespace vexa
