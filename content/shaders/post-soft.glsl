// A picture out of focus, which was blurred at a quarter of its width and height.
#include "post-grade"

#ifdef FRAGMENT
uniform sampler2D Soft;

void main() { Picture = Graded(texture(Soft, At).rgb); }
#endif
