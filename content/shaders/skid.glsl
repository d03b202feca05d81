#include "frame"

#ifdef VERTEX
layout(location = 0) in vec3 Position;
layout(location = 1) in vec4 Mark;
out vec4 Color;

void main() {
    Color = vec4(Mark.rgb, Mark.a * Air(Position).w);
    gl_Position = ViewProjection * vec4(Position, 1.0);
}
#else
in vec4 Color;
out vec4 Picture;

void main() { Picture = Color; }
#endif
