/*
 * Puts together the GLSL source of the vertex and fragment stages from fixed pieces. Each stage
 * starts with the version and precisions, followed by the caller's defines and the one for the
 * form. The fragment stage then gets shared declarations, a surface function and a main that calls
 * it. Both stages must be built with the same form and defines, or what one passes on won't fit
 * what the other expects.
 */
#include "engine/render/Device.h"

/// What all shaders share. The records of a mesh's copies lead into the texture of poses: three texels a bone, the rows
/// of the matrix from the mesh into the world.
namespace engine {

namespace {

// The version must be the very first line in GLSL ES, so the text starts right after the bracket
// and all defines follow it.
constexpr const char* head = R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2D;
)";

constexpr const char* vertexMesh = R"(
layout(location = 0) in vec3 a_Position;
layout(location = 1) in vec3 a_Normal;
layout(location = 2) in vec2 a_Uv;
layout(location = 3) in vec4 a_Color;
layout(location = 4) in uvec4 a_Bones;
layout(location = 5) in vec4 a_Weights;
layout(location = 6) in uint a_Record;
uniform mat4 _ViewProjection;
uniform vec4 _MainTex_ST;
uniform sampler2D _Poses;
#ifdef OUTLINE
uniform float _OutlineWidth;
#endif
out vec2 v_Uv;
out vec4 v_Color;
out vec3 v_Normal;
out vec3 v_Position;

vec4 Row(uint index) { return texelFetch(_Poses, ivec2(int(index & 1023u), int(index >> 10u)), 0); }

void main() {
#ifdef SKINNED
    vec4 x = vec4(0), y = vec4(0), z = vec4(0);
    for (int i = 0; i < 4; ++i) {
        if (a_Weights[i] == 0.0) continue;
        uint bone = a_Record + a_Bones[i] * 3u;
        x += Row(bone) * a_Weights[i];
        y += Row(bone + 1u) * a_Weights[i];
        z += Row(bone + 2u) * a_Weights[i];
    }
#else
    vec4 x = Row(a_Record), y = Row(a_Record + 1u), z = Row(a_Record + 2u);
#endif
    vec4 at = vec4(a_Position, 1.0);
    v_Position = vec3(dot(x, at), dot(y, at), dot(z, at));
    vec3 normal = vec3(dot(x.xyz, a_Normal), dot(y.xyz, a_Normal), dot(z.xyz, a_Normal));
    v_Normal = dot(normal, normal) > 0.0 ? normalize(normal) : normal;
#ifdef OUTLINE
    v_Position += v_Normal * _OutlineWidth;
#endif
    v_Uv = a_Uv * _MainTex_ST.xy + _MainTex_ST.zw;
    v_Color = a_Color;
    gl_Position = _ViewProjection * vec4(v_Position, 1.0);
}
)";

// Location 4 is a slot here but bones in the mesh code, so the two need different vertex layouts.
// The canvas position is passed on before the matrix is applied, because clipping happens in
// canvas space. The colour's channels arrive in reverse order. The zero normal makes Light()
// return full brightness.
constexpr const char* vertexLoose = R"(
layout(location = 0) in vec3 a_Position;
layout(location = 2) in vec2 a_Uv;
layout(location = 3) in vec4 a_Color;
layout(location = 4) in float a_Slot;
uniform mat4 _ViewProjection;
uniform mat4 _Canvas;
uniform vec4 _MainTex_ST;
out vec2 v_Uv;
out vec4 v_Color;
out vec3 v_Normal;
out vec3 v_Position;
out vec2 v_Canvas;
flat out int v_Slot;

void main() {
    vec4 world = _Canvas * vec4(a_Position, 1.0);
    v_Position = world.xyz;
    v_Normal = vec3(0.0);
    v_Canvas = a_Position.xy;
    v_Slot = int(a_Slot);
    v_Uv = a_Uv * _MainTex_ST.xy + _MainTex_ST.zw;
    v_Color = a_Color.abgr;
    gl_Position = _ViewProjection * world;
}
)";

// The defines must set SLOTS for every form, since GLSL ES doesn't take an unknown name in #if as
// 0; above 1 it needs LOOSE, which declares the slots. The branches fit 2, 4 or 8 slots and are
// written out because GLSL ES 3.00 allows only constant indices for sampler arrays. CUT_OUT acts
// in BaseColor, so a surface that doesn't call it isn't cut. Ambient light is scaled by 1.1 for a
// normal pointing up and by 0.6 for one pointing down.
constexpr const char* fragmentHead = R"(
in vec2 v_Uv;
in vec4 v_Color;
in vec3 v_Normal;
in vec3 v_Position;
out vec4 o_Color;

uniform sampler2D _MainTex;
uniform vec4 _Color;
uniform vec3 _CameraPosition;
uniform vec3 _LightDirection;
uniform vec4 _LightColor;
uniform vec4 _Ambient;
#ifdef CUT_OUT
uniform float _Cutoff;
#endif
#ifdef GLOWING
uniform vec4 _EmissionColor;
uniform sampler2D _EmissionTex;
#endif

