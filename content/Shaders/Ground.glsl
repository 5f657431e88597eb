// The texture at three sizes: from far off its pattern doesn't repeat, and near the eye it has some grain.
float Grain(vec2 uv) { return dot(MainTexture(uv).rgb, vec3(0.333)) * 1.22; }

vec4 Surface(Point p) {
    float grain = Grain(p.uv * 0.37) * Grain(p.uv) * mix(1.0, Grain(p.uv * 6.3), 0.7);
    return vec4(_Color.rgb * p.color.rgb * grain * Light(p.normal), 1.0);
}
