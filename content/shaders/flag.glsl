// Cloth that hangs on a pole: waves run along it, higher towards its free end, and some sun shines through.
#include "mesh"

layout(std140) uniform Values {
    vec4 Color;         // = 1 1 1 1
    float Wave;         // = 0.12
    float Translucent;  // = 0.5
};

#ifdef VERTEX
out vec3 Shaded;
out vec3 Sunlit;
out vec3 InShadowMap;

void main() {
    vec3 point = ToWorld(Position);
    float free = Uv.x;  // metres from the pole
    float side = Uv.y;
    vec3 across = TurnToWorld(Normal) * side;
    vec3 along = cross(across, vec3(0.0, 1.0, 0.0));
    vec3 pole = point - along * free;
    float moment = free * 4.0 - Eye.w * 7.0 + pole.x * 0.7 + pole.z * 0.9;
    point += across * (Wave * free * sin(moment));
    float slope = Wave * (sin(moment) + 4.0 * free * cos(moment));
    vec3 normal = normalize(across - along * slope) * side;
    vec3 color = Linear(VertexColor.rgb * Tint.rgb * Color.rgb);
    float facing = dot(normal, ToSun.xyz);
    Shade(point, color * Ambient(normal), color * SunLight.rgb * max(facing, -facing * Translucent), Shaded, Sunlit);
    InShadowMap = ShadowPoint(point, normal * 5.0);
    gl_Position = ViewProjection * vec4(point, 1.0);
}
#else
in vec3 Shaded;
in vec3 Sunlit;
in vec3 InShadowMap;
out vec4 Picture;

void main() { Picture = vec4(Shaded + Sunlit * SunReaches(InShadowMap), 1.0); }
#endif
