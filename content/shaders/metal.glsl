// Rims, bumpers, railings: mirrors the sky in its own colour.
#include "mesh"
#include "shine"

layout(std140) uniform Values {
    vec4 Color;       // = 0.8 0.82 0.85 1
    float Roughness;  // = 0.35
};

#ifdef VERTEX
out vec4 Base;
out vec3 SurfaceNormal;
out vec3 ToEye;
out vec3 InShadowMap;
out vec4 AirLight;

void main() {
    vec3 point = ToWorld(Position);
    SurfaceNormal = TurnToWorld(Normal);
    Base = vec4(Linear(VertexColor.rgb * Tint.rgb * Color.rgb), VertexColor.a * Tint.a * Color.a);
    ToEye = Eye.xyz - point;
    InShadowMap = ShadowPoint(point, SurfaceNormal);
    AirLight = Air(point);
    gl_Position = ViewProjection * vec4(point, 1.0);
}
#else
in vec4 Base;
in vec3 SurfaceNormal;
in vec3 ToEye;
in vec3 InShadowMap;
in vec4 AirLight;
out vec4 Picture;

void main() {
    vec3 normal = normalize(SurfaceNormal);
    vec3 view = normalize(ToEye);
    float reaches = max(SunReaches(InShadowMap), ToSun.w);
    float glint = max(dot(normal, normalize(view + ToSun.xyz)), 0.0);
    vec3 rough = mix(AmbientDown.rgb, AmbientUp.rgb, normal.y * 0.5 + 0.5) +
                 SunLight.rgb * (max(dot(normal, ToSun.xyz), 0.0) * reaches);
    vec3 light = mix(Mirrored(reflect(-view, normal)), rough, Roughness);
    light += SunLight.rgb * (pow(glint, mix(160.0, 12.0, Roughness)) * reaches * (1.4 - Roughness));
    Picture = vec4(Seen(Base.rgb * light, AirLight), Base.a);
}
#endif
