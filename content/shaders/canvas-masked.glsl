// As canvas, inside of a rounded mask, and for textures with straight colours.
#ifdef VERTEX
layout(location = 0) in vec2 inPosition;
layout(location = 1) in vec2 inTexel;
layout(location = 2) in vec4 inColor;
uniform vec2 Screen, Texel;
out vec2 uv;
out vec2 pixel;
out vec4 color;

void main() {
    gl_Position = vec4(inPosition * Screen - 1.0, 0.0, 1.0);
    uv = inTexel * Texel;
    pixel = inPosition;
    color = inColor;
}
#else
uniform sampler2D Picture;
uniform float Opacity;
uniform vec4 Mask;  // middle and half size in pixels
uniform float Radius;
uniform vec4 SoftEdges, Fades;  // left, lower, right, upper, in pixels
uniform float IsStraight;
in vec2 uv;
in vec2 pixel;
in vec4 color;
out vec4 result;

void main() {
    vec4 texel = texture(Picture, uv);
    texel.rgb *= mix(1.0, texel.a, IsStraight);
    vec2 beyond = abs(pixel - Mask.xy) - Mask.zw + Radius;
    float distance = length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - Radius;
    vec4 inside = clamp(vec4(pixel - SoftEdges.xy, SoftEdges.zw - pixel) / Fades, 0.0, 1.0);
    float fade = inside.x * inside.y * inside.z * inside.w;
    result = texel * color * Opacity * clamp(0.5 - distance, 0.0, 1.0) * fade;
}
#endif
