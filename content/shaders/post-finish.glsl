// Smooths the steps along edges, adds the glow of bright things, deepens the colours and darkens the corners.
#include "screen"

#ifdef FRAGMENT
uniform sampler2D Scene;
uniform sampler2D GlowPicture;
uniform float Glow;
uniform float Vignette;
uniform float Richness;
uniform float Contrast;
out vec4 Picture;

float Bright(vec3 color) { return color.g * 0.7 + color.r * 0.3; }

// Along an edge lie points of the same brightness: their mean hides the step.
vec3 Smoothed() {
    ivec2 here = ivec2(gl_FragCoord.xy);
    vec3 own = texelFetch(Scene, here, 0).rgb;
    vec3 up = texelFetch(Scene, here + ivec2(0, 1), 0).rgb, down = texelFetch(Scene, here - ivec2(0, 1), 0).rgb;
    vec3 right = texelFetch(Scene, here + ivec2(1, 0), 0).rgb, left = texelFetch(Scene, here - ivec2(1, 0), 0).rgb;
    vec2 along = abs(vec2(Bright(up - down), Bright(left - right)));
    float contrast = along.x + along.y;
    along *= step(0.06, contrast) * min(contrast * 4.8, 0.6) / (max(along.x, along.y) + 0.01);
    // What goes both ways meets the neighbours at the corners, which lie on the edge as this point does.
    vec2 share = along * (1.0 - along.yx);
    return own + share.x * ((left + right) * 0.5 - own) + share.y * ((up + down) * 0.5 - own);
}

#ifdef RUSH
vec3 Rushed(vec3 color, vec2 side, float corner);
#endif

void main() {
    vec2 side = At * 2.0 - 1.0;
    float corner = dot(side, side) * 0.5;
    vec3 color = Smoothed();
#ifdef RUSH
    color = Rushed(color, side, corner);
#endif
    color += texture(GlowPicture, At).rgb * Glow;
    color = mix(vec3(Bright(color)), color, Richness);
    color = mix(color, color * color * (3.0 - 2.0 * color), Contrast);
    Picture = vec4(color * (1.0 - Vignette * corner * corner), 1.0);
}
#endif
