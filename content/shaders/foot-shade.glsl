// The soft dark spot round the foot of what stands on the ground. Uv goes from -1 to 1 across it.
#include "mesh"

layout(std140) uniform Values {
    vec4 Color;  // = 0.09 0.08 0.2 0.65
    float Lift;  // = 0.02
};

#ifdef VERTEX
out vec2 At;
out float Strength;

void main() {
    vec3 point = ToWorld(Position);
    At = Uv;
    Strength = Color.a * Air(point).w;
    // A little nearer to the eye, but at the same place of the picture: the ground is nowhere quite flat.
    gl_Position = ViewProjection * vec4(mix(point, Eye.xyz, Lift), 1.0);
}
#else
in vec2 At;
in float Strength;
out vec4 Picture;

void main() {
    float inside = max(1.0 - dot(At, At), 0.0);
    Picture = vec4(Color.rgb, Strength * smoothstep(0.0, 1.0, inside));
}
#endif
