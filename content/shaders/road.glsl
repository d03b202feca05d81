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
out vec3 Mirror; // the sky as still water shows it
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
    // Far water shows the dark hills, nearer water the sky above them; from high above one sees through it.
    float high = clamp(view.y, 0.0, 1.0), low = 1.0 - high;
    vec3 sky = mix(MiddleSky.rgb, Zenith.rgb, smoothstep(0.0, 0.35, high));
    float glint = max(dot(vec3(-view.x, view.y, -view.z), ToSun.xyz), 0.0);
    Mirror = sky * sky * (0.06 + 1.5 * low * low * low * low);
    Mirror += AmbientUp.rgb * 0.06 + SunLight.g * (0.35 * pow(glint, 40.0));
    Mirror = mix(AmbientDown.rgb * 0.25, Mirror, smoothstep(0.04, 0.12, high));
    InShadowMap = ShadowPoint(point, normal);
    InBeam = BeamPoint(point);
    At = vec2(Uv.x / 17.0 + 0.5, Uv.y / 12.8);
    // Paint lies on the road: a little nearer to the eye, but at the same place of the picture.
    gl_Position = ViewProjection * vec4(mix(point, Eye.xyz, Lift), 1.0);
}
#else
uniform sampler2D Wear;  // = 0.5 0 0 1
in vec4 Base;
in vec3 Gloss;
in vec3 Mirror;
in vec3 InShadowMap;
in vec3 InBeam;
in vec2 At;
in vec4 AirLight;
out vec4 Picture;

void main() {
    vec3 wear = texture(Wear, At).rgb;
    float sun = mix(SunOnGround(InShadowMap), 1.0, ToSun.w);
    vec3 color = mix(Base.rgb * (1.0 + Marks * (wear.r - 0.5) * 2.0), Cover.rgb * Cover.rgb, wear.g);
    vec3 light = color * (AmbientUp.rgb + SunLight.rgb * (Base.w * sun)) + Gloss * sun;
#ifdef BEAM
    light += UnderLamps(color) * Beam(InBeam);
#endif
#ifdef WET
    // The tarmac darkens where it is wet; from half on, water stands on it and mirrors the sky.
    float wet = wear.b * 2.0;
    light *= 1.0 - 0.4 * min(wet, 1.0);
    light += Mirror * max(wet - 1.0, 0.0);
#endif
    Picture = vec4(Seen(light, AirLight), 1.0);
}
#endif
