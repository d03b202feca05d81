// Car paint under clear coat. The mask's red, green and blue say where each of the three colours lies; where
// it is black, the main picture shows alone. The decal layer covers both.
#include "mesh"
#include "shine"

layout(std140) uniform Values {
    vec4 Color;          // = 1 1 1 1
    vec4 _ColorRed;      // = 0.85 0.2 0.14 1
    vec4 _ColorGreen;    // = 0.95 0.93 0.88 1
    vec4 _ColorBlue;     // = 0.12 0.13 0.16 1
    float Coat;          // = 0.05
    float Flakes;        // = 0.35
    float _Transparency; // = 1
};

#ifdef VERTEX
out vec4 Base;
out vec3 Light;
out vec3 SunNormal;
out vec3 ToEye;
out vec3 InShadowMap;
out vec2 At;
out vec4 AirLight;

void main() {
    vec3 point = ToWorld(Position);
    vec3 normal = TurnToWorld(Normal);
    Base = vec4(Linear(VertexColor.rgb * Tint.rgb * Color.rgb), VertexColor.a * Tint.a * Color.a);
    SunNormal = normal;
    ToEye = Eye.xyz - point;
    // At night a car stands in the light of those that follow it.
    Light = Ambient(normal) + LampLight.rgb * (0.25 + 0.65 * max(dot(normal, normalize(ToEye)), 0.0));
    InShadowMap = ShadowPoint(point, normal);
    AirLight = Air(point);
    At = Uv;
    gl_Position = ViewProjection * vec4(point, 1.0);
}
#else
uniform sampler2D _TextureMain;      // = 1 1 1 1
uniform sampler2D _TextureDecal;     // = 0 0 0 0
uniform sampler2D _TextureSplatmap;  // = 1 0 0 1
uniform sampler2D _DiffuseRamp;      // = 1 1 1 1
uniform sampler2D _SpecularRamp;     // = 1 1 1 1
in vec4 Base;
in vec3 Light;
in vec3 SunNormal;
in vec3 ToEye;
in vec3 InShadowMap;
in vec2 At;
in vec4 AirLight;
out vec4 Picture;

void main() {
    vec3 normal = normalize(SunNormal);
    vec3 view = normalize(ToEye);
    // Edges between the paints stay as sharp as the picture, however near or flat they are seen.
    vec3 mask = texture(_TextureSplatmap, At).rgb;
    mask = clamp((mask - 0.5) / max(fwidth(mask), 0.02) + 0.5, 0.0, 1.0);
    vec3 paint = _ColorRed.rgb * mask.r + _ColorGreen.rgb * mask.g + _ColorBlue.rgb * mask.b;
    paint = (paint + max(1.0 - mask.r - mask.g - mask.b, 0.0)) * texture(_TextureMain, At).rgb;
    vec4 decal = texture(_TextureDecal, At);
    paint = mix(paint, decal.rgb, decal.a);
    vec3 color = Base.rgb * paint * paint;
    // White would burn out in the sun and lose its shapes. It has no metal in it either.
    float white = min(color.r, min(color.g, color.b));
    float flakes = Flakes * (1.0 - white);
    color *= 1.0 - 0.52 * white;

    float sun = max(dot(normal, ToSun.xyz), 0.0);
    float reaches = max(SunReaches(InShadowMap), ToSun.w);
    vec3 halfway = normalize(view + ToSun.xyz);
    float glint = max(dot(normal, halfway), 0.0);
    float facing = Facing(normal, view);

    // Metal flakes brighten the paint where it faces the eye; the coat above mirrors sky and sun. A flat door mirrors
    // the sun all over: its paint must show through. Gaps have no coat.
    vec3 light = Light * (1.0 + flakes * (1.0 - facing)) +
                 SunLight.rgb * texture(_DiffuseRamp, vec2(sun, 0.5)).rgb * (sun + flakes * pow(glint, 12.0)) * reaches;
    vec3 coat = Mirrored(reflect(-view, normal)) * MirrorShare(facing, Coat);
    coat += SunLight.rgb * texture(_SpecularRamp, vec2(glint, 0.5)).rgb * (pow(glint, 90.0) * reaches * 0.3);
    coat *= clamp(Base.g * 4.0 - 1.5, 0.0, 1.0);
    Picture = vec4(Seen((color * light + coat), AirLight), Base.a * _Transparency);
}
#endif
