#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/core/World.h"
#include "engine/math/Math.h"
#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "engine/render/Texture.h"

/// The UI toolkit adds its canvases like this: once, in its module's constructor,
///
///     world.Module<Picture>().AddUi([this](const Camera* camera, std::vector<UiBatch>& batches) { ... });
///
/// The function runs whenever a camera is drawn, and adds the batches of the canvases that this camera shows, each
/// canvas from back to front; after all cameras it runs once more with none, for what lies on the screen itself, in
/// pixels from its lower left corner. Vertices that seldom change belong into `KeptVertices`. Of all others,
/// neighbouring batches with one clip rectangle and without a material become one draw call, also when their textures
/// differ.
///
/// In a test: `picture.Open({.width = 200, .height = 100, .hidden = true})`, frames, `picture.PixelAt(x, y)`.
namespace engine {

class KeptVertices;
class Light;
class Renderer;

struct UiVertex {
    Vec3 position{0};  // in canvas space
    Vec2 uv{0};
    uint32_t color = 0xFFFFFFFF;  // 0xRRGGBBAA
    float slot = 0;               // which of its batch's textures
};

struct UiBatch {
    static constexpr size_t mostTextures = 8;

    /// Three a triangle. They must stay where they are until the camera is drawn.
    std::span<const UiVertex> vertices;
    /// What they are a part of, when the graphics card keeps them.
    const KeptVertices* kept = nullptr;
    const Texture* texture = nullptr;          // none: white
    std::span<const Texture* const> textures;  // of kept vertices, in its place; several only without a material
    const Material* material = nullptr;        // none: texture times colour
    std::optional<Rect> clip;                  // in canvas space; nothing outside is drawn
    Mat4 canvas{1};                            // from canvas space into the world or, without a camera, onto the screen
    /// Higher orders lie in front, also of the renderers that have one; in one order, nearer canvases do.
    int order = 0;
    float distance = 0;
};

using UiSource = std::function<void(const Camera* camera, std::vector<UiBatch>& batches)>;

/// The window, and all that is drawn into it once a frame. Until it is opened, and where no graphics can be had,
/// nothing is drawn and every call is safe. With it `Resources` can load textures, sprites, materials, models and
/// clips.
class Picture final : public WorldModule {
public:
    explicit Picture(World& world);
    ~Picture() override;
    static Picture& Current() { return World::Current().Module<Picture>(); }

    struct Settings {
        std::string title;
        int width = 1136, height = 640;
        bool hidden = false;  // no window: for tests and saved pictures
    };
    /// False, with one line in the log, when there can be no picture.
    bool Open(const Settings& settings);
    bool IsOpen() const { return m_open; }

    /// Pixels that are drawn: the resolution of `Application`. A window of another size shows them stretched.
    int Width() const;
    int Height() const;

    void AddUi(UiSource source);

    /// What the last frame shows.
    Color PixelAt(int x, int y) const;
    /// As a PNG file; false when it can't be written or there is no picture.
    bool Save(const std::string& path) const;

    /// Covers the whole target (none: the screen) with the image, drawn by one pass of a material or as it is.
    void Blit(const AssetPtr<Texture>& image, const AssetPtr<Texture>& target, const Material* material = nullptr,
              int pass = 0);
    /// A target that is used again once nobody holds it.
    AssetPtr<Texture> TemporaryTarget(int width, int height, bool withDepth = false);

    /// For one frame, and only while `showDebugLines` is on.
    void DebugLine(Vec3 from, Vec3 to, Color color);
    bool showDebugLines = false;

    // What the device can do.
    bool SupportsTargets() const { return m_open; }
    bool SupportsImageSteps() const { return m_open; }

    /// The enabled ones, in the order in which they were enabled.
    const std::vector<Camera*>& Cameras() const;

    /// Off: everything is prepared and handed to the graphics card, but for the calls that fill pixels. For
    /// measurements.
    void SetRasterises(bool on);

    struct Statistics {
        int drawCalls = 0;
        int triangles = 0;
        int renderers = 0;  // seen, by each camera
    };
    /// Of the last frame.
    const Statistics& LastFrame() const { return m_lastFrame; }

private:
    friend class Camera;
    friend class Light;
    friend class Renderer;
    struct Parts;

    void Draw();
    void DrawCamera(Camera& camera);
    void DrawScreenUi();
    void Enter(Camera& camera);
    void Leave(Camera& camera);
    void Enter(Light& light);
    void Leave(Light& light);
    void Enter(Renderer& renderer);
    void Leave(Renderer& renderer);

    bool m_open = false;
    int64_t m_lastDrawn = 0;  // frame
    Statistics m_lastFrame;
    std::unique_ptr<Parts> m_parts;
};

/// Makes cameras, lights, renderers, particle systems and clip players known to scene files and scripts.
void RegisterRenderTypes();

}  // namespace engine
