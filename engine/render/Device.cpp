/*
 * Owns the OpenGL side of textures, meshes and loose triangles, and issues the draw calls.
 * Textures, meshes and kept vertices get their GL names on first use and store them themselves;
 * later calls upload again only what has changed, and Forget deletes the names. A caller binds a
 * target, sets state, textures and the shared record or vertex buffers, then draws ranges out of
 * those buffers, and Present copies the picture to the window. Much of this works on GL's current
 * bindings, so the order of the calls inside a method matters.
 */
#include "engine/render/Device.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <utility>

#include "engine/core/Log.h"
#include "engine/render/KeptVertices.h"
#include "engine/text/Format.h"

namespace engine {

namespace {

Device* device = nullptr;
bool atExit = false;

constexpr int poseWidth = 1024;  // the shaders count on it
constexpr int mostPoseRows = 4096;

// One interleaved vertex as it lies in the buffer. The defaults stand for whatever a mesh does not
// supply, so a mesh without colors is white. Make describes these offsets to GL and must change
// along with the fields.
struct MeshVertex {
    Vec3 position;
    Vec3 normal{0};
    Vec2 uv{0};
    std::array<uint8_t, 4> color{255, 255, 255, 255};
    BoneWeights weights;
};

uint32_t NewBuffer() {
    uint32_t name = 0;
    glGenBuffers(1, &name);
    return name;
}

uint32_t NewArray() {
    uint32_t name = 0;
    glGenVertexArrays(1, &name);
    return name;
}

// Replaces the buffer's whole storage and leaves it bound. An element buffer is bound into the
// current vertex array, so that array has to be bound before this is called for one.
template <class T>
void Fill(GLenum target, uint32_t buffer, std::span<const T> data, GLenum usage) {
    glBindBuffer(target, buffer);
    glBufferData(target, static_cast<GLsizeiptr>(data.size_bytes()), data.data(), usage);
}

// GL ties the attribute to the buffer bound to GL_ARRAY_BUFFER at this moment and to the bound
// vertex array. The offset travels as a pointer because the GL call wants one. Normalized bytes
// reach the shader as 0 to 1.
void Attribute(GLuint index, int count, GLenum type, bool normalized, size_t stride, size_t offset) {
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, count, type, normalized, static_cast<GLsizei>(stride),
                          reinterpret_cast<void*>(offset));
}

// Once is enough for each array: it remembers the buffer's name, not its contents, so the buffer
// may be filled before or after. Index 4 is a float here, but holds integer bone numbers in a
// mesh's array.
void DescribeLoose(uint32_t array, uint32_t buffer) {
    constexpr size_t stride = sizeof(UiVertex);
    glBindVertexArray(array);
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    Attribute(0, 3, GL_FLOAT, false, stride, offsetof(UiVertex, position));
    Attribute(2, 2, GL_FLOAT, false, stride, offsetof(UiVertex, uv));
    Attribute(3, 4, GL_UNSIGNED_BYTE, true, stride, offsetof(UiVertex, color));
    Attribute(4, 1, GL_FLOAT, false, stride, offsetof(UiVertex, slot));
}

}  // namespace

KeptVertices::~KeptVertices() { Device::Forget(*this); }

Device* Device::Current() { return atExit ? nullptr : device; }

void Device::Create() {
    if (device) return;
    // It stays until the process ends: textures and meshes may outlive the world.
    device = new Device;
    // Exit handlers run in reverse order of registration. Static objects that were built before
    // this call are therefore destroyed after the flag is set, and their Forget makes no more GL
    // calls.
    std::atexit([] { atExit = true; });
}

// Needs a current GL context, since it creates names and sets state that the other methods count
// on.
Device::Device() {
    m_recordBuffer = NewBuffer();
    m_looseBuffer = NewBuffer();
    m_looseArray = NewArray();
    DescribeLoose(m_looseArray, m_looseBuffer);
    glGenTextures(static_cast<GLsizei>(m_poseTextures.size()), m_poseTextures.data());
    // Rows lie in memory without padding. With GL's default of 4, a one-channel row of 5 pixels
    // would be read as 8 bytes and the picture would be skewed.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glFrontFace(GL_CW);
    glDepthFunc(GL_LEQUAL);
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &longestSide);
}

