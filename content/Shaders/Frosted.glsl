// Frosted glass: behind it lies what was last blurred for the interface.
uniform mat4 _ViewProjection;
uniform sampler2D _blurTexture;

vec4 Surface(Point p) {
    vec4 at = _ViewProjection * vec4(p.position, 1.0);
    vec4 pane = MainTexture(p.uv) * _Color * p.color;
    return vec4(mix(texture(_blurTexture, at.xy / at.w * 0.5 + 0.5).rgb, pane.rgb, 0.8), pane.a);
}
