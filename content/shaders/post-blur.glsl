#include "screen"

#ifdef FRAGMENT
uniform sampler2D Source;
uniform vec2 Step;
out vec4 Picture;

// A bell curve that is four steps wide to each side, cut off after eight. Each look takes two steps at once.
void main() {
    vec3 sum = texture(Source, At).rgb * 0.1032;
    sum += (texture(Source, At + Step * 1.477).rgb + texture(Source, At - Step * 1.477).rgb) * 0.1910;
    sum += (texture(Source, At + Step * 3.446).rgb + texture(Source, At - Step * 3.446).rgb) * 0.1404;
    sum += (texture(Source, At + Step * 5.415).rgb + texture(Source, At - Step * 5.415).rgb) * 0.0807;
    sum += (texture(Source, At + Step * 7.385).rgb + texture(Source, At - Step * 7.385).rgb) * 0.0363;
    Picture = vec4(sum, 1.0);
}
#endif