// Halves a texture until the card takes it: with a limit of 4096, 10000 x 6000 becomes 2500 x 1500
// and m_halvings is 2. Targets are left alone. Upload uses the count to shrink later changes
// alike.
void Device::Fit(const Texture& texture) {
    if (std::max(texture.m_width, texture.m_height) <= longestSide || texture.m_target) return;
    while (std::max(texture.CardWidth(), texture.CardHeight()) > longestSide) {
        if (!texture.m_pixels.empty()) {
            // Half is given the size before this halving, so the count may rise only at the end of
            // the pass.
            const auto half = texture.Half(texture.m_pixels.data(), texture.CardWidth(), texture.CardHeight());
            texture.m_pixels = HeldBytes(half.size());
            std::copy(half.begin(), half.end(), texture.m_pixels.begin());
        }
        // The first smaller level has the size that level 0 has now; it goes, and the others move
        // up by one.
        if (!texture.m_smaller.empty()) texture.m_smaller.erase(texture.m_smaller.begin());
        ++texture.m_halvings;
    }
    log::Warning(Format("The texture {0} has {1} x {2} pixels, of which the graphics card takes {3} x {4}",
                        texture.name, texture.m_width, texture.m_height, texture.CardWidth(), texture.CardHeight()));
}

// Makes the storage without filling it. Fit has to come first because it changes both the size and
// the number of levels that are reserved here.
void Device::Reserve(const Texture& texture) {
    Fit(texture);
    const int width = texture.CardWidth(), height = texture.CardHeight();
    glGenTextures(1, &texture.m_texture);
    glBindTexture(GL_TEXTURE_2D, texture.m_texture);
    bool color = texture.m_format == Texture::Format::Color;
    if (texture.m_smaller.empty())
        glTexImage2D(GL_TEXTURE_2D, 0, color ? GL_RGBA8 : GL_R8, width, height, 0, color ? GL_RGBA : GL_RED,
                     GL_UNSIGNED_BYTE, nullptr);
    else
        glTexStorage2D(GL_TEXTURE_2D, static_cast<GLsizei>(texture.m_smaller.size()) + 1, GL_RGBA8, width, height);
    // No combination of settings gives -1, so the next BindTexture sets the parameters of the new
    // texture.
    texture.m_applied = -1;
    if (color) return;
    for (GLenum channel : {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B})
        glTexParameteri(GL_TEXTURE_2D, channel, GL_ONE);
    // A one-channel texture is sampled as white with its value as alpha.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
}

// Sends about as many bytes as allowed and remembers level and row in the texture, so the next
// call goes on from there. True means that nothing is left to send.
bool Device::UploadRows(const Texture& texture, size_t bytes) {
    if (texture.m_target) return true;
    if (!texture.m_texture) Reserve(texture);
    if (!texture.HasToUpload()) return true;
    glBindTexture(GL_TEXTURE_2D, texture.m_texture);
    size_t& level = texture.m_uploadedLevels;
    int& done = texture.m_uploadedRows;
    while (bytes > 0) {
        const int width = std::max(texture.CardWidth() >> level, 1),
                  height = std::max(texture.CardHeight() >> level, 1);
        const size_t row = static_cast<size_t>(width) * texture.BytesPerPixel();
        // At least one row goes out even if the budget is smaller, or a wide texture would make no
        // progress. With rows of 1024 bytes and a budget of 10000, 9 rows go first, then one more
        // for the remaining 784 bytes.
        const int rows = static_cast<int>(std::clamp<size_t>(bytes / row, 1, static_cast<size_t>(height - done)));
        const uint8_t* pixels = level ? texture.m_smaller[level - 1].data() : texture.m_pixels.data();
        glTexSubImage2D(GL_TEXTURE_2D, static_cast<GLint>(level), 0, done, width, rows,
                        texture.m_format == Texture::Format::Color ? GL_RGBA : GL_RED, GL_UNSIGNED_BYTE,
                        pixels + static_cast<size_t>(done) * row);
        bytes -= std::min(bytes, static_cast<size_t>(rows) * row);
        done += rows;
        if (done < height) continue;
        // Main memory needn't keep what the card has.
        done = 0;
        if (level == 0)
            texture.m_pixels = {};
        else
            std::vector<uint8_t>().swap(texture.m_smaller[level - 1]);
        // The old value is compared: with two smaller levels, 0 and 1 go on to the next and 2 is
        // the last.
        if (level++ < texture.m_smaller.size()) continue;
        level = 0;
        texture.m_hasMipmaps = !texture.m_smaller.empty();
        texture.m_smaller.clear();
        return true;
    }
    return false;
}

