// People who lean and bounce where they stand, each at his own moment.
#include "mesh"

layout(std140) uniform Values {
    vec4 Color;    // = 1 1 1 1
    float Lean;    // = 0.04
    float Bounce;  // = 0.04
};

#ifdef VERTEX
void Move(inout vec3 point, out vec3 normal, out float sun) {
    float height = Uv.x;  // above his feet
    float moment = Eye.w * 3.4 + point.x * 1.1 + point.z * 0.8;
    point += height * vec3(Lean * sin(moment), Bounce * abs(cos(moment)), Lean * cos(moment * 0.7));
    normal = TurnToWorld(Normal);
    sun = max(dot(normal, ToSun.xyz), 0.05);
}
#endif
#include "moving"
