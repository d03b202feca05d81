// A picture out of focus: it was drawn half as wide and high, into the lower left of the scene.
#include "post-grade"

#ifdef FRAGMENT
void main() {
    vec2 point = 1.0 / vec2(textureSize(Scene, 0));
    vec2 at = min(At * 0.5, 0.5 - point * 1.5);
    // Three looks around the place: one alone would show the large points as steps.
    vec3 sum = texture(Scene, at + point * vec2(0.9, 0.25)).rgb + texture(Scene, at + point * vec2(-0.65, 0.65)).rgb +
               texture(Scene, at + point * vec2(-0.25, -0.9)).rgb;
    Picture = Graded(sum / 3.0);
}
#endif
