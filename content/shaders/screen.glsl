// One triangle that covers the whole picture; needs three vertices and no data.
#ifdef VERTEX
out vec2 At;

void main() {
    At = vec2(float(gl_VertexID >> 1), float(gl_VertexID & 1)) * 2.0;
    gl_Position = vec4(At * 2.0 - 1.0, 0.0, 1.0);
}
#else
in vec2 At;
#endif
