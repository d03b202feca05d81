// Debug lines, in world space.
#ifdef VERTEX
layout(location = 0) in vec3 Position;
layout(location = 1) in vec4 LineColor;
uniform mat4 WorldToPicture;
out vec4 Tint;

void main() {
    Tint = LineColor;
    gl_Position = WorldToPicture * vec4(Position, 1.0);
}
#else
in vec4 Tint;
out vec4 Picture;

void main() { Picture = Tint; }
#endif
