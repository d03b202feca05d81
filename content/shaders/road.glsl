// Asphalt with the marks of its years, and a sheen of the low sun at a flat angle.
#include "mesh"

layout(std140) uniform Values {
    vec4 Color;   // = 1 1 1 1
    float Marks;  // = 1
    float Sheen;  // = 0.35
};

#ifdef VERTEX
out vec3 Shaded;
out vec3 Sunlit;
out vec3 InShadowMap;
out vec2 At;
out vec4 AirLight;

void main() {
    vec3 point = ToWorld(Position);
    vec3 normal = TurnToWorld(Normal);
    vec3 color = Linear(VertexColor.rgb * Tint.rgb * Color.rgb);
    AirLight = Air(point);
    vec3 view = normalize(Eye.xyz - point);
    float slant = 1.0 - max(dot(normal, view), 0.0);
    float towards = max(dot(-view, ToSun.xyz), 0.0);
    slant *= slant;
    vec3 sheen = (SunLight.rgb * towards * towards * 0.12 + AmbientUp.rgb * 0.25) * (slant * slant * Sheen);
    vec3 sun = (color * max(dot(normal, ToSun.xyz), 0.0) * SunLight.rgb + sheen);
    Shaded = color * Ambient(normal) + sun * ToSun.w;
    Sunlit = sun * (1.0 - ToSun.w);
    InShadowMap = ShadowPoint(point, normal);
    At = vec2(Uv.x / 17.0 + 0.5, Uv.y / 12.8);
    gl_Position = ViewProjection * vec4(point, 1.0);
}
#else
uniform sampler2D Wear;  // = 0.5 0.5 0.5 1
in vec3 Shaded;
in vec3 Sunlit;
in vec3 InShadowMap;
in vec2 At;
in vec4 AirLight;
out vec4 Picture;

void main() {
    float tone = 1.0 + Marks * (texture(Wear, At).g - 0.5) * 2.0;
    Picture = vec4(Seen((Shaded + Sunlit * SunReaches(InShadowMap)) * tone, AirLight), 1.0);
}
#endif