void Device::Make(const Texture& texture) {
    // The largest possible budget sends everything in one call.
    if (!texture.m_target) return void(UploadRows(texture, ~size_t{0}));
    Reserve(texture);
    // It may be made while another one is drawn into.
    GLint target = 0, area[4];
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &target);
    glGetIntegerv(GL_VIEWPORT, area);
    glGenFramebuffers(1, &texture.m_framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, texture.m_framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.m_texture, 0);
    if (texture.m_withDepth) {
        glGenRenderbuffers(1, &texture.m_depth);
        glBindRenderbuffer(GL_RENDERBUFFER, texture.m_depth);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, texture.m_width, texture.m_height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, texture.m_depth);
    }
    glViewport(0, 0, texture.m_width, texture.m_height);
    // glClear obeys the depth mask, which an earlier draw may have turned off. The clear is needed
    // because storage reserved without data has undefined contents.
    glDepthMask(GL_TRUE);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    glBindFramebuffer(GL_FRAMEBUFFER, static_cast<GLuint>(target));
    glViewport(area[0], area[1], area[2], area[3]);
}

void Device::BindTexture(int unit, const Texture* texture) {
    if (!texture) texture = Texture::White().get();
    // The unit is chosen before Make, which binds the texture to whichever unit is active.
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    if (!texture->m_texture || texture->HasToUpload()) Make(*texture);
    glBindTexture(GL_TEXTURE_2D, texture->m_texture);
    // The settings are packed into one number, so a single comparison tells whether GL already has
    // them: the filter starts at bit 0, the wrap at bit 1, and mipmaps are bit 2.
    int wanted = static_cast<int>(texture->filter) | static_cast<int>(texture->wrap) << 1 | int{texture->mipmaps} << 2;
    if (texture->m_applied == wanted) return;
    GLint wrap = texture->wrap == Texture::Wrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    GLint filter = texture->filter == Texture::Filter::Linear ? GL_LINEAR : GL_NEAREST;
    if (texture->mipmaps && !texture->m_hasMipmaps) glGenerateMipmap(GL_TEXTURE_2D);
    // A target stays without the mark, since drawing changes its full-size level; its smaller
    // levels are built again whenever the settings are next applied.
    texture->m_hasMipmaps = texture->mipmaps && !texture->m_target;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, texture->mipmaps ? GL_LINEAR_MIPMAP_LINEAR : filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    texture->m_applied = wanted;
}

// Copies the full-size level on the card. The source must be there already, and the destination
// must be at least as large. A passing framebuffer is wrapped around the source because only
// targets have their own.
void Device::Copy(const Texture& from, const Texture& to) {
    if (!to.m_texture) Make(to);
    GLint bound = 0;
    glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &bound);
    GLuint framebuffer = 0;
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, from.m_texture, 0);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, to.m_texture);
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, from.CardWidth(), from.CardHeight());
    glBindFramebuffer(GL_READ_FRAMEBUFFER, static_cast<GLuint>(bound));
    glDeleteFramebuffers(1, &framebuffer);
}

void Device::Upload(const Texture& texture, int x, int y, int width, int height, const uint8_t* pixels) {
    // Waiting pixels must go up first; sent later, they would overwrite this part.
    if (!texture.m_texture || texture.HasToUpload()) Make(texture);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, texture.m_texture);
    std::vector<uint8_t> half;
    for (int i = 0; i < texture.m_halvings; ++i) {
        // From the second pass on, pixels points into half. That works because Half has finished
        // its result before the assignment replaces the old memory. After two halvings a 64 x 32
        // part at (100, 40) is 16 x 8 at (25, 10).
        half = texture.Half(pixels, width, height);
        pixels = half.data();
        x /= 2, y /= 2;
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
    }
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height,
                    texture.m_format == Texture::Format::Color ? GL_RGBA : GL_RED, GL_UNSIGNED_BYTE, pixels);
    texture.m_hasMipmaps = false;
    // Makes the next BindTexture apply the settings again and so rebuild the smaller levels from
    // the changed one.
    if (texture.mipmaps) texture.m_applied = -1;
}

