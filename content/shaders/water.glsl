// Still water with small waves that break up the sky and the path of the sun.
#include "mesh"
#include "shine"

layout(std140) uniform Values {
    vec4 Color;   // = 0.1 0.3 0.36 1
    float Waves;  // = 0.12
};

#ifdef VERTEX
out vec4 Base;
out vec3 ToEye;
out vec3 InShadowMap;
out vec2 At;
out vec4 AirLight;

void main() {
    vec3 point = ToWorld(Position);
    Base = vec4(Linear(VertexColor.rgb * Tint.rgb * Color.rgb), VertexColor.a * Tint.a * Color.a);
    ToEye = Eye.xyz - point;
    InShadowMap = ShadowPoint(point, vec3(0.0, 1.0, 0.0));
    AirLight = Air(point);
    At = point.xz / 24.0;
    gl_Position = ViewProjection * vec4(point, 1.0);
}
#else
uniform sampler2D Noise;
in vec4 Base;
in vec3 ToEye;
in vec3 InShadowMap;
in vec2 At;
in vec4 AirLight;
out vec4 Picture;

void main() {
    float drift = Eye.w * 0.012;
    vec2 slope = texture(Noise, At + drift).rg + texture(Noise, At * 1.9 - drift * 1.3).gr - 1.0;
    vec3 normal = normalize(vec3(slope.x * Waves, 1.0, slope.y * Waves));
    vec3 view = normalize(ToEye);
    float reaches = max(SunReaches(InShadowMap), ToSun.w);
    float glint = pow(max(dot(normal, normalize(view + ToSun.xyz)), 0.0), 240.0);
    vec3 light = Base.rgb * (AmbientUp.rgb + SunLight.rgb * 0.3 * reaches);
    vec3 mirrored = reflect(-view, normal);
    mirrored.y = abs(mirrored.y) + 0.08;
    light = mix(light, Mirrored(mirrored), MirrorShare(Facing(normal, view), 0.04));
    light += SunLight.rgb * glint * reaches * 2.0;
    Picture = vec4(Seen(light, AirLight), Base.a);
}
#endif
