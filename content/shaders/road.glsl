// Asphalt with the marks of its years, what the wind left on it, puddles, and a sheen of the low sun at a flat angle.
#include "mesh"

layout(std140) uniform Values {
    vec4 Color;   // = 1 1 1 1
    vec4 Cover;   // = 1 1 1 1
    float Marks;  // = 1
    float Sheen;  // = 0.35
    float Lift;   // = 0
};

#ifdef VERTEX
out vec4 Base;   // w: how much the sun lights it
out vec3 Gloss;
#ifdef WET
out vec3 ToEye;
#endif
out vec3 InShadowMap;
out vec3 InBeam;
out vec2 At;
out vec4 AirLight;

void main() {
    vec3 point = ToWorld(Position);
    vec3 normal = TurnToWorld(Normal);
    Base = vec4(Linear(VertexColor.rgb * Tint.rgb * Color.rgb), max(dot(normal, ToSun.xyz), 0.0));
    AirLight = Air(point);
    vec3 view = normalize(Eye.xyz - point);
    float slant = 1.0 - max(dot(normal, view), 0.0);
    float towards = max(dot(-view, ToSun.xyz), 0.0);
    slant *= slant;
    slant *= slant;
    Gloss = (SunLight.rgb * towards * towards * 0.12 + AmbientUp.rgb * 0.25) * (slant * Sheen);
#ifdef WET
    ToEye = Eye.xyz - point;
#endif
    InShadowMap = ShadowPoint(point, normal);
    InBeam = BeamPoint(point);
    At = vec2(Uv.x / 17.0 + 0.5, Uv.y / 12.8);
    // Paint lies on the road: a little nearer to the eye, but at the same place of the picture.
    gl_Position = ViewProjection * vec4(mix(point, Eye.xyz, Lift), 1.0);
}
#else
uniform sampler2D Wear;  // = 0.5 0 0 1
#ifdef LITTERED
uniform sampler2D Litter;  // = 0 0 0 1
#endif
in vec4 Base;
in vec3 Gloss;
#ifdef WET
in vec3 ToEye;
#endif
in vec3 InShadowMap;
in vec3 InBeam;
in vec2 At;
in vec4 AirLight;
out vec4 Picture;

#ifdef WET
// The sky as still water shows it, and in w how much of it: most far away, little from above, where the water is dark.
vec4 Mirrored() {
    float up = clamp(normalize(ToEye).y, 0.0, 1.0), low = 1.0 - up;
    return vec4(mix(MiddleSky.rgb, Zenith.rgb, min(0.4 + up * 2.0, 1.0)), 0.12 + 0.6 * low * low * low);
}
#endif

#ifdef LITTERED
// The more has gathered, the more layers lie there: the later ones are darker and redder.
vec3 Covered(vec3 road, float amount) {
    vec4 litter = texture(Litter, At * vec2(2.0, 15.0));
    vec3 lies = litter.rgb * clamp(amount * 9.0 - vec3(0.5, 2.5, 5.0), 0.0, 1.0);
    vec3 light = lies * mat3(1.0, 0.85, 0.6, 1.0, 0.55, 0.25, 1.0, 0.55, 0.3);
    return mix(road, Cover.rgb * Cover.rgb * light * litter.a, lies.r + lies.g + lies.b);
}
#else
vec3 Covered(vec3 road, float amount) { return mix(road, Cover.rgb * Cover.rgb, amount); }
#endif

void main() {
    vec3 wear = texture(Wear, At).rgb;
    float sun = mix(SunOnGround(InShadowMap), 1.0, ToSun.w);
    vec3 color = Covered(Base.rgb * (1.0 + Marks * (wear.r - 0.5) * 2.0), wear.g);
    vec3 light = color * (AmbientUp.rgb + SunLight.rgb * (Base.w * sun)) + Gloss * sun;
#ifdef BEAM
    light += UnderLamps(color) * Beam(InBeam);
#endif
#ifdef WET
    // The tarmac is dark around the water, which begins softly.
    light *= 1.0 - clamp(wear.b * 1.2 - 0.25, 0.0, 0.35);
    Picture = vec4(Seen(light, AirLight), 1.0);
    vec4 mirrored = Mirrored();
    Picture.rgb = mix(Picture.rgb, mirrored.rgb, clamp(wear.b * 7.0 - 3.3, 0.0, 1.0) * mirrored.w * AirLight.w);
#else
    Picture = vec4(Seen(light, AirLight), 1.0);
#endif
}
#endif
