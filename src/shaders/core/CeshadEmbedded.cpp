#include "shaders/core/CeshadEmbedded.h"

const std::string_view CeshadEmbedded::kWrapperFrag = R"glsl(#version 450

layout(location = 0) in vec4 v_color;
layout(location = 1) in vec2 v_uv;
layout(location = 2) flat in uvec2 v_modeTint;   // draw mode, tint index
layout(location = 3) flat in vec4 v_spriteRect;  // the frame's place on the atlas page

layout(set = 2, binding = 0) uniform sampler2D u_texture;
#ifdef CESHAD_SCENE_GRAB
layout(set = 2, binding = 1) uniform sampler2D u_scene;
#endif

layout(set = 3, binding = 0) uniform FragUBO
{
    vec4 texelSize;   // 1 / width, 1 / height, width, height of the atlas page
    vec4 tintA[32];   // channel bias, way of the rotation
    vec4 tintB[32];   // rotation, inverse rotation, swap, inverse swap
    vec4 timeMisc;    // seconds, interface version, pixel-art upscaling, minification filter
    vec4 view;        // scale, offset
    vec4 world;       // position of the view's origin, zoom
    vec4 params[16];
} u_frag;

layout(location = 0) out vec4 o_color;

//include tint_common.glsl

// Where in the sprite's frame this fragment is, from 0 to 1.
vec2 spriteUV()
{
    vec2 extent = v_spriteRect.zw - v_spriteRect.xy;
    vec2 offset = v_uv - v_spriteRect.xy;
    return vec2(extent.x == 0.0 ? 0.0 : offset.x / extent.x, extent.y == 0.0 ? 0.0 : offset.y / extent.y);
}

// The size of the sprite's frame in texels.
vec2 spriteSize()
{
    return (v_spriteRect.zw - v_spriteRect.xy) * u_frag.texelSize.zw;
}

// The nearest texel, blended where a pixel of the screen covers two.
vec2 pixelArtUV(vec2 uv)
{
    vec2 size = u_frag.texelSize.zw;
    vec2 box = clamp(fwidth(uv) * size, 1e-5, 1.0);
    vec2 tx = uv * size - 0.5 * box;
    vec2 offset = smoothstep(1.0 - box, vec2(1.0), fract(tx));
    return (floor(tx) + 0.5 + offset) * u_frag.texelSize.xy;
}

// The conditions are the same for a whole draw, so the derivatives stay defined.
vec4 fetchAtlas(vec2 atlasUV)
{
    if (u_frag.timeMisc.w != 0.0) {
        vec2 footprint = fwidth(atlasUV) * u_frag.texelSize.zw;
        if (max(footprint.x, footprint.y) > 1.0)
            return SampleBoxMinified(atlasUV, footprint, v_spriteRect);
    }
    if (u_frag.timeMisc.z != 0.0)
        return textureGrad(u_texture, pixelArtUV(atlasUV), dFdx(atlasUV), dFdy(atlasUV));
    return texture(u_texture, atlasUV);
}

// The sprite's colour at a place in its frame.
vec4 sampleSprite(vec2 uv)
{
    return fetchAtlas(mix(v_spriteRect.xy, v_spriteRect.zw, clamp(uv, 0.0, 1.0)));
}

// Seconds of the world's time. It stands while the game is paused.
float shaderTime()
{
    return u_frag.timeMisc.x;
}

// A number that a script has set, 0 to 63.
float param(int i)
{
    return u_frag.params[i >> 2][i & 3];
}

vec2 texelSize()
{
    return u_frag.texelSize.xy;
}

// A place in the world.
vec2 worldPos()
{
    return (gl_FragCoord.xy - u_frag.view.zw) / u_frag.view.xy + u_frag.world.xy;
}

#ifdef CESHAD_SCENE_GRAB
// Where in the scene this fragment is.
vec2 sceneUV()
{
    return gl_FragCoord.xy / vec2(textureSize(u_scene, 0));
}

// What is already drawn there.
vec4 sceneBehind(vec2 uv)
{
    return texture(u_scene, clamp(uv, 0.0, 1.0));
}
#endif

//include user_shader.glsl

void main()
{
    // Beyond the frame, the atlas page holds other sprites.
    vec2 su = spriteUV();
    bool isInside = all(greaterThanEqual(su, vec2(0.0))) && all(lessThanEqual(su, vec2(1.0)));
    vec4 texel = isInside ? fetchAtlas(v_uv) : vec4(0.0);
    o_color = ApplyTintAndMode(shade(texel, su), v_color, v_modeTint);
}
)glsl";

const std::string_view CeshadEmbedded::kTintCommonGlsl =
    R"glsl(// The average of the texels that a pixel covers. Atlas pages have no smaller copies of themselves.
vec4 SampleBoxMinified(vec2 uv, vec2 footprint, vec4 spriteRect)
{
    int nx = int(clamp(ceil(footprint.x), 1.0, 4.0));
    int ny = int(clamp(ceil(footprint.y), 1.0, 4.0));
    vec2 span = footprint * u_frag.texelSize.xy;
    vec4 sum = vec4(0.0);
    for (int j = 0; j < ny; ++j) {
        for (int i = 0; i < nx; ++i) {
            vec2 t = (vec2(i, j) + 0.5) / vec2(nx, ny) - 0.5;
            sum += textureLod(u_texture, clamp(uv + t * span, spriteRect.xy, spriteRect.zw), 0.0);
        }
    }
    return sum / float(nx * ny);
}

// All numbers on the way are small and whole, so this gives just what the games' own arithmetic gives.
vec4 ApplyTintAndMode(vec4 texel, vec4 color, uvec2 modeTint)
{
    if (modeTint.y != 0u) {
        vec4 A = u_frag.tintA[modeTint.y];
        vec4 B = u_frag.tintB[modeTint.y];
        vec3 c = clamp(floor(texel.rgb * 255.0 + 0.5) + A.xyz, 0.0, 255.0);
        vec3 rot = A.w > 0.5 ? floor((B.x * c.brg + B.y * c.rgb) / 128.0) : floor((B.x * c.gbr + B.y * c.rgb) / 128.0);
        float sr = floor((B.z * rot.b + B.w * rot.r) / 128.0);
        float sb = floor((B.z * rot.r + B.w * rot.b) / 128.0);
        texel.rgb = clamp(vec3(sr, rot.g, sb), 0.0, 255.0) / 255.0;
    }
    if (modeTint.x == 1u)
        return vec4(color.rgb, texel.a * color.a);
    return texel * color;
}
)glsl";
