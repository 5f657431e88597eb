// Filled from below up to a height, with what is empty darkened.
uniform float _offect;

vec4 Surface(Point p) {
    vec4 color = MainTexture(p.uv) * _Color * p.color;
    return p.uv.y <= _offect ? color : vec4(color.rgb * 0.35, color.a);
}
