#ifdef VERTEX
uniform mat4 ViewProjection;
layout(location = 0) in vec3 Position;
layout(location = 4) in vec4 Row0;
layout(location = 5) in vec4 Row1;
layout(location = 6) in vec4 Row2;
layout(location = 7) in vec4 Tint;
out float Opacity;

void main() {
    Opacity = Tint.a;
    vec4 p = vec4(Position, 1.0);
    gl_Position = ViewProjection * vec4(dot(Row0, p), dot(Row1, p), dot(Row2, p), 1.0);
}
#else
in float Opacity;
out vec4 Cover;

void main() { Cover = vec4(Opacity, Opacity * gl_FragCoord.z, 0.0, 1.0); }
#endif
