// Earth, grass, sand: a wide field of colour with soft patches, and small tufts and
// stones near the eye, so that it never looks like plastic.
#include "mesh"

layout(std140) uniform Values {
    vec4 Color;        // = 1 1 1 1
    vec4 PatchColor;   // = 0.86 0.8 0.66 1
    float PatchSize;   // = 38
};

#ifdef VERTEX
out vec4 Shaded;  // w: how much of the fine pattern shows
out vec3 Sunlit;
out vec3 InShadowMap;
out vec3 InBeam;
out vec2 At;
out vec4 AirLight;
#if defined(BEAM) || defined(VERGE)
out vec4 Earth;  // its colour; w: 0 beside the tarmac, 1 from the rail on
#endif

void main() {
    vec3 point = ToWorld(Position);
    vec3 normal = TurnToWorld(Normal);
    vec3 color = Linear(VertexColor.rgb * Tint.rgb * Color.rgb);
#if defined(VERGE)
    Earth = vec4(color, clamp((abs(Uv.x) - 8.3) / 3.2, 0.0, 1.0));
#elif defined(BEAM)
    Earth = vec4(color, 1.0);
#endif
    // The bright back of a ridge is thinner than a pixel from below, and would be a broken line.
    float facing = dot(normal, normalize(Eye.xyz - point));
    color *= mix(1.0, clamp(0.4 + facing * 5.0, 0.0, 1.0), clamp((point.y - Eye.y) / 20.0, 0.0, 1.0));
    AirLight = Air(point);
    vec3 sun = color * SunLight.rgb * (max(dot(normal, ToSun.xyz), 0.0));
    Shaded.rgb = color * Ambient(normal) + sun * ToSun.w;
    Shaded.w = smoothstep(0.86, 0.95, AirLight.w) * (1.0 - smoothstep(50.0, 80.0, distance(point, Eye.xyz)));
    Sunlit = sun * (1.0 - ToSun.w);
#ifdef FAR
    Shaded.rgb += Sunlit;
#endif
    InShadowMap = ShadowPoint(point, normal);
    InBeam = BeamPoint(point);
    At = point.xz / PatchSize;
    gl_Position = ViewProjection * vec4(point, 1.0);
}
#else
uniform sampler2D Noise;
in vec4 Shaded;
in vec3 Sunlit;
in vec3 InShadowMap;
in vec3 InBeam;
in vec2 At;
in vec4 AirLight;
#if defined(BEAM) || defined(VERGE)
in vec4 Earth;
#endif
out vec4 Picture;

void main() {
    vec4 patches = texture(Noise, At);
    vec3 tone = mix(vec3(1.0), PatchColor.rgb, smoothstep(0.42, 0.58, patches.r)) * (0.9 + 0.2 * patches.g);
    vec3 light = Shaded.rgb;
#ifdef BEAM
    light += UnderLamps(Earth.rgb) * Beam(InBeam);
#endif
#ifndef FAR
    light += Sunlit * SunOnGround(InShadowMap);
    vec2 small = texture(Noise, At * 14.0).rg;
    tone *= 1.0 + Shaded.w * (0.13 * smoothstep(0.62, 0.68, small.g) - 0.17 * smoothstep(0.6, 0.66, small.r));
#endif
#ifdef VERGE
    // What the wind left on the road is as plain here, and runs out in tongues.
    tone = mix(vec3(1.0), tone, smoothstep(0.0, 0.3, Earth.w - 0.4 * patches.g));
#endif
    Picture = vec4(Seen(light * tone, AirLight), 1.0);
}
#endif
