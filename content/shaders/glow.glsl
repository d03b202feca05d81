// Lamps, screens, boost flames: shines by itself, whatever the light.
#include "mesh"

layout(std140) uniform Values {
    vec4 Color;      // = 1 1 1 1
    float Strength;  // = 2.5
};

#ifdef VERTEX
out vec4 Shine;

void main() {
    vec3 point = ToWorld(Position);
    vec4 air = Air(point);
    Shine = vec4(Linear(VertexColor.rgb * Tint.rgb * Color.rgb) * Strength * air.w + air.rgb,
                 VertexColor.a * Tint.a * Color.a);
    gl_Position = ViewProjection * vec4(point, 1.0);
}
#else
in vec4 Shine;
out vec4 Picture;

void main() { Picture = vec4(Film(Shine.rgb), Shine.a); }
#endif
