#pragma once

#include <memory>

#include "core/UseEngine.h"
#include "engine/graphics/Camera.h"
#include "engine/shapes/Mesh.h"
#include "engine/shapes/Spline.h"

namespace vexa {

// What the editor draws over a track: signs to touch, rings and bands. All are flat and in plain colours.
namespace EditorShapes {

// A disc where the road may go on.
std::shared_ptr<const Mesh> Step();
// Stands on a Step, pointing forward.
std::shared_ptr<const Mesh> Arrow();
// A cross on the segment before the last one. Touching it removes the last segment.
std::shared_ptr<const Mesh> Cross();
// The handle at the road's end: touching it begins to lengthen the road.
std::shared_ptr<const Mesh> Plus();
// A flag where the road has to come back to: green when the next step can reach it.
std::shared_ptr<const Mesh> Flag(bool isInReach);
// A ring round the chosen thing.
std::shared_ptr<const Mesh> Ring(float radius);
// A strip along a stretch of road, as wide as the road. `start` and `length` are shares of the whole road.
std::shared_ptr<const Mesh> Band(const Spline& road, float start, float length, Color color);

// The number of corners with which a shape looks round.
constexpr int RoundCorners = 48;
// Adds a flat disc to the mesh. Its edge fades out over `fade` metres, so that it doesn't look jagged.
void AddDisc(Mesh& mesh, Vector3 middle, float radius, Color color, float fade = 0.8f, int corners = RoundCorners);

// Lets a stretch of the road, given as for Band, light up once, after `delay` seconds.
void Glow(const Spline& road, float start, float length, Object& parent, float delay = 0);

// From now on, keeps the sign turned towards the camera, so that a disc looks round. For an arrow, `way` is the
// direction in which it points. Without `way` the sign stands upright in the picture: a plus that leans would look like
// a cross.
void FaceViewer(Object& sign, Vector3 way = {});
// Puts a sign where the viewer sees it on that spot, but `inFront` metres nearer to him: so no road or bridge hides it.
// FaceViewer must have been called for the sign before.
void PutOn(Object& sign, Vector3 spot, float inFront = 30);
// Whether a finger on the picture touches the sign, or the ground close to it.
bool IsTouched(const Object& sign, const Camera& eye, Vector2 finger);

// Makes an object that shows the mesh.
Object& Show(std::shared_ptr<const Mesh> mesh, const char* name, Object& parent);

}  // namespace EditorShapes

}  // namespace vexa
