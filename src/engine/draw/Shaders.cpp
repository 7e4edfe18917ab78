/*
 * Keeps the kinds of surfaces by name, and the GLSL texts that draw a picture. ShaderList starts
 * with a built-in "Lit", lets Shaders.xml replace it or add others, and hands out references that
 * stay valid while the list grows, since a deque moves nothing when it gets longer at its end. The
 * texts are not whole programs: they carry no #version line, and the two for pieces also need
 * PieceSceneBlock and the defines of their variant in front of them.
 */
#include "engine/draw/Shaders.h"

#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/base/Xml.h"
#include "engine/files/Resources.h"

namespace engine {

namespace {

// Attributes that an element leaves out keep the defaults of Shader; a name outside this list goes
// to BadValue.
void Read(const XmlElement& element, Shader& shader) {
    for (const auto& attribute : element.attributes()) {
        const std::string_view name = attribute.name(), value = attribute.value();
        if (name == "name")
            shader.name = value;
        else if (name == "lit")
            shader.lit = ParseValue<bool>(value);
        else if (name == "blend")
            shader.blend = ParseValue<Blend>(value);
        else if (name == "opacity")
            shader.opacity = ParseValue<float>(value);
        else if (name == "depthTest")
            shader.depthTest = ParseValue<bool>(value);
        else if (name == "outline")
            shader.outline = ParseValue<float>(value);
        else if (name == "around")
            shader.around = value;
        else if (name == "reach")
            shader.reach = ParseValue<float>(value);
        else
            BadValue(name, "an attribute of a shader");
    }
}

}  // namespace

// The built-in "Lit" goes in before the file is looked for, so that front() exists for Find even
// where there is no Shaders.xml.
ShaderList::ShaderList() : _shaders{{"Lit"}} {
    const auto file = Resources::Current().FileOf("Shaders.xml");
    if (file.empty()) return;
    log::Guarded("Shaders.xml", [&] {
        const XmlDocument document = ParseXml(ReadFile(file));
        for (const XmlElement& element : document->document_element().children("shader")) {
            Shader shader;
            Read(element, shader);
            // A listed "Lit" replaces the built-in one as a whole and stays first; of several, the
            // last one counts. Of other names listed twice, Find returns the earlier one.
            if (shader.name == "Lit")
                _shaders.front() = shader;
            else
                _shaders.push_back(shader);
        }
    });
}

// An unknown name is added as a copy of "Lit", with whatever Shaders.xml made of that, but under
// its own name. So the next call finds it, and the warning comes once for each name.
const Shader& ShaderList::Find(std::string_view name) {
    for (const Shader& shader : _shaders)
        if (shader.name == name) return shader;
    log::Warning("no shader \"" + std::string(name) + "\"; it is drawn as \"Lit\"");
    Shader lit = _shaders.front();
    lit.name = name;
    return _shaders.emplace_back(lit);
}

// Places are given relative to the eye, which keeps them exact far away from the middle of the world. The alpha of the
// picture tells how much a pixel shines by itself; the soft glow around it is made from that.

// Sums and comparisons write a float as 1.0, never as 1: OpenGL ES, which phones have, makes no float of an integer.

// Each kind of surface has a variant of the program of its own, so that what it doesn't need costs nothing:
//   LIT       it takes light, with so many SHADOW_TAPS (0, 1 or 9) into the shadow map
//   PICTURE   it has a texture
//   OUTLINE   only the dark line around it
//   DEPTHS    only how far it is from the sun

const std::string_view PieceSceneBlock = R"(
layout(std140) uniform Scene {
    mat4 toClip, toShadows;
    vec4 eye;                // and the height of a 720th of the picture, a unit in front of it
    vec4 ambient, sunColor, toSun, lampColor;
    vec4 lamp;               // place and range
    vec4 fogColor;           // and the mode
    vec4 fogNumbers;         // density, start, end
    vec4 shadowTexel;        // in the world and on the map
    vec4 toViewer;           // of an orthographic camera; otherwise 0
};
)";

