// The hull behind a body, seen as a line around it.
vec4 Surface(Point p) {
    return vec4(_Color.rgb, 1.0);
}
