vec4 Surface(Point p) {
    return p.color;
}
