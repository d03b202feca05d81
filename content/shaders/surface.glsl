// Matt surfaces in the colours of their vertices: nearly everything. All light is worked out at the vertices;
// only shadows and headlights are asked for at each point.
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
#ifdef BEAM
out vec3 Lamplit;
out vec3 InBeam;
#endif

void main() {
    vec3 point = ToWorld(Position);
    vec3 normal = TurnToWorld(Normal);
    vec3 color = Linear(VertexColor.rgb * Tint.rgb * Color.rgb);
    vec3 ambient = color * (Ambient(normal) + Glow), sun = color * SunLight.rgb * max(dot(normal, ToSun.xyz), 0.0);
#ifdef FAR
    Shaded.rgb = SeenMatt(ambient + sun, Air(point));
#else
    Shade(point, ambient, sun, Shaded.rgb, Sunlit);
    InShadowMap = ShadowPoint(point, normal);
#endif
#ifdef BEAM
    float faces = clamp(1.0 + 2.0 * dot(normal, normalize(BeamFrom.xyz - point)), 0.0, 1.0);
    Lamplit = Seen(ambient + sun + UnderLamps(color) * faces, Air(point)) - Shaded.rgb - Sunlit;
    InBeam = BeamPoint(point);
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
#ifdef BEAM
in vec3 Lamplit;
in vec3 InBeam;
#endif

void main() {
#if defined(KERB)
    Picture = Shaded + vec4(Sunlit * SunOnGround(InShadowMap), 0.0);
#elif defined(WALL)
    Picture = Shaded + vec4(Sunlit * SunOnWall(InShadowMap), 0.0);
#else
    Picture = Shaded + vec4(Sunlit * SunReaches(InShadowMap), 0.0);
#endif
#ifdef BEAM
    Picture.rgb += Lamplit * Beam(InBeam);
#endif
}
#endif
#endif
