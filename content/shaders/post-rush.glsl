// The finish of the picture's lower sides, which are drawn towards the eye when it is fast. A shader of its own,
// because software renderers work both ways of an `if` for every point.
#define RUSH
#include "post-finish"

#ifdef FRAGMENT
uniform float Rush;
uniform vec2 Calm;  // it begins so far beside the middle, and ends so far above it

vec3 Rushed(vec3 color) {
    vec2 side = At * 2.0 - 1.0;
    // The sky stands still: drawn out, its stars would double.
    float ground = 1.0 - smoothstep(Calm.y - 0.35, Calm.y, side.y);
    float pull = Rush * ground * smoothstep(Calm.x, Calm.x + 0.2, abs(side.x)) * (Corner() - 0.3);
    // Each point begins at another place between two steps: else edges would show as so many copies.
    vec2 step = side * (pull * 0.007);
    vec2 from = At - step * fract(52.98 * fract(dot(gl_FragCoord.xy, vec2(0.0671, 0.00584))));
    vec3 drawn = textureLod(Scene, from, 0.0).rgb + textureLod(Scene, from - step, 0.0).rgb +
                 textureLod(Scene, from - step * 2.0, 0.0).rgb + textureLod(Scene, from - step * 3.0, 0.0).rgb;
    return mix(color, drawn * 0.25, smoothstep(0.0, 0.06, pull));
}
#endif
