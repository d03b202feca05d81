// Flat pictures and particles, in colours that are already lit.
#include "frame"

#ifdef VERTEX
layout(location = 0) in vec4 Middle;  // w: softness
layout(location = 1) in vec3 Right;
layout(location = 2) in vec4 Up;  // w: relief
layout(location = 3) in vec4 SpriteColor;
out vec4 Color;
out vec2 At;
out vec3 Round;  // -1..1 across the sprite, and the softness

void main() {
    At = vec2(float(gl_VertexID & 1), float(gl_VertexID >> 1));
    vec2 side = At * 2.0 - 1.0;
    Color = SpriteColor;
    Round = vec3(side, Middle.w);
    vec3 off = Right * side.x + Up.xyz * side.y;
    vec3 point = Middle.xyz + off;
    Color.rgb *= 1.0 + Up.w * off.y / max(length(Up.xyz), 0.001);
    gl_Position = ViewProjection * vec4(point, 1.0);
    // Puffs are thick: as if it stood that much nearer, one on the ground isn't cut off by it.
    if (Middle.w != 0.0) {
        vec3 toEye = Eye.xyz - point;
        // One that lies flat or is drawn out is as thin as it looks from here.
        float thick = abs(dot(cross(Right, Up.xyz), toEye)) / max(length(Up.xyz), length(Right));
        // Smoke and dust beside a wall would be cut into strips by it: their lumps reach further.
        if (Up.w > 0.0) thick += min(thick * 1.5, 1.2);
        vec4 nearer = ViewProjection * vec4(point + toEye * min(thick / dot(toEye, toEye), 0.5), 1.0);
        gl_Position.z = nearer.z / nearer.w * gl_Position.w;
    }
}
#else
uniform sampler2D Source;
uniform float Fold;  // 1 where the blending doesn't ask for alpha
in vec4 Color;
in vec2 At;
in vec3 Round;
out vec4 Picture;

void main() {
    vec4 color = Color * texture(Source, At);
    float edge = clamp((1.0 - dot(Round.xy, Round.xy)) / max(Round.z, 0.001), 0.0, 1.0);
    color.a *= Round.z > 0.0 ? edge * edge * (3.0 - 2.0 * edge) : 1.0;
    // A chip has six sides; each of its faces looks another way.
    if (Round.z < 0.0) {
        vec2 off = abs(Round.xy) * vec2(1.0, 1.15);
        float slant = off.x * 0.5 + off.y * 0.866;
        vec2 face = off.x > slant ? vec2(1.0, 0.0) : vec2(0.5, 0.866);
        color.rgb *= 0.88 + 0.12 * dot(face * sign(Round.xy), vec2(0.4, 0.92));
        color.a *= clamp((0.866 - max(off.x, slant)) * 24.0, 0.0, 1.0);
    }
    Picture = vec4(color.rgb * mix(1.0, color.a, Fold), color.a);
}
#endif
