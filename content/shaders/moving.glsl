// The rest of a shader for things that move by themselves. What stands before it says how: Move puts a point where it is
// by now, with its normal and its share of the sun.
#ifdef VERTEX
out vec3 Shaded;
out vec3 Sunlit;
out vec3 InShadowMap;

void main() {
    vec3 point = ToWorld(Position);
    vec3 normal;
    float sun;
    Move(point, normal, sun);
    vec3 color = Linear(VertexColor.rgb * Tint.rgb * Color.rgb);
    Shade(point, color * Ambient(normal), color * SunLight.rgb * sun, Shaded, Sunlit);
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
