// For smooth things: the surroundings that they mirror.
#ifdef FRAGMENT
// The sky without its clouds, over dark ground.
vec3 Mirrored(vec3 direction) {
    float up = direction.y;
    vec3 sky = mix(Haze.rgb, Zenith.rgb, sqrt(clamp(up, 0.0, 1.0)));
    sky *= sky;
    float sun = max(dot(direction, ToSun.xyz), 0.0);
    sun *= sun;
    sun *= sun;
    sky += HazeGlow.rgb * sun * sun;
    // A soft line of hills keeps the horizon from being a hard edge.
    return mix(AmbientDown.rgb * 0.35, sky, smoothstep(-0.06, 0.1, up));
}

float Facing(vec3 normal, vec3 view) { return 1.0 - clamp(dot(normal, view), 0.0, 1.0); }

// Like Fresnel's rule: weak from the front, full at a flat angle.
float MirrorShare(float facing, float front) {
    float squared = facing * facing;
    return front + (0.75 - front) * squared * squared * facing;
}
#endif
