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
uniform float Stars;
in vec2 At;
out vec4 Picture;

// One star in some cells of the sky, each of a brightness of its own. Drawn here, for the painted sky is too coarse.
float Star() {
    const float rows = 110.0, columns = 420.0;
    float row = floor(At.y * rows);
    float middle = (row + 0.5) / rows;
    // As many cells in a row as its circle has room for, so that all are about as wide.
    float around = ceil(columns * cos(middle * middle * 1.5707963));
    vec2 cells = vec2(At.x * around, At.y * rows);
    vec2 cell = vec2(floor(cells.x), row);
    float chance = fract(sin(dot(cell, vec2(12.9898, 78.233))) * 43758.5453);
    vec2 spot = 0.3 + 0.4 * fract(vec2(chance * 71.0, chance * 193.0));
    vec2 away = (cells - cell - spot) * vec2(6.2831853 / columns, 3.1415927 * middle / rows);  // radians
    float brightness = 0.35 + 6.0 * (chance - 0.9);
    return step(0.9, chance) * brightness * smoothstep(0.0022, 0.0007, length(away));
}

void main() {
    vec4 sky = texture(Sky, At);
#ifdef STARS
    sky.rgb = 1.0 - (1.0 - sky.rgb) * (1.0 - min(Star() * Stars * sky.a, 1.0) * 0.93);
#endif
    Picture = vec4(sky.rgb, 1.0);
}
#endif
