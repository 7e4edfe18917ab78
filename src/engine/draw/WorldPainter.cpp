/*
 * Renders one camera's picture in a fixed order of passes. Draw first works out the view, the
 * lamps and the models in reach, then fits the shadow map and fills the batches, since every later
 * pass draws from these. The shadow map is drawn first, then solid pieces and outlines, corner
 * shading, the sky, blended pieces, films and glow. Places are taken relative to the eye
 * throughout, and _seen carries the models from FindModels to GatherPieces.
 */
#include "engine/draw/WorldPainter.h"

#include <algorithm>
#include <cmath>

#include "engine/Screen.h"
#include "engine/draw/Effects.h"
#include "engine/draw/Environment.h"

namespace engine {

namespace {

constexpr float shadowReach = 90;  // farther away nothing has a shadow

// The fourth number is 0, so the colour of a black sun equals vec4(0), which Draw takes as a
// reason to leave out shadows.
vec4 Rgb(const Color& color) { return {color.r, color.g, color.b, 0}; }

}  // namespace

WorldPainter::WorldPainter(Finish& finish) : _finish(finish), _sky(gl::WholeVertexShader, SkyFragmentShader) {
    // A bound sampler overrides the texture's own settings, so textures that clamp at their edges
    // elsewhere repeat here.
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
    const vec2 depths = FindModels(camera, view);
    // With no model to measure, depths stays at (90, 0); x is then not below y, and there is
    // nothing to fit a shadow map to.
    const bool shadowed = Screen::Current().Quality() > 0 && depths.x < depths.y && lamps.sunColor != vec4(0);
    if (shadowed) FitShadows(camera, view, lamps, depths);
    GatherPieces(view, shadowed);
    cost.pieces += _batches.Count();

    glEnable(GL_DEPTH_TEST);
    glEnable(GL_CULL_FACE);
    glDisable(GL_BLEND);
    // glClear obeys the depth mask, so writing must be on before the depth buffer is cleared.
    glDepthMask(true);
    glActiveTexture(GL_TEXTURE0);
    SetScene(view, lamps, shadowed);
    if (shadowed) {
        _shadows.Begin();
        cost.drawCalls += _batches.Draw(PieceBatches::Pass::Shadow);
        glActiveTexture(GL_TEXTURE1);
        glBindTexture(GL_TEXTURE_2D, _shadows.Texture());
        glActiveTexture(GL_TEXTURE0);
    }

    picture.Bind();
    const Color& background = camera.background;
    glClearColor(background.r, background.g, background.b, 0);
    if (camera.clear == Clear::Sky || camera.clear == Clear::Color) glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    if (camera.clear == Clear::Depth) glClear(GL_DEPTH_BUFFER_BIT);
    glClear(GL_STENCIL_BUFFER_BIT);

    glBindSampler(0, _repeating);
    cost.drawCalls += _batches.Draw(PieceBatches::Pass::Solid);
    glCullFace(GL_FRONT);
    glEnable(GL_POLYGON_OFFSET_FILL);  // the back of a flat piece stays behind its front
    glPolygonOffset(1, 4);
    cost.drawCalls += _batches.Draw(PieceBatches::Pass::Outline);
    glDisable(GL_POLYGON_OFFSET_FILL);
    glCullFace(GL_BACK);

    glDepthMask(false);
    if (Screen::Current().Quality() > 1 && _batches.Count() > 0) {
        // This is the height of the view one unit in front of the eye. In a flat view it holds at
        // every depth, so it goes in as the constant part; otherwise it grows with the depth. The
        // sampler is unbound meanwhile, or it would override the settings of textures read from
        // unit 0.
        const float height = 720 * view.pixel;
        glBindSampler(0, 0);
        _finish.ShadeCorners(picture, view.fromClip, view.flat ? vec2(height, 0) : vec2(0, height));
        glBindSampler(0, _repeating);
    }
    // Coming after the solid pieces, the sky needs to fill only what they left open, and blended
    // pieces can then mix with it.
    if (camera.clear == Clear::Sky && Environment::Current().sky) {
        DrawSky(camera, view);
        ++cost.drawCalls;
    }
    glEnable(GL_BLEND);
    cost.drawCalls += _batches.Draw(PieceBatches::Pass::Blended);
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
    // Only the rotation is kept, which puts the eye at the origin. Whatever is drawn with toClip
    // must therefore have view.eye subtracted first.
    view.toView = mat4(glm::mat3(camera.View()));
    const auto* shake = camera.Host().Get<CameraShake>();
    if (shake && shake->Running()) {
        // The world moves opposite to the camera: its turn is undone by the conjugate and its
        // offset by the minus sign.
        view.toView = mat4_cast(glm::conjugate(FromAngles(shake->Turn()))) * view.toView;
        view.toView[3] = vec4(-shake->Offset(), 1);
    }
    const mat4 projection = camera.Projection();
    view.toClip = projection * view.toView;
    view.fromClip = glm::inverse(view.toClip);
    // The third row of the rotation is the world direction that becomes the view's z, so a dot
    // product with it gives a depth.
    view.forward = {view.toView[0].z, view.toView[1].z, view.toView[2].z};
    // With projection[1][1] = 1 the view is 2 units high at distance 1, so this gives 2 / 720,
    // about 0.0028.
    view.pixel = 2 / (720 * projection[1][1]);
    view.flat = camera.orthographic;

    const mat4 rows = glm::transpose(view.toClip);
    for (int side = 0; side < 6; ++side) {
        // A point is inside when -w <= x <= w, and likewise for y and z. Side 2 gives w + y >= 0
        // and side 3 gives w - y >= 0. Dividing by the normal's length turns the results into
        // distances, which Sees compares with a radius.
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
    bool ownSun = false;
    // The first point light on the camera's layers wins. For the sun any other light will do until
    // one on those layers turns up, which then stays: of foreign, foreign, own, own, the third is
    // taken.
    for (const Light* light : Light::All()) {
        const bool own = camera.mask & 1 << light->Host().Layer();
        if (light->kind == LightKind::Point) {
            if (own && !lamps.lamp) lamps.lamp = light;
        } else if (!lamps.sun || (own && !ownSun)) {
            lamps.sun = light;
            ownSun = own;
        }
    }
    if (lamps.sun) {
        lamps.toSun = -lamps.sun->Host().Forward();
        lamps.sunColor = Rgb(lamps.sun->color) * lamps.sun->intensity;
    } else {  // without any sun the viewer holds a soft light over the left shoulder
        const vec3 right(view.toView[0].x, view.toView[1].x, view.toView[2].x);
        lamps.toSun = glm::normalize(-view.forward - right * 0.5f + vec3(0, 0.5f, 0));
        lamps.sunColor = {0.72f, 0.69f, 0.63f, 0};
    }
    return lamps;
}

// Lists the models on the camera's layers. Answers from where to where, away from the eye, there is anything to see.
vec2 WorldPainter::FindModels(const Camera& camera, const View& view) {
    _seen.clear();
    // The range starts inside out and widens with each model: one at depth 10 with a radius of 2
    // makes it (8, 12).
    vec2 depths(shadowReach, 0);
    for (const Model* model : Model::All()) {
        if (!(camera.mask & 1 << model->Host().Layer()) || !model->SharedPieces()) continue;
        const mat4& place = model->Host().ToWorld();
        // The columns' lengths are the scales along the axes; the largest keeps an unevenly
        // stretched model inside its sphere.
        const float size =
            std::max({glm::length(vec3(place[0])), glm::length(vec3(place[1])), glm::length(vec3(place[2]))});
        const vec3 middle = vec3(place * vec4(model->Middle(), 1)) - view.eye;
        const float radius = model->Reach() * size, depth = glm::dot(middle, view.forward);
        const bool garment = !model->SharedPieces()->bones.empty();  // it is wherever its bones are
        const bool visible = garment || view.Sees(middle, radius);
        // Models out of view are listed too, since their shadows may still fall into it;
        // GatherPieces decides.
        _seen.push_back({model, middle, radius, depth, visible});
        if (!visible || garment) continue;
        const float reach = std::min(radius, 6.f);  // a whole sea says little of where things are
        depths = {std::min(depths.x, depth - reach), std::max(depths.y, depth + reach)};
    }
    return depths;
}

// Lays the shadow map over the part of the view in which there is anything.
void WorldPainter::FitShadows(const Camera& camera, const View& view, const Lamps& lamps, vec2 depths) {
    // In steps, so that it seldom changes its size.
    depths = {std::max(std::floor(depths.x / 4) * 4, camera.nearPlane),
              std::min({std::ceil(depths.y / 4) * 4, shadowReach, camera.farPlane})};
    // Depths 9.3 and 21.5 have become 8 and 24 here, unless a limit cut in. Bits 0 and 1 of i
    // choose the side, i / 4 the nearer or farther depth.
    vec3 corners[8], middle(0);
    for (int i = 0; i < 8; ++i) {
        const vec2 side(i & 1 ? 1 : -1, i & 2 ? 1 : -1);
        const vec4 from = view.fromClip * vec4(side, -1, 1), to = view.fromClip * vec4(side, 1, 1);
        // Depth grows evenly from the near to the far plane: with planes at 1 and 101, depth 26
        // lies 0.25 of the way. Both ends must be divided by w before they are mixed.
        const float way = (depths[i / 4] - camera.nearPlane) / (camera.farPlane - camera.nearPlane);
        corners[i] = glm::mix(vec3(from) / from.w, vec3(to) / to.w, way);
        middle += corners[i] / 8.f;
    }
    float radius = 0;
    for (const vec3& corner : corners) radius = std::max(radius, glm::distance(corner, middle));
    _shadows.SetSize(Screen::Current().Quality() > 1 ? 2048 : 1024);
    _shadows.Fit(middle, radius, lamps.toSun, view.eye);
}

void WorldPainter::GatherPieces(const View& view, bool shadowed) {
    // The nearest first: what they hide needn't be worked out.
    std::sort(_seen.begin(), _seen.end(), [](const Seen& a, const Seen& b) { return a.depth < b.depth; });
    _batches.Clear();
    // Catches is asked only when shadowed, because otherwise the shadow map wasn't fitted for this
    // picture.
    for (const Seen& seen : _seen)
        if (seen.visible || (shadowed && _shadows.Catches(seen.middle, seen.radius)))
            _batches.Add(*seen.model, view.eye, view.forward);
    _batches.Upload();
}

void WorldPainter::SetScene(const View& view, const Lamps& lamps, bool shadowed) {
    const Environment& world = Environment::Current();
    PieceBatches::Scene scene{.toClip = view.toClip,
                              .toShadows = _shadows.ToMap(),
                              .eye = vec4(view.eye, view.pixel),
                              .ambient = Rgb(world.ambient),
                              .sunColor = lamps.sunColor,
                              .toSun = vec4(lamps.toSun, 0),
                              .lampColor = vec4(0),
                              .lamp = vec4(0, 0, 0, 1),
                              .fogColor = Rgb(world.fogColor),
                              .fogNumbers = {world.fogDensity, world.fogStart, world.fogEnd, 0},
                              .shadowTexel = {_shadows.TexelSize(), _shadows.TexelShare(), 0, 0},
                              .toViewer = view.flat ? vec4(-view.forward, 1) : vec4(0)};
    scene.fogColor.a = world.fog ? static_cast<float>(world.fogMode) : 0.f;
    if (const Light* lamp = lamps.lamp) {
        scene.lamp = vec4(lamp->Host().Position() - view.eye, std::max(lamp->range, 0.01f));
        scene.lampColor = Rgb(lamp->color) * lamp->intensity;
    }
    // Without shadows 0 goes along, as toShadows and the texel sizes weren't worked out for this
    // picture.
    _batches.SetScene(scene, !shadowed ? 0 : Screen::Current().Quality() > 1 ? 9 : 1);
}

void WorldPainter::DrawSky(const Camera& camera, const View& view) const {
    const Environment& world = Environment::Current();
    const vec3 above(Rgb(world.sky->color));
    // The depth buffer is cleared to 1, and GL_LESS would reject a sky drawn at just that depth.
    // It is put back below for the passes that follow.
    glDepthFunc(GL_LEQUAL);
    _sky.Use();
    _sky.Set("toWorld", view.fromClip);
    _sky.Set("above", above);
    // With fog on, this is the fog's own colour, so far models fade into the sky behind them.
    // Otherwise it is paler than above: 0.2 becomes 0.2 * 0.65 + 0.35 = 0.48.
    _sky.Set("level", world.fog ? vec3(Rgb(world.fogColor)) : glm::mix(above, vec3(1), 0.35f));
    _sky.Set("below", vec3(Rgb(camera.background)));
    _sky.Set("pictured", world.sky->texture != nullptr);
    if (world.sky->texture) glBindTexture(GL_TEXTURE_2D, world.sky->texture->Id());
    gl::DrawWhole();
    glDepthFunc(GL_LESS);
}

}  // namespace engine
