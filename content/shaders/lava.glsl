// Lava: it shines between dark crusts that drift slowly.
#include "mesh"

layout(std140) uniform Values {
    vec4 Color;      // = 1 1 1 1
    float Strength;  // = 2.2
};

#ifdef VERTEX
out vec3 Glow;
out vec2 At;
out vec4 AirLight;

void main() {
    vec3 point = ToWorld(Position);
    Glow = Linear(VertexColor.rgb * Tint.rgb * Color.rgb) * Strength;
    At = point.xz / 90.0;
    AirLight = Air(point);
    gl_Position = ViewProjection * vec4(point, 1.0);
}
#else
uniform sampler2D Noise;
in vec3 Glow;
in vec2 At;
in vec4 AirLight;
out vec4 Picture;

void main() {
    float drift = Eye.w * 0.004;
    vec2 bent = At + (texture(Noise, At * 0.7 - drift).rg - 0.5) * 0.5;
    float crack = abs(texture(Noise, bent + drift).r - 0.5);
    float heat = 1.0 - smoothstep(0.0, 0.16, crack);
    vec3 light = Glow * (0.06 + heat * heat) + Glow.r * vec3(0.5, 0.3, 0.05) * pow(heat, 6.0);
    Picture = vec4(Seen(light, AirLight), 1.0);
}
#endif