// Gives four bytes a pixel, the lowest row first. A one-channel texture yields its value in red
// with 0, 0 and 255 behind it, as the swizzle works only in sampling. The framebuffer binding is
// not restored, so further drawing needs BindTarget again.
std::vector<uint8_t> Device::ReadPixels(const Texture& texture, int x, int y, int width, int height) {
    if (!texture.m_texture || texture.HasToUpload()) Make(texture);
    std::vector<uint8_t> pixels(static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
    uint32_t framebuffer = texture.m_framebuffer;
    if (!framebuffer) glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    if (!texture.m_framebuffer)
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.m_texture, 0);
    glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    if (!texture.m_framebuffer) glDeleteFramebuffers(1, &framebuffer);
    return pixels;
}

void Device::BindTarget(const Texture& target) {
    if (!target.m_texture) Make(target);
    glBindFramebuffer(GL_FRAMEBUFFER, target.m_framebuffer);
    glViewport(0, 0, target.m_width, target.m_height);
    m_target = &target;
    // A depth copy taken earlier shows another target or an older state. Binding the same target
    // again is also the way to get a fresh copy.
    m_depth.isCurrent = false;
}

// Gives shaders a copy of the target's depth, because a renderbuffer cannot be sampled. Without a
// target or its depth, the white texture is bound instead.
void Device::BindDepth(int unit) {
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    if (!m_target || !m_target->m_withDepth) return BindTexture(unit, nullptr);
    Depth& depth = m_depth;
    const int width = m_target->m_width, height = m_target->m_height;
    if (depth.width != width || depth.height != height) {
        // Storage from glTexStorage2D cannot change its size, so a new texture replaces it; the
        // framebuffer is used again.
        if (depth.texture) glDeleteTextures(1, &depth.texture);
        if (!depth.framebuffer) glGenFramebuffers(1, &depth.framebuffer);
        glGenTextures(1, &depth.texture);
        glBindTexture(GL_TEXTURE_2D, depth.texture);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, width, height);
        for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
            glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
        for (GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
        glBindFramebuffer(GL_FRAMEBUFFER, depth.framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depth.texture, 0);
        glBindFramebuffer(GL_FRAMEBUFFER, m_target->m_framebuffer);
        depth = {width, height, depth.texture, depth.framebuffer, false};
    }
    if (!depth.isCurrent) {
        // Only the drawing side is switched; the reading side must still be the target's
        // framebuffer. A depth blit also demands the same depth format on both sides and
        // GL_NEAREST.
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, depth.framebuffer);
        glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
        glBindFramebuffer(GL_FRAMEBUFFER, m_target->m_framebuffer);
        // Later calls for this target use the same copy, without what has been drawn since.
        depth.isCurrent = true;
    }
    glBindTexture(GL_TEXTURE_2D, depth.texture);
}

void Device::Clear(bool colors, Color color) {
    // Without this, a preceding draw that left depth writing off would keep the depth from being
    // cleared.
    glDepthMask(GL_TRUE);
    glClearColor(color.r, color.g, color.b, color.a);
    if (draws) glClear(colors ? GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT : GL_DEPTH_BUFFER_BIT);
}

void Device::SetState(const DrawState& state, bool invertWinding) {
    auto set = [](GLenum what, bool on) { on ? glEnable(what) : glDisable(what); };
    set(GL_DEPTH_TEST, state.depthTest);
    // While the depth test is off, GL writes no depth, whatever is set here.
    glDepthMask(state.depthWrite);
    set(GL_CULL_FACE, !state.bothSides);
    // Front faces are culled when exactly one of the two flags is set; both together cancel out
    // and cull back faces again.
    glCullFace(state.backSides != invertWinding ? GL_FRONT : GL_BACK);
    set(GL_BLEND, state.blend != Blend::None);
    switch (state.blend) {
        case Blend::None:
            break;
        case Blend::Alpha:
            // Alpha has its own factors so that coverage adds up: 0.5 over 0.5 gives 0.5 + 0.5 *
            // 0.5 = 0.75, where the color factors would give 0.5.
            glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
            break;
        case Blend::Premultiplied:
            glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
            break;
        case Blend::Add:
            // The zero and one for alpha keep the alpha that the target has, as in Multiply below.
            glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
            break;
        case Blend::Multiply:
            glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
            break;
    }
}

