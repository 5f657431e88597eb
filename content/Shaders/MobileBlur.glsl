// Passes 1 and 2 blur upright and sideways; 3 and 4 do so with fewer reads.
uniform vec4 _Parameter;

vec4 Surface(Point p) {
    vec2 texel = _Parameter.x / vec2(textureSize(_MainTex, 0));
    vec2 way = PASS == 1 || PASS == 3 ? vec2(0.0, texel.y) : vec2(texel.x, 0.0);
#if PASS > 2
    vec4 color = MainTexture(p.uv) * 0.4 + (MainTexture(p.uv + 1.3 * way) + MainTexture(p.uv - 1.3 * way)) * 0.3;
#else
    vec4 color = MainTexture(p.uv) * 0.324;
    color += (MainTexture(p.uv + way) + MainTexture(p.uv - way)) * 0.232;
    color += (MainTexture(p.uv + 2.0 * way) + MainTexture(p.uv - 2.0 * way)) * 0.0855;
    color += (MainTexture(p.uv + 3.0 * way) + MainTexture(p.uv - 3.0 * way)) * 0.0205;
#endif
    return vec4(color.rgb, 1.0);
}
