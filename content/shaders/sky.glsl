#include "frame"

#ifdef VERTEX
layout(location = 0) in vec3 Direction;
layout(location = 1) in vec2 Uv;
out vec2 At;

void main() {
    At = Uv;
    gl_Position = (ViewProjection * vec4(Eye.xyz + Direction, 1.0)).xyww;
}
#else
uniform sampler2D Sky;
in vec2 At;
out vec4 Picture;

void main() { Picture = vec4(texture(Sky, At).rgb, 1.0); }
#endif
