// People who lean and bounce where they stand, each at his own moment.
#include "mesh"

layout(std140) uniform Values {
    vec4 Color;    // = 1 1 1 1
    float Lean;    // = 0.04
    float Bounce;  // = 0.04
};

#ifdef VERTEX
out vec3 Shaded;
out vec3 Sunlit;
out vec3 InShadowMap;

void main() {
    vec3 point = ToWorld(Position);
    float height = Uv.x;  // above his feet
    float moment = Eye.w * 3.4 + point.x * 1.1 + point.z * 0.8;
    point += height * vec3(Lean * sin(moment), Bounce * abs(cos(moment)), Lean * cos(moment * 0.7));
    vec3 normal = TurnToWorld(Normal);
    vec3 color = Linear(VertexColor.rgb * Tint.rgb * Color.rgb);
    Shade(point, color * Ambient(normal), color * SunLight.rgb * max(dot(normal, ToSun.xyz), 0.05), Shaded, Sunlit);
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