// The three rows place a corner relative to the eye. Tapering goes by corner.w: with a taper of
// 0.5, a corner at the top, where w is 1, keeps half its width, and one at the foot keeps its full
// width. Flat shapes have a w of 0 or less and narrow in x only. For the outline, outward is
// divided by the piece's size because the rows multiply it in again; a box stretched to 4 along x
// would otherwise get a line four times as thick there. The factor gl_Position.w undoes the
// perspective division, so the line is as wide far away as near.
const std::string_view PieceVertexShader = R"(
layout(location = 0) in vec4 corner;  // the place in the shape, and how far up
layout(location = 1) in vec3 outward;
layout(location = 2) in vec2 stretched;
layout(location = 3) in vec4 rowX;
layout(location = 4) in vec4 rowY;
layout(location = 5) in vec4 rowZ;
layout(location = 6) in vec4 tint;
layout(location = 7) in vec3 nature;  // taper, glow, tiling

uniform float outline;

out vec3 spot;
out vec2 texel;
out float up;
flat out vec4 color;
flat out vec2 glowTiling;

void main() {
    vec3 place = corner.xyz;
    float width = mix(1.0, nature.x, abs(corner.w));
    place.x *= width;
    if (corner.w >= 0.0) place.z *= width;
    spot = vec3(dot(rowX, vec4(place, 1)), dot(rowY, vec4(place, 1)), dot(rowZ, vec4(place, 1)));
#ifdef DEPTHS
    gl_Position = toShadows * vec4(spot, 1);
#else
    gl_Position = toClip * vec4(spot, 1);
#endif
#ifdef OUTLINE
    // Each axis counts alike, however the piece is stretched.
    vec3 size = vec3(length(vec3(rowX.x, rowY.x, rowZ.x)), length(vec3(rowX.y, rowY.y, rowZ.y)),
                     length(vec3(rowX.z, rowY.z, rowZ.z)));
    vec3 way = outward / max(size, vec3(1e-5));
    vec3 moved = vec3(dot(rowX.xyz, way), dot(rowY.xyz, way), dot(rowZ.xyz, way));
    gl_Position += toClip * vec4(moved * outline * eye.w * gl_Position.w, 0);
#endif
    texel = stretched;
    up = corner.w;
    color = tint;
    glowTiling = nature.yz;
}
)";

// The normal comes from how spot changes between neighbouring pixels, so triangles are shaded flat
// and corners need no normal. With a tiling above 0 the picture is laid by place in the world,
// along the axis closest to the normal; a tiling of 0.5 repeats it every 2 units. Shadows are
// looked up two texels off the surface, or it would shade itself; outside the map the sun is full.
// The lamp fades to 0 at its range: at half of it, 0.75 squared, about 0.56, is left. Alpha is
// opacity if transparent is set, otherwise glow, which fog dims.
const std::string_view PieceFragmentShader = R"(
in vec3 spot;
in vec2 texel;
in float up;
flat in vec4 color;
flat in vec2 glowTiling;

#ifdef DEPTHS
void main() {}
#else

out vec4 result;
uniform bool transparent;
uniform vec4 near;  // a place, and how far around it things are seen; 0: everywhere

#ifdef PICTURE
uniform sampler2D picture;
vec4 Picture(vec3 normal) {
    vec2 at = texel;
    if (glowTiling.y > 0.0) {
        vec3 place = spot + eye.xyz, size = abs(normal);
        at = size.y >= max(size.x, size.z) ? place.xz : size.x > size.z ? place.zy : place.xy;
        at = vec2(at.x, -at.y) * glowTiling.y;
    }
    return texture(picture, at);
}
#endif

#ifdef LIT
#if SHADOW_TAPS > 0
uniform sampler2DShadow shadows;
float Shadow(vec3 normal) {
    vec3 at = (toShadows * vec4(spot + normal * shadowTexel.x * 2.0, 1)).xyz * 0.5 + 0.5;
    if (any(greaterThan(abs(at - 0.5), vec3(0.5)))) return 1.0;
#if SHADOW_TAPS == 1
    float light = texture(shadows, at);
#else
    float light = 0.0;
    for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x)
            light += texture(shadows, vec3(at.xy + vec2(x, y) * 1.6 * shadowTexel.y, at.z)) * (x == 0 ? 0.5 : 0.25) *
                     (y == 0 ? 0.5 : 0.25);
#endif
    return mix(0.2, 1.0, light);
}
#else
float Shadow(vec3 normal) { return 1.0; }
#endif

vec3 Light(vec3 normal) {
    // The sky lights what looks up, a little; the ground gives some warmth back.
    vec3 light = ambient.rgb * mix(vec3(0.72, 0.68, 0.70), vec3(1.08, 1.12, 1.2), normal.y * 0.5 + 0.5);
    light *= 0.8 + 0.4 * dot(normal, toViewer.w > 0.0 ? toViewer.xyz : -normalize(spot));  // what faces the viewer is a little easier to read
    light += sunColor.rgb * max(dot(normal, toSun.xyz), 0.0) * Shadow(normal);
    vec3 way = lamp.xyz - spot;
    float far = length(way), near = max(1.0 - far * far / (lamp.w * lamp.w), 0.0);
    return light + lampColor.rgb * near * near * (dot(normal, way) / far * 0.6 + 0.4);
}
#endif

