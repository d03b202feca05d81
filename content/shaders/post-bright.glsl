// Keeps what is bright enough to glow, an eighth as wide and a quarter as high.
#include "screen"

#ifdef FRAGMENT
uniform sampler2D Source;
uniform vec2 Step;
uniform float From;
out vec4 Picture;

vec3 Bright(vec2 at) {
    vec3 color = texture(Source, at).rgb;
    float light = max(color.r, max(color.g, color.b));
    return color * max(light - From, 0.0) / (1.0 - From);
}

void main() {
    Picture = vec4((Bright(At + Step) + Bright(At - Step) + Bright(At + vec2(Step.x, -Step.y)) +
                    Bright(At + vec2(-Step.x, Step.y))) * 0.25, 1.0);
}
#endif
