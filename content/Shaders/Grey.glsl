vec4 Surface(Point p) {
    vec4 color = MainTexture(p.uv) * _Color * p.color;
    return vec4(vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), color.a);
}
