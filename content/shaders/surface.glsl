// Matt surfaces in the colours of their vertices: nearly everything. All light is worked out at the vertices;
// only the shadow is asked for at each point.
#include "mesh"

layout(std140) uniform Values {
    vec4 Color;  // = 1 1 1 1
    float Glow;  // = 0
};

#ifdef VERTEX
out vec4 Shaded;
#ifndef FAR
out vec3 Sunlit;
out vec3 InShadowMap;
#endif

void main() {
    vec3 point = ToWorld(Position);
    vec3 normal = TurnToWorld(Normal);
    vec3 color = Linear(VertexColor.rgb * Tint.rgb * Color.rgb);
    vec3 ambient = color * (Ambient(normal) + Glow), sun = color * SunLight.rgb * max(dot(normal, ToSun.xyz), 0.0);
#ifdef FAR
    Shaded.rgb = Seen(ambient + sun, Air(point));
#else
    Shade(point, ambient, sun, Shaded.rgb, Sunlit);
    InShadowMap = ShadowPoint(point, normal);
#endif
    Shaded.a = VertexColor.a * Tint.a * Color.a;
    gl_Position = ViewProjection * vec4(point, 1.0);
}
#else
in vec4 Shaded;
out vec4 Picture;

#ifdef FAR
void main() { Picture = Shaded; }
#else
in vec3 Sunlit;
in vec3 InShadowMap;

void main() { Picture = Shaded + vec4(Sunlit * SunReaches(InShadowMap), 0.0); }
#endif
#endif
