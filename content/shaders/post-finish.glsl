// Smooths the steps along edges and adds the glow of bright things.
#include "post-grade"

#ifdef FRAGMENT
#include "fours"

uniform sampler2D GlowPicture;
uniform float Glow;

vec3 Beside(ivec2 way) { return texelFetch(Scene, ivec2(gl_FragCoord.xy) + way, 0).rgb; }

// Along an edge lie points of the same brightness: their mean hides the step.
vec3 Smoothed() {
    vec3 own = Beside(ivec2(0));
    // Left and right may change places, as may up and down.
    vec2 side = PlaceInFour();
    vec3 right = Beside(ivec2(side.x, 0)), up = Beside(ivec2(0, side.y));
#ifdef FINE_SLOPES
    vec3 left = own - dFdxFine(own) * side.x, down = own - dFdyFine(own) * side.y;
#else
    vec3 left = Beside(ivec2(-side.x, 0)), down = Beside(ivec2(0, -side.y));
#endif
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
#ifndef PLAIN
    color += texture(GlowPicture, At).rgb * Glow;
#endif
    Picture = Graded(color);
}
#endif
