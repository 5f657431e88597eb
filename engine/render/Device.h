#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/Texture.h"

/// The graphics card, for the sources of this folder.
namespace engine {

/// How vertices come to a shader: from a mesh that stands still, from one that bones move, or loose ones in one space.
enum class Form { Still, Skinned, Loose };

/// A compiled shader with its keywords.
class Program {
public:
    Program(const std::string& name, const std::string& vertexCode, const std::string& fragmentCode);
    ~Program();

    struct Uniform {
        PropertyId property;
        int location;
        uint32_t type;
        int unit;  // for textures
    };
    std::vector<Uniform> uniforms;
    uint32_t handle = 0;  // 0 when the code is wrong
    // Set for each camera or each draw; -1 when the code doesn't use it.
    int viewProjection = -1, fromPicture = -1, canvas = -1, clip = -1;
};

class KeptVertices;
struct UiVertex;

class Device {
public:
    /// Made with the window's context, which it needs as long as it lives. Null until then.
    static Device* Current();
    static void Create();

    /// Null is white.
    void BindTexture(int unit, const Texture* texture);
    /// How far away everything is that the current target shows by now: 0 at the near plane, 1 at the far one.
    void BindDepth(int unit);
    /// With its whole area.
    void BindTarget(const Texture& target);
    void Clear(bool colors, Color color);
    void SetState(const DrawState& state, bool invertWinding);

    /// Null when the shader's code is wrong and the standard one's too.
    const Program* FindProgram(const Material& material, Form form, int pass = 0, int slots = 1);
    void Use(const Program& program, const Mat4& viewProjection, const Mat4& canvas, Vec4 clip);
    /// All properties that the program reads: from the block, the material, its shader, the globals.
    void ApplyValues(const Program& program, const Material& material, const ShaderValues* block,
                     const Texture* mainTexture);

    /// Uploads what the following draws refer to.
    void SetPoses(std::span<const Vec4> rows);
    void SetRecords(std::span<const uint32_t> records);
    void SetLoose(std::span<const UiVertex> vertices);
    /// Ahead of its first drawing, which does it otherwise.
    void Upload(const Mesh& mesh) {
        if (mesh.m_changed) Make(mesh);
    }
    void DrawMesh(const Mesh& mesh, size_t part, size_t firstRecord, size_t count);
    void DrawLoose(size_t first, size_t count);
    void DrawKept(const KeptVertices& vertices, size_t first, size_t count);

    /// Four bytes each.
    std::vector<uint8_t> ReadPixels(const Texture& texture, int x, int y, int width, int height);
    void Upload(const Texture& texture, int x, int y, int width, int height, const uint8_t* pixels);
    /// Into the lower left corner of another one.
    void Copy(const Texture& from, const Texture& to);
    /// The next rows of a new texture, about so many bytes; true once the card has them all.
    bool UploadRows(const Texture& texture, size_t bytes);
    /// Stretched into the window's own buffer.
    void Present(const Texture& picture, int windowWidth, int windowHeight);

    static void Forget(Texture& texture);
    static void Forget(Mesh& mesh);
    static void Forget(KeptVertices& vertices);

    /// Everything but what fills pixels.
    bool draws = true;
    /// Of a texture, in pixels.
    int longestSide = 0;

private:
    Device();

    void Make(const Texture& texture);
    void Reserve(const Texture& texture);
    /// Halves it until the card takes it.
    void Fit(const Texture& texture);
    void Make(const Mesh& mesh);

    /// What "_Depth" reads: a copy, since nothing can be read that is drawn into.
    struct Depth {
        int width = 0, height = 0;
        uint32_t texture = 0, framebuffer = 0;
        bool isCurrent = false;
    };

    std::unordered_map<std::string, std::unique_ptr<Program>> m_programs;
    const Texture* m_target = nullptr;
    Depth m_depth;
    uint32_t m_looseArray = 0, m_looseBuffer = 0, m_recordBuffer = 0;
    // Used in turn, so that one frame needn't wait for the last.
    std::array<uint32_t, 4> m_poseTextures{};
    size_t m_poseTurn = 0;
};

/// The whole code of a program: `surface` with what all shaders share; the standard look when it is empty.
std::string VertexCode(Form form, const std::string& defines);
std::string FragmentCode(Form form, const std::string& defines, const std::string& surface);

inline constexpr int posesUnit = 15;  // of the texture that holds the poses

}  // namespace engine
