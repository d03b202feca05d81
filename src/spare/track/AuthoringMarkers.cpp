/*
 * Registers the six authoring components under their class names while static objects are
 * initialized. Footprint is a plain struct and needs no registration.
 */
#include "spare/track/AuthoringMarkers.h"

namespace vexa {

static RegisterComponent<SplineBlockPoint> registeredPoint("SplineBlockPoint");
static RegisterComponent<TrackPathPointGenerator> registeredPoints("TrackPathPointGenerator");
static RegisterComponent<TrackWriter> registeredWriter("TrackWriter");
static RegisterComponent<RoadSides> registeredSides("RoadSides");
static RegisterComponent<EnvironmentAreaSource> registeredArea("EnvironmentAreaSource");
static RegisterComponent<EnvironmentBlockGenerator> registeredBlocks("EnvironmentBlockGenerator");

}  // namespace vexa
