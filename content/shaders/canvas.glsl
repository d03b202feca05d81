// Letters and shapes of the canvas: the atlas holds premultiplied colours.
#ifdef VERTEX
layout(location = 0) in vec2 inPosition;
layout(location = 1) in vec2 inTexel;
layout(location = 2) in vec4 inColor;
uniform vec2 Screen, Texel;
out vec2 uv;
out vec4 color;

void main() {
    gl_Position = vec4(inPosition * Screen - 1.0, 0.0, 1.0);
    uv = inTexel * Texel;
    color = inColor;
}
#else
uniform sampler2D Picture;
uniform float Opacity;
in vec2 uv;
in vec4 color;
out vec4 result;

void main() { result = texture(Picture, uv) * color * Opacity; }
#endif
