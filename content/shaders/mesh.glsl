#include "frame"

#ifdef VERTEX
layout(location = 0) in vec3 Position;
layout(location = 1) in vec3 Normal;
layout(location = 2) in vec4 VertexColor;
layout(location = 3) in vec2 Uv;
layout(location = 4) in vec4 Row0;
layout(location = 5) in vec4 Row1;
layout(location = 6) in vec4 Row2;
layout(location = 7) in vec4 Tint;

vec3 ToWorld(vec3 local) {
    vec4 p = vec4(local, 1.0);
    return vec3(dot(Row0, p), dot(Row1, p), dot(Row2, p));
}

vec3 TurnToWorld(vec3 local) {
    return normalize(vec3(dot(Row0.xyz, local), dot(Row1.xyz, local), dot(Row2.xyz, local)));
}

vec3 Linear(vec3 color) { return color * color; }

// Where to look in the shadow map: a little in front of the surface, so that it doesn't shade itself.
vec3 ShadowPoint(vec3 point, vec3 normal) { return (ShadowFromWorld * vec4(point + normal * 0.09, 1.0)).xyz; }

// What the screen shows of a matt surface in a shadow, and what the sun adds to that elsewhere.
void Shade(vec3 point, vec3 ambient, vec3 sun, out vec3 shaded, out vec3 sunlit) {
    vec4 air = Air(point);
    shaded = Seen(ambient + sun * ToSun.w, air);
    sunlit = Seen(ambient + sun, air) - shaded;
}

vec3 Ambient(vec3 normal) { return mix(AmbientDown.rgb, AmbientUp.rgb, normal.y * 0.5 + 0.5); }

// Where a point lies in the headlights' beam, in parts of its reach: aside, above and ahead.
vec3 BeamPoint(vec3 point) {
    vec3 way = point - BeamFrom.xyz;
    return vec3(way.x * BeamAlong.z - way.z * BeamAlong.x, way.y * length(BeamAlong.xyz), dot(way, BeamAlong.xyz));
}
#else
#include "fours"

// Four looks around a place of a shadow map, so many of its points away, take the teeth from the edges.
float Blurred(highp sampler2DShadow map, vec3 at, vec2 away) {
    vec3 ahead = vec3(away, 0.0) / 2048.0, aside = vec3(-away.y, away.x, 0.0) / 2048.0;
#ifdef FINE_SLOPES
    // Each point takes one of them and asks its neighbours for the others, as far as these lie at the same place.
    vec2 apart = vec2(length(dFdxFine(at.xy)), length(dFdyFine(at.xy))) * 2048.0;
    vec2 shares = clamp(2.0 - apart * 1.2, 0.0, 1.0);
    vec2 side = PlaceInFour() * shares;
    float sun = texture(map, at + (ahead + aside) * (0.5 * side.x) + (ahead - aside) * (0.5 * side.y));
    sun -= dFdxFine(sun) * (0.5 * side.x);
    return sun - dFdyFine(sun) * (0.5 * side.y);
#else
    return 0.25 * (texture(map, at + ahead) + texture(map, at - ahead) + texture(map, at + aside) +
                   texture(map, at - aside));
#endif
}

uniform highp sampler2DShadow ShadowMap;

float SunReaches(vec3 shadowPoint) { return Blurred(ShadowMap, shadowPoint, vec2(0.6, 0.6)); }

uniform highp sampler2DShadow StillShadows;
uniform sampler2D MovingShadows;

// The same with soft edges, for what cars drive on. Who drives under a bridge throws no shadow on it.
float SunOnGround(vec3 shadowPoint) {
    float sun = Blurred(StillShadows, shadowPoint, vec2(1.5, 0.5));
    vec2 cover = texture(MovingShadows, shadowPoint.xy).rg;
    return sun * (1.0 - cover.r * step(cover.g, (shadowPoint.z + 0.004) * cover.r + 0.004));
}

// A fan that is as wide as a car at its start and fades with the distance.
// It follows hills, but spares the road under a bridge.
vec3 Beam(vec3 at) {
    float ahead = max(at.z, 0.0);
    vec2 off = at.xy / (vec2(0.022, 0.05) + ahead * vec2(0.5, 0.3));
    float inside = max(1.0 - dot(off, off), 0.0), left = max(1.0 - ahead, 0.0);
    return LampLight.rgb * (9.0 * inside * inside * left * left * min(ahead * 12.0, 1.0));
}
#endif
