/*
 * Draws the world once a frame from lists that cameras, lights and renderers enter and leave. Draw
 * sorts the cameras and runs DrawCamera for those that are active; it culls the renderers, calls
 * their draw hooks, fills a DrawList with renderers, UI and debug lines, draws it and then runs
 * the camera's image steps. The UI without a camera follows on top, and the finished screen
 * texture is presented. While nothing is open, culling and hooks still run, but the device isn't
 * touched. Scratch memory and temporary targets live in Parts and are reused from frame to frame.
 */
#include "engine/render/Picture.h"

#include <algorithm>
#include <deque>

#include "engine/core/Log.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "engine/io/Png.h"
#include "engine/render/DrawList.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/RenderFiles.h"
#include "engine/render/Window.h"

namespace engine {

namespace {

// Stands in m_index for "in no list"; Leave and DrawCamera test for it.
constexpr size_t notEntered = ~size_t{0};
constexpr int framesToKeepTargets = 60;

/// The planes of what a camera sees; their normals look inwards.
std::array<Vec4, 6> Planes(const Mat4& viewProjection) {
    // glm stores columns, but the planes are sums of rows, hence the transpose. A point is inside
    // when -w <= x <= w, which gives row 3 plus and minus row 0, and likewise for y and z.
    Mat4 rows = glm::transpose(viewProjection);
    std::array<Vec4, 6> planes{rows[3] + rows[0], rows[3] - rows[0], rows[3] + rows[1],
                               rows[3] - rows[1], rows[3] + rows[2], rows[3] - rows[2]};
    // With normals of length 1 a dot product is a distance that can be compared with a radius. The
    // lower limit avoids a division by zero for a plane without a normal.
    for (Vec4& plane : planes) plane /= std::max(glm::length(Vec3(plane)), 1e-12f);
    return planes;
}

struct Line {
    Vec3 from, to;
    Color color;
};

}  // namespace

struct Picture::Parts {
    std::vector<Camera*> cameras;
    std::vector<Renderer*> renderers;
    std::vector<Light*> lights;
    std::vector<UiSource> ui;
    /// What a camera needs while it draws; kept, so that frames need no new memory.
    struct Pass {
        std::vector<Renderer*> seen;
        std::vector<UiBatch> batches;
        std::vector<UiVertex> lines;
        DrawList list;
    };
    // A deque, because growing at its end leaves references to its elements valid: an outer
    // DrawCamera still holds its pass when an inner one adds another.
    std::deque<Pass> passes;  // one for each camera that draws while another one does
    // How many passes are in use, and so also the index of the next free one.
    size_t nesting = 0;
    AssetPtr<Texture> screen;
    struct Temporary {
        AssetPtr<Texture> texture;
        // The frame in which it was last handed out or still held by somebody.
        int64_t lastUse;
    };
    std::vector<Temporary> temporary;
    std::vector<Line> lines;
    // Sums of the frame being drawn; Draw copies them to m_lastFrame at its end, so LastFrame
    // shows a whole frame.
    Statistics counting;