float Fog() {
    if (fogColor.a == 0.0) return 0.0;
    float far = length(spot);
    if (fogColor.a == 1.0) return clamp((far - fogNumbers.y) / max(fogNumbers.z - fogNumbers.y, 1e-4), 0.0, 1.0);
    float depth = far * fogNumbers.x;
    return 1.0 - exp(fogColor.a == 2.0 ? -depth : -depth * depth);
}

void main() {
    vec4 surface = color;
    float glow = glowTiling.x;
#if defined(LIT) || defined(PICTURE)
    vec3 normal = normalize(cross(dFdy(spot), dFdx(spot)));
#endif
#ifdef PICTURE
    surface *= Picture(normal);
#endif
#ifdef OUTLINE
    surface.rgb *= vec3(0.22, 0.2, 0.28);
#endif
#ifdef LIT
    vec3 shown = surface.rgb * Light(normal) * (0.94 + 0.08 * max(up, 0.0));
    shown = mix(vec3(dot(shown, vec3(0.3, 0.59, 0.11))), shown, 1.12);
    // Bright parts bend instead of breaking off.
    shown = mix(shown, 1.0 - 0.25 * exp((0.75 - shown) * 4.0), greaterThan(shown, vec3(0.75)));
    surface.rgb = mix(shown, surface.rgb, glow);
#endif
    if (near.w > 0.0) surface.a *= 1.0 - smoothstep(near.w * 0.6, near.w, length(spot + eye.xyz - near.xyz));
    float fog = Fog();
    surface.rgb = mix(surface.rgb, fogColor.rgb, fog);
    result = vec4(surface.rgb, transparent ? surface.a : glow * (1.0 - fog));
}
#endif
)";

// Takes a point on the far plane back to a direction for each pixel. The lower colour sets in
// where the direction's y is -0.05 and is full at -0.7. A sky picture is wrapped around, with +z
// at its middle column. It is read at level 0 because the column jumps from 1 to 0 towards -z,
// where an automatic choice of level would come out far too coarse and show a seam.
const std::string_view SkyFragmentShader = R"(
in vec2 place;
out vec4 result;
uniform mat4 toWorld;  // from a place on the picture to a direction
uniform vec3 above, level, below;
uniform sampler2D picture;
uniform bool pictured;

void main() {
    vec4 far = toWorld * vec4(place * 2.0 - 1.0, 1, 1);
    vec3 way = normalize(far.xyz / far.w);
    vec3 shade = way.y > 0.0 ? mix(level, above, pow(way.y, 0.6)) : mix(level, below, smoothstep(0.05, 0.7, -way.y));
    if (pictured) shade = above * textureLod(picture, vec2(atan(way.x, way.z) / 6.2831853 + 0.5, 0.5 - asin(way.y) / 3.1415927), 0.0).rgb;
    result = vec4(shade, 0);
}
)";

const std::string_view FilmVertexShader = R"(
layout(location = 0) in vec3 place;
layout(location = 1) in vec2 at;
layout(location = 2) in vec4 tint;
uniform mat4 toClip;
out vec2 texel;
out vec4 color;
void main() {
    texel = at;
    color = tint;
    gl_Position = toClip * vec4(place, 1);
}
)";

// Only alpha is scaled by shine. The colour is not multiplied by alpha here, so that is left to
// the blending.
const std::string_view FilmFragmentShader = R"(
in vec2 texel;
in vec4 color;
out vec4 result;
uniform sampler2D picture;
uniform float shine;
void main() {
    result = color * texture(picture, texel);
    result.a *= shine;
}
)";

// How much of the sky's light reaches each place: less where other things rise close by.
const std::string_view CornerFragmentShader = R"(
in vec2 place;
out vec4 result;
uniform sampler2D depth;
uniform mat4 fromClip;
uniform vec2 texel;
uniform vec2 height;  // how much of the world the picture is high: at the eye, and more with each unit from it
uniform float reach;

