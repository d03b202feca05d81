// Points are worked out in squares of four. With FINE_SLOPES each can learn what the others of its square have found,
// which costs far less than another look into a picture.

// -1 for the left and the lower ones, 1 for the others.
vec2 PlaceInFour() {
    vec2 odd = vec2(ivec2(gl_FragCoord.xy) & 1);
#ifdef FINE_SLOPES
    // In a window of an odd height, the squares may begin in the odd rows.
    return (odd * 2.0 - 1.0) * vec2(1.0, dFdyFine(odd.y));
#else
    return odd * 2.0 - 1.0;
#endif
}
