// Smooths the steps along edges, adds the glow of bright things, deepens the colours, darkens the corners and
// draws the sides of the picture towards the eye when it is fast.
#include "screen"

#ifdef FRAGMENT
uniform sampler2D Scene;
uniform sampler2D GlowPicture;
uniform float Glow;
uniform float Vignette;
uniform float Richness;
uniform float Contrast;
uniform float Rush;
out vec4 Picture;

float Bright(vec3 color) { return color.g * 0.7 + color.r * 0.3; }

void main() {
    ivec2 here = ivec2(gl_FragCoord.xy);
    vec3 own = texelFetch(Scene, here, 0).rgb;
    float up = Bright(texelFetch(Scene, here + ivec2(0, 1), 0).rgb);
    float down = Bright(texelFetch(Scene, here - ivec2(0, 1), 0).rgb);
    float right = Bright(texelFetch(Scene, here + ivec2(1, 0), 0).rgb);
    float left = Bright(texelFetch(Scene, here - ivec2(1, 0), 0).rgb);

    // Along the edge lie points of the same brightness: their mean hides the step. A loop of one turn, as
    // software renderers leave it early where a whole block of points has no edge, but work both ways of an `if`.
    vec2 along = vec2(up - down, left - right);
    vec3 color = own;
    for (float contrast = abs(along.x) + abs(along.y); contrast > 0.06; contrast = 0.0) {
        vec2 step = along * (min(contrast * 4.8, 0.6) / (max(abs(along.x), abs(along.y)) + 0.01));
        step /= vec2(textureSize(Scene, 0));
        color = (textureLod(Scene, At + step, 0.0).rgb + textureLod(Scene, At - step, 0.0).rgb) * 0.5;
    }

    vec2 side = At * 2.0 - 1.0;
    float corner = dot(side, side) * 0.5;
    // The sky stands still: drawn out, its stars would double.
    float ground = smoothstep(0.55, 0.2, side.y);
    for (float pull = Rush * ground * (corner - 0.3); pull > 0.01; pull = 0.0) {
        // Each point begins at another place between two steps: else edges would show as so many copies.
        vec2 step = side * (pull * 0.007);
        vec2 from = At - step * fract(52.98 * fract(dot(gl_FragCoord.xy, vec2(0.0671, 0.00584))));
        color = (textureLod(Scene, from, 0.0).rgb + textureLod(Scene, from - step, 0.0).rgb +
                 textureLod(Scene, from - step * 2.0, 0.0).rgb + textureLod(Scene, from - step * 3.0, 0.0).rgb) * 0.25;
    }
    color += texture(GlowPicture, At).rgb * Glow;
    color = mix(vec3(Bright(color)), color, Richness);
    color = mix(color, color * color * (3.0 - 2.0 * color), Contrast);
    Picture = vec4(color * (1.0 - Vignette * corner * corner), 1.0);
}
#endif
