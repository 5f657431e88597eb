// Unlit, tinted, and only inside the given part of the world.
uniform vec4 _TintColor;
uniform float _MinX;
uniform float _MinY;
uniform float _MaxX;
uniform float _MaxY;

vec4 Surface(Point p) {
    vec2 at = p.position.xy;
    if (_MinX < _MaxX && (at.x < _MinX || at.y < _MinY || at.x > _MaxX || at.y > _MaxY)) discard;
    return MainTexture(p.uv) * _Color * _TintColor * p.color;
}
