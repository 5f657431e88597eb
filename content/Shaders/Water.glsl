// Mirrors more the flatter the eye looks at it; small waves run over it.
uniform float _Time;
uniform mat4 _ViewProjection;
#ifdef ENABLE_REFLECTIVE
uniform sampler2D _ReflectionTex;
#endif
#ifdef ENABLE_SOFTEDGE
uniform float _EdgeFactor;  // units from the shore to where the water has its full colour
uniform sampler2D _Depth;
uniform mat4 _FromPicture;

// Under the surface, where the eye looks through it.
float GroundHeight() {
    vec2 at = gl_FragCoord.xy / vec2(textureSize(_Depth, 0));
    vec4 ground = _FromPicture * vec4(vec3(at, texture(_Depth, at).r) * 2.0 - 1.0, 1.0);
    return ground.y / ground.w;
}
#endif

vec4 Surface(Point p) {
    vec2 wave = vec2(sin(p.position.x * 2.1 + p.position.z * 1.3 + _Time * 1.1),
                     cos(p.position.z * 2.7 - p.position.x * 0.9 + _Time * 0.9));
    vec3 toEye = normalize(_CameraPosition - p.position);
    vec3 normal = normalize(vec3(wave.x * 0.03, 1.0, wave.y * 0.03));
    vec4 color = vec4(_Color.rgb * p.color.rgb * Light(normal), _Color.a * p.color.a);
    float mirrored = 0.15 + 0.75 * pow(1.0 - clamp(dot(normal, toEye), 0.0, 1.0), 2.0);
#ifdef ENABLE_REFLECTIVE
    vec4 at = _ViewProjection * vec4(p.position, 1.0);
    color.rgb = mix(color.rgb, texture(_ReflectionTex, at.xy / at.w * 0.5 + 0.5 + wave * 0.006).rgb, mirrored);
#endif
#ifdef ENABLE_SPECULAR
    color.rgb += _LightColor.rgb * pow(max(dot(reflect(_LightDirection, normal), toEye), 0.0), 120.0);
#endif
#ifdef ENABLE_SOFTEDGE
    color.a *= smoothstep(0.0, _EdgeFactor, p.position.y - GroundHeight());
#endif
    return color;
}
