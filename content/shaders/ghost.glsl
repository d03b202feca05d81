// The car of an earlier drive: hardly there from the front, bright along the edges.
#include "mesh"

layout(std140) uniform Values {
    vec4 Color;           // = 0.55 0.8 1 1
    float Body;           // = 0.45
    float Edge;           // = 0.9
    float _Transparency;  // = 1
};

#ifdef VERTEX
out vec3 Base;
out vec3 SurfaceNormal;
out vec3 ToEye;
out vec4 AirLight;

void main() {
    vec3 point = ToWorld(Position);
    SurfaceNormal = TurnToWorld(Normal);
    Base = Linear(VertexColor.rgb * Tint.rgb);
    ToEye = Eye.xyz - point;
    AirLight = Air(point);
    gl_Position = ViewProjection * vec4(point, 1.0);
}
#else
in vec3 Base;
in vec3 SurfaceNormal;
in vec3 ToEye;
in vec4 AirLight;
out vec4 Picture;

void main() {
    vec3 normal = normalize(SurfaceNormal);
    float facing = 1.0 - abs(dot(normal, normalize(ToEye)));
    float rim = facing * facing;
    float shade = 0.55 + 0.45 * normal.y;
    vec3 tint = Color.rgb * Color.rgb;
    vec3 light = mix(Base, vec3(1.0), 0.35) * tint * shade + mix(tint, vec3(1.0), 0.4) * rim * 1.4;
    Picture = vec4(Seen(light, AirLight), min(Body + Edge * rim, 1.0) * _Transparency);
}
#endif
