// What a camera has drawn is multiplied by its alpha already.
vec4 Surface(Point p) {
    vec4 tint = _Color * p.color;
    return MainTexture(p.uv) * vec4(tint.rgb * tint.a, tint.a);
}
