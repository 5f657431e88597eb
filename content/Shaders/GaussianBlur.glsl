// Along one axis in each pass.
uniform float _blurSize;

vec4 Surface(Point p) {
    vec2 texel = _blurSize / vec2(textureSize(_MainTex, 0));
    vec2 way = PASS == 0 ? vec2(texel.x, 0.0) : vec2(0.0, texel.y);
    vec4 color = MainTexture(p.uv) * 0.4;
    color += (MainTexture(p.uv + way) + MainTexture(p.uv - way)) * 0.24;
    color += (MainTexture(p.uv + 2.0 * way) + MainTexture(p.uv - 2.0 * way)) * 0.06;
    return vec4(color.rgb, 1.0);
}
