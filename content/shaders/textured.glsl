// Like "surface", with a picture on it.
#include "mesh"

layout(std140) uniform Values {
    vec4 Color;  // = 1 1 1 1
    float Glow;  // = 0
};

#ifdef VERTEX
out vec3 Shaded;
out vec4 Sunlit;
out vec3 InShadowMap;
out vec2 At;
out vec4 AirLight;

void main() {
    vec3 point = ToWorld(Position);
    vec3 normal = TurnToWorld(Normal);
    vec3 color = Linear(VertexColor.rgb * Tint.rgb * Color.rgb);
    AirLight = Air(point);
    vec3 sun = color * SunLight.rgb * (max(dot(normal, ToSun.xyz), 0.0));
    Shaded = color * (Ambient(normal) + Glow) + sun * ToSun.w;
    Sunlit = vec4(sun * (1.0 - ToSun.w), VertexColor.a * Tint.a * Color.a);
    InShadowMap = ShadowPoint(point, normal);
    At = Uv;
    gl_Position = ViewProjection * vec4(point, 1.0);
}
#else
uniform sampler2D Texture;
in vec3 Shaded;
in vec4 Sunlit;
in vec3 InShadowMap;
in vec2 At;
in vec4 AirLight;
out vec4 Picture;

void main() {
    vec4 own = texture(Texture, At);
    vec3 light = Shaded + Sunlit.rgb * SunReaches(InShadowMap);
    Picture = vec4(Seen(own.rgb * own.rgb * light, AirLight), own.a * Sunlit.a);
}
#endif