void Device::SetPoses(std::span<const Vec4> rows) {
    // Each call takes the next texture in turn, so the one that earlier draws may still be reading
    // is not overwritten at once.
    m_poseTurn = (m_poseTurn + 1) % m_poseTextures.size();
    glActiveTexture(GL_TEXTURE0 + posesUnit);
    glBindTexture(GL_TEXTURE_2D, m_poseTextures[m_poseTurn]);
    // The last row of texels may be full or not: what is missing is never read.
    int height = std::min(static_cast<int>((rows.size() + poseWidth - 1) / poseWidth), mostPoseRows);
    // For 2500 rows the height is 3 and two lines of texels are full; the second upload adds the
    // other 452. Beyond 4096 lines the rest is cut off, and empty input still gets a texture one
    // line high.
    size_t whole = rows.size() / poseWidth;
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, poseWidth, std::max(height, 1), 0, GL_RGBA, GL_FLOAT, nullptr);
    if (whole)
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, poseWidth, std::min(static_cast<int>(whole), mostPoseRows), GL_RGBA,
                        GL_FLOAT, rows.data());
    if (static_cast<int>(whole) < height)
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, static_cast<GLint>(whole), static_cast<GLsizei>(rows.size() % poseWidth),
                        1, GL_RGBA, GL_FLOAT, rows.data() + whole * poseWidth);
    // The default filter expects mipmaps, and without them the texture would count as incomplete.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
}

// One number for each instance, replacing all earlier ones. The firstRecord of DrawMesh counts
// from the start of this list.
void Device::SetRecords(std::span<const uint32_t> records) {
    Fill(GL_ARRAY_BUFFER, m_recordBuffer, records, GL_STREAM_DRAW);
}

void Device::SetLoose(std::span<const UiVertex> vertices) {
    Fill(GL_ARRAY_BUFFER, m_looseBuffer, vertices, GL_STREAM_DRAW);
}

// Rebuilds the whole mesh on the card from its separate lists. The GL names are kept over changes,
// only the contents are replaced.
void Device::Make(const Mesh& mesh) {
    const MeshData& data = mesh.Data();
    // Their memory stays for the next mesh: some change in each frame.
    static std::vector<MeshVertex> vertices;
    static std::vector<uint32_t> indices;
    // Resets every vertex to the defaults, so nothing of the previous mesh shows through where a
    // list is shorter than the positions.
    vertices.assign(data.positions.size(), {});
    for (size_t i = 0; i < vertices.size(); ++i) {
        MeshVertex& v = vertices[i];
        v.position = data.positions[i];
        if (i < data.normals.size()) v.normal = data.normals[i];
        if (i < data.uvs.size()) v.uv = data.uvs[i];
        if (i < data.weights.size()) v.weights = data.weights[i];
        if (i >= data.colors.size()) continue;
        // The first channel is the highest byte: 0x11223344 is stored as 0x11, 0x22, 0x33, 0x44,
        // whatever the byte order of the machine.
        uint32_t packed = data.colors[i].Packed();
        for (size_t channel = 0; channel < 4; ++channel)
            v.color[channel] = static_cast<uint8_t>(packed >> (24 - 8 * channel));
    }
    indices.clear();
    // The parts lie one behind the other in one index buffer; DrawMesh finds a part by adding up
    // the sizes before it.
    for (const auto& part : data.parts) indices.insert(indices.end(), part.begin(), part.end());

    auto& [array, vertexBuffer, indexBuffer] = mesh.m_buffers;
    if (!array) {
        array = NewArray();
        vertexBuffer = NewBuffer();
        indexBuffer = NewBuffer();
    }
    glBindVertexArray(array);
    Fill<MeshVertex>(GL_ARRAY_BUFFER, vertexBuffer, vertices, GL_STATIC_DRAW);
    Fill<uint32_t>(GL_ELEMENT_ARRAY_BUFFER, indexBuffer, indices, GL_STATIC_DRAW);
    constexpr size_t stride = sizeof(MeshVertex);
    Attribute(0, 3, GL_FLOAT, false, stride, offsetof(MeshVertex, position));
    Attribute(1, 3, GL_FLOAT, false, stride, offsetof(MeshVertex, normal));
    Attribute(2, 2, GL_FLOAT, false, stride, offsetof(MeshVertex, uv));
    Attribute(3, 4, GL_UNSIGNED_BYTE, true, stride, offsetof(MeshVertex, color));
    glEnableVertexAttribArray(4);
    glVertexAttribIPointer(4, 4, GL_UNSIGNED_BYTE, stride,
                           reinterpret_cast<void*>(offsetof(MeshVertex, weights) + offsetof(BoneWeights, bones)));
    Attribute(5, 4, GL_UNSIGNED_BYTE, true, stride, offsetof(MeshVertex, weights) + offsetof(BoneWeights, weights));
    glEnableVertexAttribArray(6);
    // Index 6 moves on once for each instance instead of each vertex. Its pointer is set in
    // DrawMesh, as it depends on the first record.
    glVertexAttribDivisor(6, 1);
    mesh.m_changed = false;
}

