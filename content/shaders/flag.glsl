// Cloth that hangs on a pole: waves run along it, higher towards its free end, and some sun shines through.
#include "mesh"

layout(std140) uniform Values {
    vec4 Color;         // = 1 1 1 1
    float Wave;         // = 0.12
    float Translucent;  // = 0.5
};

#ifdef VERTEX
void Move(inout vec3 point, out vec3 normal, out float sun) {
    float free = Uv.x;  // metres from the pole
    float side = Uv.y;
    vec3 across = TurnToWorld(Normal) * side;
    vec3 along = cross(across, vec3(0.0, 1.0, 0.0));
    vec3 pole = point - along * free;
    float moment = free * 4.0 - Eye.w * 7.0 + pole.x * 0.7 + pole.z * 0.9;
    point += across * (Wave * free * sin(moment));
    float slope = Wave * (sin(moment) + 4.0 * free * cos(moment));
    normal = normalize(across - along * slope) * side;
    float facing = dot(normal, ToSun.xyz);
    sun = max(facing, -facing * Translucent);
}
#endif
#include "moving"
