// Trees, bushes, grass: sways in the wind, the more the higher, and lets some sun through.
#include "mesh"

layout(std140) uniform Values {
    vec4 Color;         // = 1 1 1 1
    float Sway;         // = 0.05
    float Translucent;  // = 0.35
};

#ifdef VERTEX
out vec3 Shaded;
out vec3 Sunlit;
out vec3 InShadowMap;

void main() {
    vec3 point = ToWorld(Position);
    float height = max(point.y - Row1.w, 0.0);
    float phase = Eye.w * 1.7 + Row0.w * 0.3 + Row2.w * 0.2;
    point.xz += vec2(sin(phase), cos(phase * 0.8)) * (Sway * height * 0.25);
    vec3 normal = TurnToWorld(Normal);
    vec3 color = Linear(VertexColor.rgb * Tint.rgb * Color.rgb);
    float facing = dot(normal, ToSun.xyz);
    vec3 sun = color * SunLight.rgb * (max(mix(facing, 1.0, Translucent * 0.5), Translucent * 0.4));
    Shade(point, color * Ambient(normal), sun, Shaded, Sunlit);
    InShadowMap = ShadowPoint(point, normal * 5.0);
    gl_Position = ViewProjection * vec4(point, 1.0);
}
#else
in vec3 Shaded;
in vec3 Sunlit;
in vec3 InShadowMap;
out vec4 Picture;

void main() { Picture = vec4(Shaded + Sunlit * SunReaches(InShadowMap), 1.0); }
#endif
