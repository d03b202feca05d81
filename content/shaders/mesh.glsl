#include "frame"

// What headlights add to a colour in the middle of their beam. Bright ones would lose it there, and blind.
vec3 UnderLamps(vec3 color) {
    return LampLight.rgb * color * (13.0 / (1.0 + 11.0 * max(color.r, max(color.g, color.b))));
}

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

// What the screen shows of a matt surface. However squarely the sun meets it, it stays darker than lamps,
// which alone glow: PostEffects::GlowFrom lies between the two.
vec3 SeenMatt(vec3 light, vec4 air) {
    vec3 color = min(Film(light), 1.0);
    float most = max(color.r, max(color.g, color.b));
    return mix(air.rgb, color * (1.0 - 0.2 * max(most - 0.85, 0.0)), air.w);
}

// What the screen shows of a matt surface in a shadow, and what the sun adds to that elsewhere.
void Shade(vec3 point, vec3 ambient, vec3 sun, out vec3 shaded, out vec3 sunlit) {
    vec4 air = Air(point);
    shaded = Seen(ambient + sun * ToSun.w, air);
    sunlit = SeenMatt(ambient + sun, air) - shaded;
}

// The sky is a little brighter on one side of the sun: what lies in the shadow keeps its shape.
vec3 Ambient(vec3 normal) {
    float side = normal.x * ToSun.z - normal.z * ToSun.x;
    return mix(AmbientDown.rgb, AmbientUp.rgb, normal.y * 0.5 + 0.5) * (1.0 + 0.25 * side);
}

// Where a point lies in the headlights' beam, in parts of its reach: aside, above and ahead.
vec3 BeamPoint(vec3 point) {
    vec3 way = point - BeamFrom.xyz;
    return vec3(way.x * BeamAlong.z - way.z * BeamAlong.x, way.y * length(BeamAlong.xyz), dot(way, BeamAlong.xyz));
}
#else
#include "fours"

const float MapPoint = 1.0 / 2048.0;

// Two looks into a shadow map, so many of its points to each side of a place.
float SunAround(highp sampler2DShadow map, vec3 at, vec2 aside) {
    vec3 away = vec3(aside * MapPoint, 0.0);
#ifdef FINE_SLOPES
    // One of them is the neighbour's, as far as that lies at the same place. They look along the way that lies between
    // the two, so that what they find differs as their places do: were it the same, an edge would look like a comb.
    vec2 apart = dFdxFine(at.xy);
    float gap = length(apart) + 1e-7;
    float reach = length(away) * clamp(2.0 - gap * (1.2 / MapPoint), 0.0, 1.0), side = PlaceInFour().x * reach;
    float sun = texture(map, at + vec3(apart * (side / gap), 0.0));
    return sun - dFdxFine(sun) * (side / (gap + 2.0 * reach));
#else
    return 0.5 * (texture(map, at + away) + texture(map, at - away));
#endif
}

uniform highp sampler2DShadow ShadowMap;

// Half a point to each side is enough to take the teeth from the edges.
float SunReaches(vec3 shadowPoint) { return SunAround(ShadowMap, shadowPoint, vec2(0.6, 0.6)); }

uniform highp sampler2DShadow StillShadows;
uniform sampler2D MovingShadows;

// How much sun passes what stands still, how much of a place moving things cover, and that times their depth. Four
// points look to different sides and share what they find: the maps alone would show their own points as teeth.
vec3 ShadowsOnGround(vec3 at) {
#ifdef FINE_SLOPES
    // As far as their neighbours lie at the same place.
    vec4 apart = abs(vec4(dFdxFine(at.xy), dFdyFine(at.xy)));
    vec2 side = PlaceInFour() * clamp(2.0 - (apart.xz + apart.yw) * (1.6 / MapPoint), 0.0, 1.0);
    vec3 aside = vec3(side.x * 1.6 + side.y * 0.8, side.y * 1.6 - side.x * 0.4, 0.0) * MapPoint;
    const vec3 ahead = vec3(0.4, 0.8, 0.0) * MapPoint;
    float sun = 0.5 * (texture(StillShadows, at + aside + ahead) + texture(StillShadows, at + aside - ahead));
    vec3 found = vec3(sun, texture(MovingShadows, at.xy + side * (1.5 * MapPoint)).rg);
    // A point that looks aside at all shares by halves: with less, an edge would lie elsewhere for every other point.
    vec2 share = clamp(side * 4.0, -0.5, 0.5);
    found -= dFdxFine(found) * share.x;
    return found - dFdyFine(found) * share.y;
#else
    const vec3 ahead = vec3(0.5, 1.0, 0.0) * MapPoint;
    float sun = 0.5 * (SunAround(StillShadows, at + ahead, vec2(1.0, -0.5)) +
                       SunAround(StillShadows, at - ahead, vec2(1.0, -0.5)));
    return vec3(sun, texture(MovingShadows, at.xy).rg);
#endif
}

// A car under a bridge throws no shadow on it.
float PastMoving(float sun, vec2 cover, float depth) {
    return sun * (1.0 - smoothstep(0.0, 1.0, cover.x) * step(cover.y, (depth + 0.004) * cover.x + 0.004));
}

// The same with soft edges, for what cars drive on.
float SunOnGround(vec3 shadowPoint) {
    vec3 found = ShadowsOnGround(shadowPoint);
    return PastMoving(found.x, found.yz, shadowPoint.z);
}

// With soft edges for the shadows of cars alone: a wall that looked so far to its sides for others would find itself.
float SunOnWall(vec3 shadowPoint) {
    float sun = SunAround(StillShadows, shadowPoint, vec2(0.6, 0.6));
#ifdef FINE_SLOPES
    float side = PlaceInFour().x;
#else
    const float side = 1.0;
#endif
    vec2 aside = vec2(1.8, 1.8 * side) * MapPoint;
    vec2 cover = 0.5 * (texture(MovingShadows, shadowPoint.xy + aside).rg +
                        texture(MovingShadows, shadowPoint.xy - aside).rg);
#ifdef FINE_SLOPES
    cover -= dFdxFine(cover) * (0.5 * side);  // half of it is the neighbour's, who looks along the other diagonal
#endif
    return PastMoving(sun, cover, shadowPoint.z);
}

// A fan that is as wide as a car at its start and fades with the distance.
// It follows hills, but spares the road under a bridge.
float Beam(vec3 at) {
    float ahead = max(at.z, 0.0);
    vec2 off = at.xy / (vec2(0.022, 0.05) + ahead * vec2(0.5, 0.3));
    float inside = max(1.0 - dot(off, off), 0.0), left = max(1.0 - ahead, 0.0);
    return inside * inside * left * left * min(ahead * 12.0, 1.0);
}
#endif