vec3 At(vec2 at) {
    vec2 size = vec2(textureSize(depth, 0));
    ivec2 cell = ivec2(at * size);
    vec4 far = fromClip * vec4(vec3((vec2(cell) + 0.5) / size, texelFetch(depth, cell, 0).r) * 2.0 - 1.0, 1);
    return far.xyz / far.w;
}
vec3 Nearer(vec3 a, vec3 b) { return dot(a, a) < dot(b, b) ? a : b; }

void main() {
    result = vec4(1);
    if (textureLod(depth, place, 0.0).r == 1.0) return;
    vec3 here = At(place);
    // The smaller of two steps stays on the same surface.
    vec3 right = Nearer(At(place + vec2(texel.x, 0)) - here, here - At(place - vec2(texel.x, 0)));
    vec3 up = Nearer(At(place + vec2(0, texel.y)) - here, here - At(place - vec2(0, texel.y)));
    vec3 normal = normalize(cross(up, right));
    float width = min(reach / (height.x + height.y * length(here)), 0.1);  // of the picture's height

    ivec2 cell = ivec2(gl_FragCoord.xy) & 3;
    float turn = float((cell.x * 5 + cell.y * 9) & 15) / 16.0, dark = 0.0;
    for (int i = 0; i < 10; ++i) {
        float angle = (float(i) * 2.4 + turn) * 6.2831853 / 2.4 * 0.98, far = (float(i) + turn + 0.3) / 10.3;
        vec2 at = place + vec2(cos(angle) * texel.x / texel.y, sin(angle)) * width * far;
        vec3 way = At(clamp(at, texel, 1.0 - texel)) - here;
        float size = dot(way, way);
        float fade = max(1.0 - size / (reach * reach), 0.0);
        dark += max(dot(way, normal) - 0.02 - 0.001 * length(here), 0.0) * inversesqrt(size + 1e-4) * fade;
    }
    result = vec4(vec3(1.0 - min(dark / 10.0 * 2.4, 0.7)), 1);
}
)";

// Evens out the four by four cells of the above.
const std::string_view MixFragmentShader = R"(
out vec4 result;
uniform sampler2D picture;
void main() {
    ivec2 last = textureSize(picture, 0) - 1, here = ivec2(gl_FragCoord.xy) - 2;
    float light = 0.0;
    for (int i = 0; i < 16; ++i) light += texelFetch(picture, clamp(here + ivec2(i & 3, i >> 2), ivec2(0), last), 0).r;
    result = vec4(mix(vec3(0.16, 0.18, 0.3), vec3(1), light / 16.0), 1);
}
)";

const std::string_view CopyFragmentShader = R"(
in vec2 place;
out vec4 result;
uniform sampler2D picture;
void main() { result = texture(picture, place); }
)";

// Keeps of each pixel only what shines: a red of 0.8 with an alpha of 0.5 becomes 0.4, and an
// alpha of 0 gives black.
const std::string_view ShineFragmentShader = R"(
in vec2 place;
out vec4 result;
uniform sampler2D picture;
void main() {
    vec4 seen = texture(picture, place);
    result = vec4(seen.rgb * seen.a, 1);
}
)";

// Blurs in one direction only, so spreading light both ways takes two runs with a different along:
// 18 reads for a pixel instead of 81. The weights are 0.2 in the middle and 0.13, 0.10, 0.07 and
// 0.04 to either side, 0.88 together, so an even area gets a little darker at a strength of 1.
const std::string_view BlurFragmentShader = R"(
in vec2 place;
out vec4 result;
uniform sampler2D picture;
uniform vec2 along;
uniform float strength;
void main() {
    vec3 sum = texture(picture, place).rgb * 0.2;
    for (int i = 1; i <= 4; ++i) {
        float weight = 0.16 - 0.03 * float(i);
        sum += (texture(picture, place + along * float(i)).rgb + texture(picture, place - along * float(i)).rgb) * weight;
    }
    result = vec4(sum * strength, 0);
}
)";

// With a mask, its dark places are covered first: black ones are done at a cover of 0.2, white
// ones begin at 0.8. Scaling the mask by 0.8 leaves room for the soft edge of 0.2, so that nothing
// is covered at 0 and everything at 1.
const std::string_view FadeFragmentShader = R"(
in vec2 place;
out vec4 result;
uniform sampler2D mask;
uniform bool masked;
uniform float cover;
void main() {
    float shade = texture(mask, vec2(place.x, 1.0 - place.y)).r * 0.8;
    result = vec4(0, 0, 0, masked ? smoothstep(shade, shade + 0.2, cover) : cover);
}
)";

}  // namespace engine
