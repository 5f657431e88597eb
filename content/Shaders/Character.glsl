// A body that flashes when it is hit, has a bright rim and can fade.
uniform vec4 _fBrightenColor;
uniform vec4 fRimLightRampColor;
uniform float fRimLightScale;
uniform float _BodyAlpha;

vec4 Surface(Point p) {
    vec4 color = BaseColor(p);
    color.rgb = color.rgb * Light(p.normal) + Emission(p.uv) + _fBrightenColor.rgb * _fBrightenColor.a;
    vec3 toEye = normalize(_CameraPosition - p.position);
    float rim = 1.0 - clamp(dot(normalize(p.normal), toEye), 0.0, 1.0);
    color.rgb += fRimLightRampColor.rgb * fRimLightScale * rim * rim;
#ifndef OPAQUE
    color.a *= _BodyAlpha;
#endif
    return color;
}
