#include "screen"

#ifdef FRAGMENT
uniform sampler2D Source;
uniform vec2 Step;
out vec4 Picture;

void main() {
    vec3 sum = texture(Source, At).rgb * 0.227;
    sum += (texture(Source, At + Step * 1.385).rgb + texture(Source, At - Step * 1.385).rgb) * 0.316;
    sum += (texture(Source, At + Step * 3.231).rgb + texture(Source, At - Step * 3.231).rgb) * 0.0703;
    Picture = vec4(sum, 1.0);
}
#endif
