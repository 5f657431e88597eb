// The farther from the center, the more of the blurred image.
uniform float _BlurStrength;
uniform float _BlurWidth;
uniform vec4 _Center;

vec4 Surface(Point p) {
    vec2 way = _Center.xy - p.uv;
    float away = length(way);
    way *= 0.08 * _BlurWidth / max(away, 0.001);
    vec4 color = MainTexture(p.uv), sum = color;
    for (int i = 1; i <= 5; ++i) {
        vec2 step = way * float(i) / 5.0;
        sum += MainTexture(p.uv + step) + MainTexture(p.uv - step);
    }
    return vec4(mix(color.rgb, sum.rgb / 11.0, clamp(away * _BlurStrength, 0.0, 1.0)), 1.0);
}
