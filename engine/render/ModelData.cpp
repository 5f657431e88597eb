/*
 * Decodes a glTF file into clips, meshes and textures that Model.cpp only has to wire together.
 * The constructor settles node names first, because clips and bones copy them, then reads the
 * pictures that surfaces show, resamples the animations at even steps and joins each mesh's parts.
 * At the end it drops the animations and picture bytes, which have been converted by then.
 * Pictures that can't be read are logged, while other damage throws.
 */
#include "engine/render/ModelData.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "engine/core/Log.h"
#include "engine/render/RenderFiles.h"

namespace engine {

namespace {

constexpr float longestClip = 600;  // seconds

/// The channel's value at a time, between its keys.
Vec4 ValueAt(const gltf::Channel& channel, float time) {
    const auto& times = channel.times;
    // Finds the first key later than the time. With keys at 0, 1 and 2, time 1 gives next = 2, so
    // the key at 1 is the one before. Times outside the keys hold the first or last value, and
    // between sorted keys the gap below can't be zero.
    auto next = static_cast<size_t>(std::upper_bound(times.begin(), times.end(), time) - times.begin());
    if (next == 0) return channel.values.front();
    if (next == times.size() || channel.steps) return channel.values[next - 1];
    float seconds = times[next] - times[next - 1], part = (time - times[next - 1]) / seconds;
    Vec4 from = channel.values[next - 1], to = channel.values[next];
    // Cubic spline through both keys. Halfway, share is 0.5, and the slopes weigh 0.125 and
    // -0.125. They are given per second, so they are multiplied by the length of the gap.
    if (!channel.before.empty()) {
        float square = part * part, cube = square * part, share = 3 * square - 2 * cube;
        Vec4 slopes = channel.after[next - 1] * (cube - 2 * square + part) + channel.before[next] * (cube - square);
        return from * (1 - share) + to * share + slopes * seconds;
    }
    if (channel.path != gltf::Path::Rotation) return from + (to - from) * part;
    // Quat takes w first, but the channel's values keep it last.
    Quat turn = Slerp(Quat(from.w, from.x, from.y, from.z), Quat(to.w, to.x, to.y, to.z), part);
    return {turn.x, turn.y, turn.z, turn.w};
}

template <class V>
void DropRepeats(std::vector<V>& samples) {
    // A track that never changes shrinks to one sample. An empty one stays empty: all_of is true
    // for it without calling front, and min keeps its size at 0.
    if (std::all_of(samples.begin(), samples.end(), [&](const V& sample) { return sample == samples.front(); }))
        samples.resize(std::min(samples.size(), size_t{1}));
}

AssetPtr<Clip> MakeClip(const gltf::Animation& from, const gltf::File& file, const std::string& name,
                        WrapMode wrapMode) {
    // Needs at least one channel, each with at least one key in rising order. The earliest key of
    // all channels becomes time 0 of the clip.
    float start = from.channels.front().times.front(), end = start;
    for (const gltf::Channel& channel : from.channels) {
        start = std::min(start, channel.times.front());
        end = std::max(end, channel.times.back());
    }
    float length = end - start;
    // Written as a negation so that a NaN length is refused too. The limit also bounds the number
    // of samples made below.
    if (!(length <= longestClip)) throw std::runtime_error("the animation " + name + " is too long");
    // The small subtraction keeps rounding errors from adding a step: 60.0001 gives 60 steps, not
    // 61. An animation with a single key time gets 0 steps and one sample. The step is then fitted
    // so that the last sample falls on the end.
    auto steps = static_cast<size_t>(std::ceil(length * Clip::samplesPerSecond - 1e-3f));
    float step = steps ? length / static_cast<float>(steps) : 0;
    std::map<int, Clip::Track> tracks;
    for (const gltf::Channel& channel : from.channels) {
        // Channels that move the same node fill one track, and the map puts the tracks in node
        // order.
        Clip::Track& track = tracks[channel.node];
        track.node = file.nodes[static_cast<size_t>(channel.node)].name;
        track.path = PathOf(file, channel.node);
        for (size_t i = 0; i <= steps; ++i) {
            Vec4 value = ValueAt(channel, start + static_cast<float>(i) * step);
            if (channel.path == gltf::Path::Position) {
                track.positions.emplace_back(value);
            } else if (channel.path == gltf::Path::Scale) {
                track.scales.emplace_back(value);
            } else {
                Quat turn(value.w, value.x, value.y, value.z);
                // A quaternion and its negative are the same turn. Choosing the sign nearer to the
                // previous sample keeps a blend between neighbours from going the long way round.
                if (!track.rotations.empty() && glm::dot(track.rotations.back(), turn) < 0) turn = -turn;
                track.rotations.push_back(turn);
            }
        }
        DropRepeats(track.positions);
        DropRepeats(track.scales);
        DropRepeats(track.rotations);
    }
    std::vector<Clip::Track> list;
    for (auto& [node, track] : tracks) list.push_back(std::move(track));
    return std::make_shared<Clip>(name, length, std::move(list), wrapMode);
}

template <class V>
void Append(std::vector<V>& to, const std::vector<V>& from, size_t before, size_t count, V otherwise) {
    // The list stays empty as long as no part has brought any values. Once one does, earlier
    // vertices are filled in: after 4 vertices without uvs, a part with 3 makes the list 4
    // defaults plus 3 values. Later parts without values are padded, so the list always matches
    // the positions.
    if (from.empty() && to.empty()) return;
    to.resize(before, otherwise);
    to.insert(to.end(), from.begin(), from.end());
    to.resize(before + count, otherwise);
}

/// One mesh with a list of triangles for each of the file's parts.
MeshData Join(const std::vector<gltf::MeshPart>& parts) {
    MeshData all;
    for (const gltf::MeshPart& part : parts) {
        // Has to be read before the positions grow, since it is the offset of this part's
        // vertices. If 4 vertices came before, index 0 of this part becomes 4.
        size_t before = all.positions.size(), count = part.data.positions.size();
        Append(all.positions, part.data.positions, before, count, Vec3(0));
        Append(all.normals, part.data.normals, before, count, Vec3(0));
        Append(all.uvs, part.data.uvs, before, count, Vec2(0));
        Append(all.colors, part.data.colors, before, count, Color());
        Append(all.weights, part.data.weights, before, count, BoneWeights());
        std::vector<uint32_t> triangles = part.data.parts.front();
        for (uint32_t& index : triangles) index += static_cast<uint32_t>(before);
        all.parts.push_back(std::move(triangles));
    }
    return all;
}

}  // namespace

std::string PathOf(const gltf::File& file, int index) {
    // Climbs to the root by recursion, giving for instance "Hips/Spine/Head". Paths are only
    // unique after GiveNames.
    const gltf::Node& node = file.nodes[static_cast<size_t>(index)];
    return node.parent < 0 ? node.name : PathOf(file, node.parent) + "/" + node.name;
}

ModelData::ModelData(const std::string& name, ByteView bytes, AssetSource& source)
    : name(name),
      file(gltf::Read(bytes, FolderOf(name), [&source](const std::string& part) { return source.Read(part); })) {
    GiveNames();
    pictures.resize(file.pictures.size());
    for (const gltf::Surface& surface : file.surfaces)
        for (int picture : {surface.picture, surface.emissionPicture})
            if (picture >= 0) ReadPicture(static_cast<size_t>(picture), source);
    std::string own = name.substr(name.rfind('/') + 1);
    for (const gltf::Animation& animation : file.animations)
        clips.push_back(MakeClip(animation, file, animation.name.empty() ? own : animation.name,
                                 animation.loops ? WrapMode::Loop : WrapMode::Once));
    for (const gltf::Node& node : file.nodes) MakeMesh(node);
    file.animations.clear();
    for (gltf::Picture& picture : file.pictures) picture.bytes.clear();
}

void ModelData::GiveNames() {
    std::vector<bool> isBone(file.nodes.size());
    for (const gltf::Skin& skin : file.skins)
        for (int joint : skin.joints)
            if (joint >= 0) isBone[static_cast<size_t>(joint)] = true;
    std::map<std::pair<int, std::string>, int> used;
    // Bones take their names in the first round, so a plain node beside one with the same name is
    // the one that changes. Three equal siblings "Arm" become "Arm", "Arm_2" and "Arm_3".
    for (bool bones : {true, false})
        for (size_t i = 0; i < file.nodes.size(); ++i) {
            gltf::Node& node = file.nodes[i];
            if (isBone[i] != bones) continue;
            if (int before = used[{node.parent, node.name}]++) node.name += "_" + std::to_string(before + 1);
        }
}

void ModelData::ReadPicture(size_t number, AssetSource& source) {
    Picture& picture = pictures[number];
    // Marked before the work, so that a picture used by several surfaces is handled once, even if
    // reading it fails.
    if (std::exchange(picture.read, true)) return;
    const gltf::Picture& from = file.pictures[number];
    std::string beside = from.file.empty() ? "" : FolderOf(name) + from.file;
    // Models that lie beside the same picture share it.
    if (beside.ends_with(".png") || beside.ends_with(".jpg")) {
        // Only the path is noted here, without its four-character extension; the texture is loaded
        // later through Resources.
        picture.shared = beside.substr(0, beside.size() - 4);
        return;
    }
    try {
        // Either the bytes embedded in the model or a file of another extension, which becomes the
        // model's own texture.
        auto bytes = beside.empty() ? std::optional(from.bytes) : source.Read(beside);
        if (!bytes) throw std::runtime_error("there is no such file");
        picture.texture = Texture::FromFile(name + ":" + std::to_string(number), *bytes);
        picture.texture->wrap = Texture::Wrap::Repeat;
        picture.texture->MakeMipmaps();
    } catch (const std::exception& e) {
        std::string which = beside.empty() ? "number " + std::to_string(number) : from.file;
        log::Error("The model " + name + " misses its picture " + which + ": " + e.what());
    }
}

void ModelData::MakeMesh(const gltf::Node& node) {
    if (node.mesh < 0 || file.meshes.at(static_cast<size_t>(node.mesh)).parts.empty()) return;
    // Creates an empty entry on first sight of the pair, so a later node with the same mesh and
    // skin finds the mesh and leaves.
    AssetPtr<Mesh>& mesh = meshes[{node.mesh, node.skin}];
    if (mesh) return;
    const gltf::NamedMesh& from = file.meshes[static_cast<size_t>(node.mesh)];
    std::vector<Bone> bones;
    if (node.skin >= 0) {
        const gltf::Skin& skin = file.skins.at(static_cast<size_t>(node.skin));
        for (size_t i = 0; i < skin.joints.size(); ++i)
            bones.push_back({file.nodes[static_cast<size_t>(skin.joints[i])].name, skin.fromMesh[i]});
    }
    MeshData data = Join(from.parts);
    // Without bones, SetData would refuse any weight that names a bone above 0.
    if (bones.empty()) data.weights.clear();
    mesh = std::make_shared<Mesh>(from.name.empty() ? node.name : from.name, std::move(data), std::move(bones));
    inOrder.push_back(mesh);
}

}  // namespace engine
