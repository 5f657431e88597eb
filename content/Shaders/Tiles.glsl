// A texture that is moved and turned, and of which one tile is shown. A mask may leave out parts of the surface.
uniform vec4 _UVParam;      // where the picture begins, and how often it repeats
uniform float _Rotate;      // degrees
uniform vec4 _UVTile;       // where the tile begins, and its size
uniform float _Brightness;
uniform float _MinX;        // of the part of the world in which it is seen
uniform float _MinY;
uniform float _MaxX;
uniform float _MaxY;

vec2 Placed(vec2 uv, vec4 place, float turn) {
    float angle = radians(turn);
    return mat2(cos(angle), sin(angle), -sin(angle), cos(angle)) * (uv - 0.5) * place.zw + 0.5 * place.zw + place.xy;
}

#ifdef MASK_ON
uniform vec4 _MainTex_ST;
uniform sampler2D _MaskTex;
uniform vec4 _MaskUVParam;
uniform float _MaskRotate;
#endif

vec4 Surface(Point p) {
    if (_MinX < _MaxX && (p.position.x < _MinX || p.position.y < _MinY || p.position.x > _MaxX || p.position.y > _MaxY))
        discard;
    vec2 at = Placed(p.uv, _UVParam, _Rotate);
    // The tile repeats, not the texture; where it begins anew the size of a pixel must not jump.
    vec2 right = dFdx(at) * _UVTile.zw, up = dFdy(at) * _UVTile.zw;
    vec4 color = textureGrad(_MainTex, _UVTile.xy + fract(at) * _UVTile.zw, right, up) * _Color * p.color;
    color.rgb *= _Brightness;
#ifdef MASK_ON
    vec2 still = (p.uv - _MainTex_ST.zw) / _MainTex_ST.xy;  // it doesn't move with the picture
    vec4 mask = texture(_MaskTex, Placed(still, _MaskUVParam, _MaskRotate));
    color.a *= mask.r * mask.a;
#endif
    return color;
}
