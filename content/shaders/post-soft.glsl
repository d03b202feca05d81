// A picture out of focus: it was drawn half as wide and high, into the lower left of the scene.
#include "post-grade"

#ifdef FRAGMENT
void main() {
    vec2 last = 0.5 - 0.5 / vec2(textureSize(Scene, 0));
    Picture = Graded(texture(Scene, min(At * 0.5, last)).rgb);
}
#endif
