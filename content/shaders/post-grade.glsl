// The last step of every picture with effects: deeper colours, darker corners.
#include "screen"

#ifdef FRAGMENT
uniform sampler2D Scene;
uniform float Vignette;
uniform float Richness;
uniform float Contrast;
out vec4 Picture;

float Bright(vec3 color) { return color.g * 0.7 + color.r * 0.3; }

// 0 in the middle, 1 in the corners.
float Corner() {
    vec2 side = At * 2.0 - 1.0;
    return dot(side, side) * 0.5;
}

vec4 Graded(vec3 color) {
    color = mix(vec3(Bright(color)), color, Richness);
    color = mix(color, color * color * (3.0 - 2.0 * color), Contrast);
    return vec4(color * (1.0 - Vignette * Corner() * Corner()), 1.0);
}
#endif
