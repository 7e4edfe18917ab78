#include "engine/draw/WorldPainter.h"

#include <algorithm>
#include <cmath>

#include "engine/Screen.h"
#include "engine/draw/Effects.h"
#include "engine/draw/Environment.h"

namespace engine {

namespace {

constexpr float ShadowReach = 90;  // farther away nothing has a shadow

vec3 Rgb(const Color& color) { return {color.r, color.g, color.b}; }

}  // namespace

WorldPainter::WorldPainter(Finish& finish)
    : _finish(finish),
      _pieces(PieceVertexShader, PieceFragmentShader),
      _depths(PieceVertexShader, "void main() {}"),
      _sky(gl::WholeVertexShader, SkyFragmentShader) {
    glGenSamplers(1, &_repeating);
    glSamplerParameteri(_repeating, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
    glSamplerParameteri(_repeating, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glSamplerParameteri(_repeating, GL_TEXTURE_WRAP_S, GL_REPEAT);
    glSamplerParameteri(_repeating, GL_TEXTURE_WRAP_T, GL_REPEAT);
}

WorldPainter::~WorldPainter() { glDeleteSamplers(1, &_repeating); }

void WorldPainter::Draw(const Camera& camera, gl::Target& picture, Display::Cost& cost) {
    const View view = Look(camera);
    const Lamps lamps = FindLamps(camera, view);
    const bool shadowed = Gather(camera, view, lamps);
    cost.pieces += _batches.Count();

    glEnable(GL_DEPTH_TEST);
    glEnable(GL_CULL_FACE);
    glDisable(GL_BLEND);
    glDepthMask(true);
    glActiveTexture(GL_TEXTURE0);
    if (shadowed) DrawShadows(cost);

    picture.Bind();
    const Color& background = camera.background;
    glClearColor(background.r, background.g, background.b, 0);
    if (camera.clear == Clear::Sky || camera.clear == Clear::Color) glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    if (camera.clear == Clear::Depth) glClear(GL_DEPTH_BUFFER_BIT);
    glClear(GL_STENCIL_BUFFER_BIT);

    _pieces.Use();
    SetScene(view, lamps, shadowed);
    glBindSampler(0, _repeating);
    cost.drawCalls += _batches.Draw(PieceBatches::Pass::Solid, _pieces);
    glCullFace(GL_FRONT);
    cost.drawCalls += _batches.Draw(PieceBatches::Pass::Outline, _pieces);
    glCullFace(GL_BACK);

    glDepthMask(false);
    if (Screen::Current().Quality() > 1 && _batches.Count() > 0) {
        const float height = 720 * view.pixel;
        glBindSampler(0, 0);
        _finish.ShadeCorners(picture, view.fromClip, camera.orthographic ? vec2(height, 0) : vec2(0, height));
        glBindSampler(0, _repeating);
        _pieces.Use();
    }
    if (camera.clear == Clear::Sky && Environment::Current().sky) {
        DrawSky(camera, view);
        ++cost.drawCalls;
        _pieces.Use();
    }
    glEnable(GL_BLEND);
    cost.drawCalls += _batches.Draw(PieceBatches::Pass::Blended, _pieces);
    glBindSampler(0, 0);
    glEnable(GL_DEPTH_TEST);
    glDisable(GL_STENCIL_TEST);
    glDisable(GL_CULL_FACE);
    cost.drawCalls += _films.Draw(camera.mask, view.eye, view.toView, view.toClip);
    glDisable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    glDepthMask(true);
    if (camera.hdr) _finish.AddGlow(picture);
}

WorldPainter::View WorldPainter::Look(const Camera& camera) {
    View view;
    view.eye = camera.Host().Position();
    view.toView = mat4(glm::mat3(camera.View()));
    const auto* shake = camera.Host().Get<CameraShake>();
    if (shake && shake->Running()) {
        view.toView = mat4_cast(glm::conjugate(FromAngles(shake->Turn()))) * view.toView;
        view.toView[3] = vec4(-shake->Offset(), 1);
    }
    const mat4 projection = camera.Projection();
    view.toClip = projection * view.toView;
    view.fromClip = glm::inverse(view.toClip);
    view.forward = {view.toView[0].z, view.toView[1].z, view.toView[2].z};
    view.pixel = 2 / (720 * projection[1][1]);

    const mat4 rows = glm::transpose(view.toClip);
    for (int side = 0; side < 6; ++side) {
        const vec4 plane = side % 2 ? rows[3] - rows[side / 2] : rows[3] + rows[side / 2];
        view.planes[side] = plane / glm::length(vec3(plane));
    }
    return view;
}

bool WorldPainter::View::Sees(vec3 middle, float radius) const {
    return std::all_of(std::begin(planes), std::end(planes),
                       [&](const vec4& plane) { return glm::dot(vec3(plane), middle) + plane.w > -radius; });
}

// Lamps on the camera's own layers come first: the UI can have a light of its own.
WorldPainter::Lamps WorldPainter::FindLamps(const Camera& camera, const View& view) const {
    Lamps lamps;
    for (const Light* light : Light::All()) {
        const bool own = camera.mask & 1 << light->Host().Layer();
        if (light->kind == LightKind::Point && own && !lamps.lamp) lamps.lamp = light;
        if (light->kind == LightKind::Directional && (own || !lamps.sun)) lamps.sun = light;
    }
    if (lamps.sun) {
        lamps.toSun = -lamps.sun->Host().Forward();
        const float strength = lamps.sun->intensity;
        lamps.sunColor = lamps.sun->color * Color{strength, strength, strength, 1};
    } else {  // without any sun the viewer holds a soft light over the left shoulder
        const vec3 right(view.toView[0].x, view.toView[1].x, view.toView[2].x);
        lamps.toSun = glm::normalize(-view.forward - right * 0.6f + vec3(0, 0.9f, 0));
        lamps.sunColor = {0.62f, 0.6f, 0.56f, 1};
    }
    return lamps;
}

// Collects the pieces to draw. Answers whether there are shadows.
bool WorldPainter::Gather(const Camera& camera, const View& view, const Lamps& lamps) {
    _seen.clear();
    float nearest = ShadowReach, farthest = 0;
    for (const Model* model : Model::All()) {
        if (!(camera.mask & 1 << model->Host().Layer()) || !model->SharedPieces()) continue;
        const mat4& place = model->Host().ToWorld();
        const float size =
            std::max({glm::length(vec3(place[0])), glm::length(vec3(place[1])), glm::length(vec3(place[2]))});
        Seen seen{model, vec3(place * vec4(model->Middle(), 1)) - view.eye, model->Reach() * size, true};
        // Garments are wherever their bones are.
        if (model->SharedPieces()->bones.empty()) {
            seen.visible = view.Sees(seen.middle, seen.radius);
            if (seen.visible) {
                // A whole sea says little of where things are.
                const float depth = glm::dot(seen.middle, view.forward), reach = std::min(seen.radius, 6.f);
                nearest = std::min(nearest, depth - reach);
                farthest = std::max(farthest, depth + reach);
            }
        }
        _seen.push_back(seen);
    }

    const int quality = Screen::Current().Quality();
    const bool shadowed =
        quality > 0 && farthest > nearest && lamps.sunColor.r + lamps.sunColor.g + lamps.sunColor.b > 0;
    if (shadowed) {
        // The map covers the part of the view in which there is anything, in steps, so that it seldom changes its size.
        nearest = std::max(std::floor(nearest / 4) * 4, camera.nearPlane);
        farthest = std::min(std::ceil(farthest / 4) * 4, std::min(ShadowReach, camera.farPlane));
        const float length = camera.farPlane - camera.nearPlane;
        vec3 corners[8], middle(0);
        for (int i = 0; i < 8; ++i) {
            const vec2 side(i & 1 ? 1 : -1, i & 2 ? 1 : -1);
            const vec4 from = view.fromClip * vec4(side, -1, 1), to = view.fromClip * vec4(side, 1, 1);
            const float way = ((i & 4 ? farthest : nearest) - camera.nearPlane) / length;
            corners[i] = glm::mix(vec3(from) / from.w, vec3(to) / to.w, way);
            middle += corners[i] / 8.f;
        }
        float radius = 0;
        for (const vec3& corner : corners) radius = std::max(radius, glm::distance(corner, middle));
        _shadows.SetSize(quality > 1 ? 2048 : 1024);
        _shadows.Fit(middle, radius, lamps.toSun, view.eye);
    }

    _batches.Clear();
    for (const Seen& seen : _seen)
        if (seen.visible || (shadowed && _shadows.Catches(seen.middle, seen.radius)))
            _batches.Add(*seen.model, view.eye, view.forward);
    _batches.Upload();
    return shadowed;
}

void WorldPainter::DrawShadows(Display::Cost& cost) {
    _shadows.Begin();
    _depths.Use();
    _depths.Set("toClip", _shadows.ToMap());
    cost.drawCalls += _batches.Draw(PieceBatches::Pass::Shadow, _depths);
}

void WorldPainter::SetScene(const View& view, const Lamps& lamps, bool shadowed) const {
    const Environment& world = Environment::Current();
    _pieces.Set("toClip", view.toClip);
    _pieces.Set("pixel", view.pixel);
    _pieces.Set("eye", view.eye);
    _pieces.Set("ambient", Rgb(world.ambient));
    _pieces.Set("toSun", lamps.toSun);
    _pieces.Set("sunColor", Rgb(lamps.sunColor));
    if (const Light* lamp = lamps.lamp) {
        _pieces.Set("lamp", vec4(lamp->Host().Position() - view.eye, lamp->range));
        _pieces.Set("lampColor", Rgb(lamp->color) * lamp->intensity);
    } else {
        _pieces.Set("lamp", vec4(0, 0, 0, 1e-6f));
    }
    _pieces.Set("fogMode", world.fog ? static_cast<int>(world.fogMode) : 0);
    _pieces.Set("fogColor", Rgb(world.fogColor));
    _pieces.Set("fogNumbers", vec3(world.fogDensity, world.fogStart, world.fogEnd));

    _pieces.Set("picture", 0);
    _pieces.Set("shadows", 1);
    _pieces.Set("shadowLook", vec3(0));
    if (!shadowed) return;
    const mat4 half(0.5f, 0, 0, 0, 0, 0.5f, 0, 0, 0, 0, 0.5f, 0, 0.5f, 0.5f, 0.5f, 1);
    _pieces.Set("toShadows", half * _shadows.ToMap());
    _pieces.Set("shadowLook",
                vec3(Screen::Current().Quality() > 1 ? 9 : 1, _shadows.TexelSize(), _shadows.TexelShare()));
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, _shadows.Texture());
    glActiveTexture(GL_TEXTURE0);
}

void WorldPainter::DrawSky(const Camera& camera, const View& view) const {
    const Environment& world = Environment::Current();
    const vec3 above = Rgb(world.sky->color);
    glDepthFunc(GL_LEQUAL);
    _sky.Use();
    _sky.Set("toWorld", view.fromClip);
    _sky.Set("above", above);
    _sky.Set("level", world.fog ? Rgb(world.fogColor) : glm::mix(above, vec3(1), 0.35f));
    _sky.Set("below", Rgb(camera.background));
    _sky.Set("pictured", world.sky->texture != nullptr);
    if (world.sky->texture) glBindTexture(GL_TEXTURE_2D, world.sky->texture->Id());
    gl::DrawWhole();
    glDepthFunc(GL_LESS);
}

}  // namespace engine
