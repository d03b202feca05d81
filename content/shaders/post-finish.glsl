// Smooths the steps along edges and adds the glow of bright things.
#include "post-grade"

#ifdef FRAGMENT
uniform sampler2D GlowPicture;
uniform float Glow;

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

vec3 Rushed(vec3 color);

void main() {
    vec3 color = Smoothed();
#ifdef RUSH
    color = Rushed(color);
#endif
    Picture = Graded(color + texture(GlowPicture, At).rgb * Glow);
}
#endif
