// Windows: dark from the front, all sky at a flat angle. Meant for the blending "Premultiplied", or opaque.
#include "mesh"
#include "shine"

layout(std140) uniform Values {
    vec4 Color;    // = 0.1 0.13 0.17 0.8
    float Mirror;  // = 0.1
};

#ifdef VERTEX
out vec4 Base;
out vec3 SurfaceNormal;
out vec3 ToEye;
out vec4 AirLight;
out float Opacity;

void main() {
    vec3 point = ToWorld(Position);
    SurfaceNormal = TurnToWorld(Normal);
    Base = vec4(Linear(VertexColor.rgb * Tint.rgb * Color.rgb), VertexColor.a * Color.a);
    Opacity = Tint.a;
    ToEye = Eye.xyz - point;
    AirLight = Air(point);
    gl_Position = ViewProjection * vec4(point, 1.0);
}
#else
in vec4 Base;
in vec3 SurfaceNormal;
in vec3 ToEye;
in vec4 AirLight;
in float Opacity;
out vec4 Picture;

void main() {
    vec3 normal = normalize(SurfaceNormal);
    vec3 view = normalize(ToEye);
    float share = MirrorShare(Facing(normal, view), Mirror);
    float glint = pow(max(dot(normal, normalize(view + ToSun.xyz)), 0.0), 300.0);
    vec3 light = Base.rgb * 0.6 + Mirrored(reflect(-view, normal)) * share + SunLight.rgb * glint * 2.0;
    float cover = min(Base.a + share + glint, 1.0);
    Picture = vec4(Seen(light, AirLight) * cover, cover) * Opacity;
}
#endif
