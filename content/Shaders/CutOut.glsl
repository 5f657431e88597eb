vec4 Surface(Point p) {
    vec4 color = MainTexture(p.uv) * _Color * p.color;
    if (color.a < 0.5) discard;
    return vec4(color.rgb * Light(p.normal), 1.0);
}
