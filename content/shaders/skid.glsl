#include "frame"

#ifdef VERTEX
uniform vec2 Ring;  // where the newest piece lies, and how many there are
layout(location = 0) in vec3 Position;
layout(location = 1) in vec4 Mark;
out vec4 Color;

void main() {
    float age = mod(Ring.x - float(gl_VertexID / 4) + Ring.y, Ring.y) / Ring.y;
    Color = vec4(Mark.rgb, Mark.a * Air(Position).w * min(4.0 - 4.0 * age, 1.0));
    gl_Position = ViewProjection * vec4(Position, 1.0);
}
#else
in vec4 Color;
out vec4 Picture;

void main() { Picture = Color; }
#endif