    Pass& BeginPass();
    /// Those that may be in view, and are from now on known to be seen.
    void FindSeen(const Camera& camera, const Mat4& viewProjection, std::vector<Renderer*>& seen) const;
    void AddUi(const Camera* camera, Pass& pass);
    void AddLines(Pass& pass) const;
    void SetLight(ShaderValues& globals) const;
    const AssetPtr<Texture>& Screen(int width, int height);
};

Picture::Picture(World& world) : m_parts(std::make_unique<Parts>()) {
    AddRenderKinds(world.Module<Resources>());
    world.AddStep(Stage::Input, "window", [&world](float) { window::Pump(world); });
    world.AddStep(Stage::Drawing, "picture", [this](float) { Draw(); });
}

Picture::~Picture() = default;

bool Picture::Open(const Settings& settings) {
    m_open = window::Open(settings);
    if (m_open) WarmUpDriver();
    return m_open;
}

// At least 1, also for an empty screen: DrawScreenUi's projection divides by width and height.
int Picture::Width() const { return std::max(Application::ScreenWidth(), 1); }
int Picture::Height() const { return std::max(Application::ScreenHeight(), 1); }
void Picture::AddUi(UiSource source) { m_parts->ui.push_back(std::move(source)); }
const std::vector<Camera*>& Picture::Cameras() const { return m_parts->cameras; }

void Picture::SetRasterises(bool on) {
    if (Device::Current()) Device::Current()->draws = on;
}

void Picture::Enter(Camera& camera) { m_parts->cameras.push_back(&camera); }
// Erasing keeps the order of the others, which Cameras() promises and which breaks ties when Draw
// sorts.
void Picture::Leave(Camera& camera) { std::erase(m_parts->cameras, &camera); }
void Picture::Enter(Light& light) { m_parts->lights.push_back(&light); }
// Order matters here too: SetLight takes the light at the front.
void Picture::Leave(Light& light) { std::erase(m_parts->lights, &light); }

void Picture::Enter(Renderer& renderer) {
    renderer.m_index = m_parts->renderers.size();
    m_parts->renderers.push_back(&renderer);
}

// Takes constant time, as the last renderer moves into the gap: when number 1 of five leaves,
// number 4 becomes number 1. The order of renderers therefore means nothing. If the renderer is
// itself the last, it is written onto its own place, so its index may be reset only at the end. A
// second call returns at once.
void Picture::Leave(Renderer& renderer) {
    if (renderer.m_index == notEntered) return;
    Renderer* last = m_parts->renderers.back();
    last->m_index = renderer.m_index;
    m_parts->renderers[renderer.m_index] = last;
    m_parts->renderers.pop_back();
    renderer.m_index = notEntered;
}

Picture::Parts::Pass& Picture::Parts::BeginPass() {
    // Clearing the vectors keeps their memory. Whoever calls this has to lower the nesting again
    // and to call Begin on the list, which isn't reset here.
    if (passes.size() <= nesting) passes.emplace_back();
    Pass& pass = passes[nesting++];
    pass.seen.clear();
    pass.batches.clear();
    pass.lines.clear();
    return pass;
}

void Picture::Parts::FindSeen(const Camera& camera, const Mat4& viewProjection, std::vector<Renderer*>& seen) const {
    auto planes = Planes(viewProjection);
    int64_t frame = World::Current().time.frame;
    auto isOut = [&planes](const Renderer::Sphere& sphere) {
        Vec4 center(sphere.center, 1);
        // A sphere is out once it lies wholly behind one plane: with radius 2, a distance of -3 is
        // out and -1 is not. Near a corner a sphere may pass though it can't be seen, which costs
        // some drawing but loses nothing visible.
        return std::any_of(planes.begin(), planes.end(),
                           [&](const Vec4& plane) { return glm::dot(plane, center) < -sphere.radius; });
    };
    for (Renderer* renderer : renderers) {
        // The shift comes before the &, so this picks the layer's bit: a mask of 5 shows layers 0
        // and 2, but not 1. Masking with 31 keeps the shift within 32 bits.
        if (!(camera.cullingMask >> (renderer->Owner().layer & 31) & 1)) continue;
        // The rough sphere can only rule a renderer out; without one, or when it is in view,
        // WorldBounds decides.
        if (auto rough = renderer->RoughBounds(); rough && isOut(*rough)) continue;
        if (isOut(renderer->WorldBounds())) continue;
        renderer->m_lastSeen = frame;
        seen.push_back(renderer);
    }
}

void Picture::Parts::AddUi(const Camera* camera, Pass& pass) {
    for (auto& source : ui) World::Guarded("Drawing the UI", [&] { source(camera, pass.batches); });
    pass.list.AddUi(pass.batches);
}

void Picture::Parts::AddLines(Pass& pass) const {
    Vec3 eye = pass.list.Eye();
    // Width grows with the distance, so that a line looks about equally thick near and far: 0.03
    // at 10 units. Below 1 unit it stays at 0.003 and can't shrink to nothing.
    auto width = [eye](Vec3 at) { return 0.003f * std::max(glm::distance(at, eye), 1.0f); };
    for (auto& [from, to, color] : lines)
        AddBand(pass.lines, std::array{BandPoint{from, width(from), color}, BandPoint{to, width(to), color}}, eye);
    pass.list.AddLines(pass.lines);
}

void Picture::Parts::SetLight(ShaderValues& globals) const {
    static const PropertyId direction("_LightDirection"), color("_LightColor"), ambient("_Ambient");
    // The light that entered first is the one that counts; without any, a fixed direction and the
    // daylight and shade colours take its place.
    const Light* light = lights.empty() ? nullptr : lights.front();
    Color shine = light ? light->color : daylight;
    globals.SetVector(direction, Vec4(light ? light->GetNode().Forward() : Normalized(Vec3(0.4f, -1, 0.6f)), 0));
    // The intensity scales w as well, so a light of intensity 2 hands over a w of 2.
    globals.SetVector(color, Vec4(shine.r, shine.g, shine.b, 1) * (light ? light->intensity : 1.0f));
    globals.SetColor(ambient, light ? light->ambient : shade);
}

// Makes the screen anew when the size has changed. The reference is to the member, which a later
// call may replace, so callers that go on working with it take a copy.
const AssetPtr<Texture>& Picture::Parts::Screen(int width, int height) {
    if (!screen || screen->Width() != width || screen->Height() != height)
        screen = Texture::MakeTarget("screen", width, height);
    return screen;
}

void Picture::Draw() {
    Parts& parts = *m_parts;
    // The debug lines must go even when nothing is drawn, or they would pile up while the window
    // is minimized. The statistics keep their last values.
    if (window::IsMinimized()) return parts.lines.clear();
    parts.counting = {};
    if (m_open) {
        window::ApplyWishes();
        // Cleared before all cameras, since without a camera, or with one that clears nothing, the
        // last frame would shine through.
        Device::Current()->BindTarget(*parts.Screen(Width(), Height()));
        Device::Current()->Clear(true, {0, 0, 0, 1});
    }
    // A copy, because hooks that run during drawing may enable or disable cameras and so change
    // the list.
    auto cameras = parts.cameras;
    // Cameras with a target come first, so that their textures are ready for those that draw to
    // the screen; then the lower depth goes first, and equal ones keep their order. A target
    // camera of depth 5 thus precedes screen cameras of -1 and 0.
    std::stable_sort(cameras.begin(), cameras.end(), [](const Camera* a, const Camera* b) {
        return std::pair(!a->target, a->depth) < std::pair(!b->target, b->depth);
    });
    for (Camera* camera : cameras)
        if (camera->IsActiveAndEnabled()) World::Guarded(World::Hook{*camera, "drawing"}, [&] { DrawCamera(*camera); });
    parts.lines.clear();
    m_lastDrawn = World::Current().time.frame;
    if (m_open) {
        DrawScreenUi();
        window::Present(*parts.screen);
        // A use count above 1 means that somebody besides this list holds the texture, which
        // renews its time. One last used in frame 100 is dropped in frame 161.
        int64_t frame = World::Current().time.frame;
        for (auto& [texture, lastUse] : parts.temporary)
            if (texture.use_count() > 1) lastUse = frame;
        std::erase_if(parts.temporary, [&](auto& kept) { return frame - kept.lastUse > framesToKeepTargets; });
    }
    m_lastFrame = parts.counting;
}

void Picture::DrawCamera(Camera& camera) {
    Parts& parts = *m_parts;
    Parts::Pass& pass = parts.BeginPass();
    // A shared pointer calls its deleter even for null, so the nesting falls again on each way
    // out, exceptions included.
    std::shared_ptr<void> leave(nullptr, [&parts](void*) { --parts.nesting; });
    // Copied before the hooks run, so that culling and drawing use one view even if a hook moves
    // the camera.
    Mat4 view = camera.Now().view, viewProjection = camera.Now().viewProjection;
    parts.FindSeen(camera, viewProjection, pass.seen);
    parts.counting.renderers += static_cast<int>(pass.seen.size());
    for (Renderer* renderer : pass.seen) {
        if (renderer->m_drawHooks.empty()) continue;
        // A hook may add or remove hooks of this renderer, so the loop runs over a copy and asks
        // each whether it is gone.
        auto hooks = renderer->m_drawHooks;
        for (auto& hook : hooks)
            if (!hook.IsGone()) World::Guarded(World::Hook{*renderer, "draw hook"}, [&] { hook(camera); });
    }
    // Hooks and the count of renderers come before this, so they work without a picture too.
    if (!m_open || (camera.target && !camera.target->IsTarget())) return;

    DrawList& list = pass.list;
    list.Begin(view);
    // A hook may have switched some of them off.
    for (Renderer* renderer : pass.seen)
        if (renderer->m_index != notEntered) renderer->Collect(list);
    parts.AddUi(&camera, pass);
    parts.AddLines(pass);

    // Set after the hooks, because another camera drawn inside one leaves its own values in these
    // globals.
    auto& globals = ShaderGlobals::Current();
    static const PropertyId position("_CameraPosition"), time("_Time");
    globals.SetVector(position, Vec4(list.Eye(), 1));
    // Wraps each hour, 3725 seconds becoming 125, since a float loses fine steps as it grows;
    // below 3600 they stay under a millisecond.
    globals.SetFloat(time, static_cast<float>(std::fmod(World::Current().time.now, 3600.0)));
    parts.SetLight(globals);

    Device& device = *Device::Current();
    // An owning copy: the texture lives on through the image steps even if the screen is remade
    // meanwhile.
    AssetPtr<Texture> target = camera.target ? camera.target : parts.Screen(Width(), Height());
    device.BindTarget(*target);
    if (camera.clear != Camera::Clear::Nothing) device.Clear(camera.clear == Camera::Clear::Color, camera.background);
    list.Draw(viewProjection, camera.invertWinding, parts.counting);

    if (camera.m_imageSteps.empty()) return;
    auto steps = camera.m_imageSteps;
    for (auto& step : steps) {
        // Each step reads a copy and writes into the target, so its result is the input of the
        // next. The copy is let go at the end of the round, and the next step can get the same
        // texture again.
        auto image = TemporaryTarget(target->Width(), target->Height());
        Blit(target, image);
        if (!step.IsGone()) World::Guarded("Image step", [&] { step(image, target); });
    }
}

void Picture::DrawScreenUi() {
    Parts::Pass& pass = m_parts->BeginPass();
    --m_parts->nesting;
    pass.list.Begin(Mat4(1));
    m_parts->AddUi(nullptr, pass);
    if (pass.batches.empty()) return;
    // In pixels; what is hidden lies far behind.
    constexpr float depth = 1e4f;
    // Pixel (0, 0) lands on the lower left corner (-1, -1); at 1136 by 640, pixel (568, 320) lands
    // in the middle.
    Mat4 toScreen =
        glm::orthoRH_NO(0.0f, static_cast<float>(Width()), 0.0f, static_cast<float>(Height()), -depth, depth);
    Device::Current()->BindTarget(*m_parts->screen);
    Device::Current()->Clear(false, {});
    pass.list.Draw(toScreen, false, m_parts->counting);
}

// Without a target it draws to the screen. Depth and side settings of the material's shader don't
// take part, as the state is set here for all materials alike.
void Picture::Blit(const AssetPtr<Texture>& image, const AssetPtr<Texture>& target, const Material* material,
                   int pass) {
    if (!m_open || !image) return;
    AssetPtr<Texture> to = target ? target : m_parts->Screen(Width(), Height());
    if (!to->IsTarget()) return;
    if (image == to) {
        // A texture can't be read while it is drawn into, so the image is copied first. The copy
        // is never the target itself, because that one is held and TemporaryTarget passes over
        // held textures.
        auto copy = TemporaryTarget(image->Width(), image->Height());
        Blit(image, copy);
        return Blit(copy, to, material, pass);
    }
    static const auto plain = [] {
        auto shader = std::make_shared<Shader>("Copy");
        shader->code = "vec4 Surface(Point p) { return MainTexture(p.uv); }\n";
        shader->state.blend = Blend::Premultiplied;
        return Material::Make(shader);
    }();
    Device& device = *Device::Current();
    const Material& look = material ? *material : *plain;
    const Program* program = device.FindProgram(look, Form::Loose, pass);
    if (!program) return;
    device.BindTarget(*to);
    constexpr float all = 1e9f;
    device.Use(*program, Mat4(1), Mat4(1), {-all, -all, all, all});
    device.ApplyValues(*program, look, nullptr, image.get());
    device.SetState({.depthWrite = false, .depthTest = false, .bothSides = true}, false);
    // One triangle that reaches beyond the corners.
    const std::array<UiVertex, 3> cover{
        {{{-1, -1, 0}, {0, 0}, ~0u, 0}, {{-1, 3, 0}, {0, 2}, ~0u, 0}, {{3, -1, 0}, {2, 0}, ~0u, 0}}};
    // The uv grows from 0 to 2 while x grows from -1 to 3, so at the right edge, x = 1, it is
    // exactly 1 and the image fits the target.
    device.SetLoose(cover);
    device.DrawLoose(0, cover.size());
    ++m_parts->counting.drawCalls;
}

// Holding the returned pointer is what reserves the target; a second call meanwhile gives another
// one. A reused texture isn't cleared and still shows its former content.
AssetPtr<Texture> Picture::TemporaryTarget(int width, int height, bool withDepth) {
    int64_t frame = World::Current().time.frame;
    for (auto& [texture, lastUse] : m_parts->temporary) {
        if (texture.use_count() > 1 || texture->Width() != width || texture->Height() != height ||
            texture->HasDepth() != withDepth)
            continue;
        lastUse = frame;
        return texture;
    }
    return m_parts->temporary.emplace_back(Texture::MakeTarget("temporary", width, height, withDepth), frame).texture;
}

void Picture::DebugLine(Vec3 from, Vec3 to, Color color) {
    if (showDebugLines) m_parts->lines.push_back({from, to, color});
}

Color Picture::PixelAt(int x, int y) const {
    const Texture* screen = m_parts->screen.get();
    if (!m_open || !screen || x < 0 || y < 0 || x >= screen->Width() || y >= screen->Height()) return {0, 0, 0, 0};
    auto pixel = Device::Current()->ReadPixels(*screen, x, y, 1, 1);
    auto channel = [&](size_t i) { return static_cast<float>(pixel[i]) / 255.0f; };
    return {channel(0), channel(1), channel(2), channel(3)};
}

bool Picture::Save(const std::string& path) const {
    if (!m_open || !m_parts->screen) return false;
    const Texture& screen = *m_parts->screen;
    PngImage image{screen.Width(), screen.Height(), {}};
    auto pixels = screen.Pixels();
    // Every fourth byte is alpha; it is made opaque, whatever blending has left there.
    for (size_t i = 3; i < pixels.size(); i += 4) pixels[i] = 255;
    size_t row = static_cast<size_t>(screen.Width()) * 4;
    // The rows are copied from the last to the first, which turns the picture over, as PNG starts
    // at the top. With 2 by 2 pixels, bytes 8 to 15 go first, then 0 to 7. The loop ends when y
    // has fallen to 0.
    for (size_t y = pixels.size(); y >= row; y -= row)
        image.pixels.insert(image.pixels.end(), pixels.begin() + static_cast<ptrdiff_t>(y - row),
                            pixels.begin() + static_cast<ptrdiff_t>(y));
    return files::Write(path, EncodePng(image), false);
}

}  // namespace engine