struct Point {
    vec2 uv;        // of the main texture
    vec4 color;     // of the vertices
    vec3 normal;
    vec3 position;  // in the world
};

#ifdef LOOSE
in vec2 v_Canvas;
flat in int v_Slot;
uniform vec4 _Clip;
#if SLOTS > 1
uniform sampler2D _Slots[SLOTS];
#endif
#endif

vec4 MainTexture(vec2 uv) {
#if SLOTS > 1
    if (v_Slot == 0) return texture(_Slots[0], uv);
    if (v_Slot == 1) return texture(_Slots[1], uv);
#if SLOTS > 2
    if (v_Slot == 2) return texture(_Slots[2], uv);
    if (v_Slot == 3) return texture(_Slots[3], uv);
#endif
#if SLOTS > 4
    if (v_Slot == 4) return texture(_Slots[4], uv);
    if (v_Slot == 5) return texture(_Slots[5], uv);
    if (v_Slot == 6) return texture(_Slots[6], uv);
    if (v_Slot == 7) return texture(_Slots[7], uv);
#endif
#endif
    return texture(_MainTex, uv);
}

// What the material and the vertices say about a place.
vec4 BaseColor(Point p) {
    vec4 color = MainTexture(p.uv) * _Color * p.color;
#ifdef CUT_OUT
    if (color.a < _Cutoff) discard;
#endif
    return color;
}

// Light that a surface gives off itself.
vec3 Emission(vec2 uv) {
#ifdef GLOWING
    return texture(_EmissionTex, uv).rgb * _EmissionColor.rgb;
#else
    return vec3(0.0);
#endif
}

// Light on a surface; what has no normal is as bright as its colour.
vec3 Light(vec3 normal) {
    if (dot(normal, normal) == 0.0) return vec3(1.0);
    normal = normalize(normal);
    // The sky is brighter than the ground.
    return _Ambient.rgb * (0.85 + 0.25 * normal.y) + _LightColor.rgb * max(dot(normal, -_LightDirection), 0.0);
}
)";

// Emission is added after the light, so it shows in the dark too.
constexpr const char* standardSurface = R"(
vec4 Surface(Point p) {
    vec4 color = BaseColor(p);
    return vec4(color.rgb * Light(p.normal) + Emission(p.uv), color.a);
}
)";

// With near 10 and far 50, a point 30 away gets a distance part of 0.5. With top 5 and bottom 0, a
// height of 2 gives 0.6, so the height fog is 0.6 * 0.5 = 0.3 before its alpha: low places close
// to the camera stay clear. The lower limit of 0.001 avoids dividing by zero when both ends are
// equal.
constexpr const char* fragmentMain = R"(
#ifdef _FOG_ON
uniform vec4 _HeightFogColor;
uniform vec4 _DistanceFogColor;
uniform vec4 _FogParam;  // top, bottom, near, far

vec3 Fogged(vec3 color) {
    float away = distance(v_Position, _CameraPosition) - _FogParam.z;
    float far = clamp(away / max(_FogParam.w - _FogParam.z, 0.001), 0.0, 1.0);
    float low = clamp((_FogParam.x - v_Position.y) / max(_FogParam.x - _FogParam.y, 0.001), 0.0, 1.0);
    color = mix(color, _HeightFogColor.rgb, low * far * _HeightFogColor.a);
    return mix(color, _DistanceFogColor.rgb, far * _DistanceFogColor.a);
}
#endif

void main() {
#ifdef LOOSE
    if (v_Canvas.x < _Clip.x || v_Canvas.y < _Clip.y || v_Canvas.x > _Clip.z || v_Canvas.y > _Clip.w) discard;
#endif
    vec4 color = Surface(Point(v_Uv, v_Color, v_Normal, v_Position));
#if defined(_FOG_ON) && !defined(LOOSE)
    color.rgb = Fogged(color.rgb);
#endif
#ifdef OPAQUE
    color.a = 1.0;
#endif
    o_Color = color;
}
)";

// The caller's defines have to end with a line break, or the form's define would land on their
// last line.
std::string Defines(Form form, const std::string& defines) {
    const char* own = form == Form::Loose ? "#define LOOSE\n" : form == Form::Skinned ? "#define SKINNED\n" : "";
    return head + defines + own;
}

}  // namespace

std::string VertexCode(Form form, const std::string& defines) {
    return Defines(form, defines) + (form == Form::Loose ? vertexLoose : vertexMesh);
}

// The surface stands after the helpers that it may call and before main, which calls it, since
// GLSL wants functions declared before use.
std::string FragmentCode(Form form, const std::string& defines, const std::string& surface) {
    return Defines(form, defines) + fragmentHead + (surface.empty() ? standardSurface : surface) + fragmentMain;
}

}  // namespace engine
