// Paints the whole sky into a picture: around it from left to right, from the horizon up to the zenith. The
// rows lie closer near the horizon, where there is more to see.
#include "frame"

#ifdef VERTEX
out vec2 At;

void main() {
    At = vec2(float(gl_VertexID >> 1), float(gl_VertexID & 1)) * 2.0;
    gl_Position = vec4(At * 2.0 - 1.0, 0.0, 1.0);
}
#else
uniform vec4 Top, Middle, Horizon, SunGlow;
uniform vec4 CloudColor;  // w: how much of the sky
uniform vec4 Aurora;     // w: how strong
uniform sampler2D Noise;
in vec2 At;
out vec4 Picture;

float Cloud(vec2 place) {
    float shape = texture(Noise, place).r * 0.62 + texture(Noise, place * 2.7 + 0.3).r * 0.26 +
                  texture(Noise, place * 6.1 + 0.7).g * 0.12;
    return smoothstep(0.68 - 0.36 * CloudColor.w, 0.78 - 0.3 * CloudColor.w, shape);
}

// Adds light without ever leaving what a screen can show.
vec3 Brighten(vec3 color, vec3 light) { return 1.0 - (1.0 - color) * (1.0 - light); }

void main() {
    float turn = At.x * 6.2831853;
    float height = At.y * At.y * 1.5707963;
    vec3 direction = vec3(sin(turn) * cos(height), sin(height), cos(turn) * cos(height));
    float up = direction.y;

    vec3 sky = mix(Horizon.rgb, Middle.rgb, smoothstep(0.0, 0.24, up));
    sky = mix(sky, Top.rgb, smoothstep(0.1, 0.7, up));
    float sun = max(dot(direction, ToSun.xyz), 0.0);
    float near = pow(sun, 12.0);
    sky = Brighten(sky, SunGlow.rgb * (0.45 * near + 0.5 * pow(sun, 160.0)));

    // Curtains of light: sharp below, fading upwards.
    float fold = texture(Noise, vec2(At.x * 2.0, 0.37)).r * 0.5 + texture(Noise, vec2(At.x * 4.0, 0.71)).g * 0.14;
    float above = up - fold * 0.62 + 0.1;
    float rays = 0.6 + 0.8 * texture(Noise, vec2(At.x * 22.0, 0.13)).r;
    float curtain = smoothstep(0.0, 0.035, above) * exp(-max(above, 0.0) * 7.0) * rays;
    sky = Brighten(sky, min(Aurora.rgb * (Aurora.w * curtain), vec3(1.0)));

    // Clouds hang in a layer: far ones are flat and close together.
    vec2 place = direction.xz / (up + 0.12) * 0.11;
    float cloud = Cloud(place);
    float thicker = Cloud(place + ToSun.xz * 0.012);
    vec3 lit = Brighten(CloudColor.rgb * (1.0 - 0.2 * thicker), SunGlow.rgb * near * 0.5);
    float cover = cloud * smoothstep(0.02, 0.16, up) * 0.85;
    sky = mix(sky, lit, cover);
    // Like the haze: only the sun itself glows. Alpha is how much of the stars gets through.
    Picture = vec4(sky * 0.93, (1.0 - cover) * smoothstep(0.03, 0.2, up));
}
#endif
