// Blended over the picture: colour adds to it, alpha darkens it.
#include "screen"

#ifdef FRAGMENT
uniform sampler2D Source;
uniform float Glow;
uniform float Vignette;
out vec4 Picture;

void main() {
    vec2 side = At * 2.0 - 1.0;
    float corner = dot(side, side) * 0.5;
    Picture = vec4(texture(Source, At).rgb * Glow, 1.0 - Vignette * corner * corner);
}
#endif
