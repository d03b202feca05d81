// What all things of a picture share. Colours of light are linear, those of the air as the screen shows them.
layout(std140) uniform Frame {
    mat4 ViewProjection;
    mat4 ShadowFromWorld;
    vec4 Eye;          // w: seconds
    vec4 ToSun;        // w: share of the sun that reaches into shadows
    vec4 SunLight;
    vec4 AmbientUp;    // falls from above
    vec4 AmbientDown;  // comes back from the ground
    vec4 Haze;         // w: 1 / distance
    vec4 HazeGlow;     // around the sun; w: height of the base
    vec4 Zenith;       // w: 1 / height over which the haze thins out
    vec4 MiddleSky;    // halfway up
    vec4 LampLight;    // none by day
    vec4 BeamFrom;     // w: its reach
    vec4 BeamAlong;    // 1 / its reach long; zero without headlights
};

// From light to what a screen shows. Bright colours keep their hue; only what shines strongly turns white.
vec3 Film(vec3 light) {
    float most = max(light.r, max(light.g, light.b));
    light += max(most - 2.0, 0.0) * 0.12;
    return sqrt(light * inversesqrt(1.0 + most * most));
}

// The colour that far points fade to, and in w how much of their own is left.
vec4 Air(vec3 point) {
    vec3 path = point - Eye.xyz;
    float distance = length(path);
    float height = max(0.5 * (point.y + Eye.y) - HazeGlow.w, 0.0);
    float left = exp2(-distance * Haze.w * exp2(-height * Zenith.w));
    float towardsSun = max(dot(path, ToSun.xyz) / distance, 0.0);
    towardsSun *= towardsSun;
    towardsSun *= towardsSun;
    return vec4(Haze.rgb + (1.0 - Haze.rgb) * HazeGlow.rgb * (towardsSun * towardsSun), left);
}

vec3 Seen(vec3 light, vec4 air) { return mix(air.rgb, Film(light), air.w); }