// Draws one part count times, and instance i reads the record at firstRecord + i. SetRecords must
// have supplied them all before.
void Device::DrawMesh(const Mesh& mesh, size_t part, size_t firstRecord, size_t count) {
    Upload(mesh);
    const auto& parts = mesh.Data().parts;
    size_t first = 0;
    // With parts of 300 and 120 indices, part 2 starts at index 420, which is byte 1680.
    for (size_t i = 0; i < part; ++i) first += parts[i].size();
    glBindVertexArray(mesh.m_buffers[0]);
    glBindBuffer(GL_ARRAY_BUFFER, m_recordBuffer);
    glVertexAttribIPointer(6, 1, GL_UNSIGNED_INT, 0, reinterpret_cast<void*>(firstRecord * sizeof(uint32_t)));
    if (draws)
        glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(parts[part].size()), GL_UNSIGNED_INT,
                                reinterpret_cast<void*>(first * sizeof(uint32_t)), static_cast<GLsizei>(count));
}

// Both numbers count vertices, not triangles, in what SetLoose sent last.
void Device::DrawLoose(size_t first, size_t count) {
    glBindVertexArray(m_looseArray);
    if (draws) glDrawArrays(GL_TRIANGLES, static_cast<GLint>(first), static_cast<GLsizei>(count));
}

void Device::DrawKept(const KeptVertices& vertices, size_t first, size_t count) {
    auto& [array, buffer] = vertices.m_buffers;
    if (!array) {
        array = NewArray();
        buffer = NewBuffer();
        DescribeLoose(array, buffer);
    }
    // The mark is taken and cleared in one step, so unchanged vertices are drawn again without an
    // upload.
    if (std::exchange(vertices.m_changed, false))
        Fill<UiVertex>(GL_ARRAY_BUFFER, buffer, vertices.m_vertices, GL_DYNAMIC_DRAW);
    glBindVertexArray(array);
    if (draws) glDrawArrays(GL_TRIANGLES, static_cast<GLint>(first), static_cast<GLsizei>(count));
}

void Device::Present(const Texture& picture, int windowWidth, int windowHeight) {
    if (!picture.m_texture) Make(picture);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, picture.m_framebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    // At equal size the pixels are copied one to one; otherwise they are smoothed.
    GLenum filter = picture.Width() == windowWidth && picture.Height() == windowHeight ? GL_NEAREST : GL_LINEAR;
    glBlitFramebuffer(0, 0, picture.Width(), picture.Height(), 0, 0, windowWidth, windowHeight, GL_COLOR_BUFFER_BIT,
                      filter);
}

void Device::Forget(Texture& texture) {
    if (!Current() || !texture.m_texture) return;
    // BindDepth reads through this pointer and would otherwise reach a texture that is gone.
    if (Current()->m_target == &texture) Current()->m_target = nullptr;
    glDeleteTextures(1, &texture.m_texture);
    if (texture.m_framebuffer) glDeleteFramebuffers(1, &texture.m_framebuffer);
    if (texture.m_depth) glDeleteRenderbuffers(1, &texture.m_depth);
}

void Device::Forget(Mesh& mesh) {
    if (!Current() || !mesh.m_buffers[0]) return;
    glDeleteVertexArrays(1, &mesh.m_buffers[0]);
    // The vertex and index buffers lie side by side behind the array's name, so one call deletes
    // both.
    glDeleteBuffers(2, &mesh.m_buffers[1]);
}

void Device::Forget(KeptVertices& vertices) {
    if (!Current() || !vertices.m_buffers[0]) return;
    glDeleteVertexArrays(1, &vertices.m_buffers[0]);
    glDeleteBuffers(1, &vertices.m_buffers[1]);
}

}  // namespace engine
