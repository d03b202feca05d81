// Lamps, screens, boost flames: shines by itself, whatever the light.
#include "mesh"

layout(std140) uniform Values {
    vec4 Color;      // = 1 1 1 1
    float Strength;  // = 2.5
};

#ifdef VERTEX
out vec4 Shine;
out vec4 AirLight;

void main() {
    vec3 point = ToWorld(Position);
    AirLight = Air(point);
    Shine = vec4(Linear(VertexColor.rgb * Tint.rgb * Color.rgb) * Strength,
                 VertexColor.a * Tint.a * Color.a);
    gl_Position = ViewProjection * vec4(point, 1.0);
}
#else
in vec4 Shine;
in vec4 AirLight;
out vec4 Picture;

void main() { Picture = vec4(Seen(Shine.rgb, AirLight), Shine.a); }
#endif
