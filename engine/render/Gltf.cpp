/*
 * Reads a glTF document into a File of nodes, meshes, surfaces, pictures, skins and animations,
 * turned to this engine's axes, winding and colours. Reader goes through the JSON and takes the
 * numbers behind it from its Document. Nodes come first, because skins and animations look up in
 * m_places where each has gone, and CheckNode comes after meshes and skins, whose counts it needs.
 * A CantShow from a part of a mesh, the matrices of a skin or an animation costs only that piece;
 * what is lost or passed over is noted in `missing` and `ignored`.
 */
#include "engine/render/Gltf.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "engine/render/GltfData.h"

namespace engine::gltf {

namespace {

/// glTF has +x to the left.
Vec3 Mirrored(Vec3 v) { return {-v.x, v.y, v.z}; }
// Mirroring x leaves a turn about x as it is and reverses those about y and z: a quarter turn
// about y, (0, 0.707, 0, 0.707), becomes (0, -0.707, 0, 0.707).
Vec4 MirroredTurn(Vec4 q) { return {q.x, -q.y, -q.z, q.w}; }
// Mirrored on both sides, since what goes in and what comes out are both in mirrored space. The
// sign of the determinant stays the same.
Mat4 Mirrored(Mat4 matrix) {
    Mat4 mirror(1);
    mirror[0][0] = -1;
    return mirror * matrix * mirror;
}

/// Files hold linear light.
float Shown(float light) {
    if (!(light > 0)) return 0;  // also for what is no number
    // The sRGB curve: linear 0.5 becomes about 0.735. Light above 1, as strong emission gives it,
    // ends at 1.
    return light <= 0.0031308f ? light * 12.92f : std::min(1.055f * std::pow(light, 1 / 2.4f) - 0.055f, 1.0f);
}
// Alpha is a share and not light, so it stays linear.
Color Shown(Vec4 light) { return {Shown(light.x), Shown(light.y), Shown(light.z), light.w}; }

/// The list of numbers of that name in an object, when it is as long as that.
std::optional<std::vector<float>> Floats(const Json& object, const char* name, size_t count) {
    const Json& list = Member(object, name);
    // A list of another length counts as none, and the callers then keep their defaults.
    if (!list.is_array() || list.size() != count) return std::nullopt;
    return list.get<std::vector<float>>();
}

bool Has(const Json& object, const char* extension) {
    // An empty object counts as present, which matters for extensions that have no values, such as
    // KHR_materials_unlit.
    return !Member(Member(object, "extensions"), extension).is_null();
}

// Turns four shares into bytes that add up to 255, as long as none is negative. It goes from the
// last to the first, and the first takes what rounding leaves: 0.5, 0.25, 0.25, 0 become 127, 64,
// 64, 0.
BoneWeights Weights(Vec4 joints, Vec4 shares) {
    BoneWeights weights;
    float sum = shares.x + shares.y + shares.z + shares.w;
    // Written so that a sum that is no number ends here too, with the default weights.
    if (!(sum > 0)) return weights;
    int rest = 255;
    for (int i = 3; i >= 0; --i) {
        auto k = static_cast<size_t>(i);
        // Bones are kept in one byte each. The check holds even for a joint whose share is 0.
        if (!(joints[i] >= 0 && joints[i] <= 255)) throw CantShow("it has more than 256 bones");
        weights.bones[k] = static_cast<uint8_t>(joints[i]);
        // The cap at `rest` is needed when rounding goes up twice: with 0.5 for each of the last
        // two, both would get 128, but the second gets 127.
        int share = i == 0 ? rest : std::min(static_cast<int>(std::lround(shares[i] / sum * 255)), rest);
        weights.weights[k] = static_cast<uint8_t>(std::max(share, 0));
        rest -= share;
    }
    return weights;
}

template <class V>
void Pick(std::vector<V>& list, const std::vector<uint32_t>& indices) {
    // A list that the mesh doesn't have stays empty instead of being filled with defaults.
    if (list.empty()) return;
    std::vector<V> picked;
    picked.reserve(indices.size());
    // An index beyond the end gives a default value, so a list shorter than the positions still
    // yields one entry for each corner.
    for (uint32_t index : indices) picked.push_back(index < list.size() ? list[index] : V());
    list = std::move(picked);
}

/// Each triangle gets corners of its own, which look where it does.
void MakeFlat(MeshData& data) {
    // A reference to the mesh's own indices: all lists must be picked by them before they are
    // renumbered to 0, 1, 2 and so on. Their count must be a multiple of three, which ReadPart
    // sees to.
    std::vector<uint32_t>& corners = data.parts.front();
    Pick(data.positions, corners);
    Pick(data.uvs, corners);
    Pick(data.colors, corners);
    Pick(data.weights, corners);
    for (size_t i = 0; i < corners.size(); ++i) corners[i] = static_cast<uint32_t>(i);
    for (size_t i = 0; i < corners.size(); i += 3) {
        const Vec3* at = &data.positions[i];
        // The corners were swapped along with the mirroring, so this product points to the same
        // side of the triangle as in the file. All three corners get it, which makes the face
        // flat.
        data.normals.insert(data.normals.end(), 3, Normalized(glm::cross(at[1] - at[0], at[2] - at[0])));
    }
}

// Good for one Read, which moves the result away. Meshes, skins, surfaces and pictures are added
// in the order of the file, one for each entry, so that the file's numbers serve as indices;
// leaving one out would shift all that follow. Only nodes get new numbers.
class Reader {
public:
    Reader(std::span<const uint8_t> bytes, const std::string& folder, const FileReader& files)
        : m_document(bytes, folder, files) {}

    File Read() {
        // Must be sized before AddNodes, which writes into it. Nodes that the chosen scene doesn't
        // reach keep -1.
        m_places.assign(m_document.List("nodes").size(), -1);
        if (!m_document.List("scenes").empty())
            for (const Json& root : Member(m_document.Item("scenes", Whole(m_document.Root(), "scene", 0)), "nodes"))
                AddNodes(root, -1, 0);
        for (const Json& image : m_document.List("images")) ReadPicture(image);
        for (const Json& material : m_document.List("materials")) ReadSurface(material);
        for (const Json& mesh : m_document.List("meshes")) ReadMesh(mesh);
        for (const Json& skin : m_document.List("skins")) ReadSkin(skin);
        for (Node& node : m_file.nodes) CheckNode(node);
        for (const Json& animation : m_document.List("animations")) {
            // ReadAnimation adds its result as the last step, so one that throws leaves nothing
            // half read behind.
            try {
                ReadAnimation(animation);
            } catch (const CantShow& e) {
                m_file.missing.push_back("the animation " + Text(animation, "name") + ": " + e.what());
            }
        }
        // What needs no note here. Draco is among them because ReadPart already reports each part
        // that uses it.
        static const std::set<std::string> known{"KHR_mesh_quantization",           "KHR_materials_unlit",
                                                 "KHR_materials_emissive_strength", "KHR_texture_transform",
                                                 "KHR_draco_mesh_compression",      "EXT_meshopt_compression"};
        for (const Json& extension : m_document.List("extensionsRequired"))
            if (extension.is_string() && !known.contains(extension)) m_file.ignored.insert(extension);
        return std::move(m_file);
    }

private:
    /// Parents before children, and each node once.
    void AddNodes(const Json& number, int parent, int depth) {
        // Each level is a call on the stack, so a long chain of nodes has to end somewhere. Roots
        // have depth 0.
        if (depth > 200) Fail("its nodes are nested too deeply");
        if (!number.is_number_unsigned()) Fail("a node's number is none");
        // Cut off at the largest int, so that a huge number can't wrap round to a negative or
        // small one.
        int index = static_cast<int>(std::min<uint64_t>(number.get<uint64_t>(), 0x7FFFFFFF));
        const Json& from = m_document.Item("nodes", index);
        int& place = m_places[static_cast<size_t>(index)];
        // Also ends cycles: a node gets its place before its children are read, so a child that
        // leads back to it is found here.
        if (place >= 0) Fail("a node has two parents");
        int own = place = static_cast<int>(m_file.nodes.size());
        m_file.nodes.push_back(ReadNode(from, index));
        m_file.nodes.back().parent = parent;
        for (const Json& child : Member(from, "children")) AddNodes(child, own, depth + 1);
    }

    static Node ReadNode(const Json& from, int index) {
        Node node{Text(from, "name")};
        if (node.name.empty()) node.name = "Node" + std::to_string(index);
        // No name holds a slash afterwards: "Arm/Left" becomes "Arm_Left".
        std::replace(node.name.begin(), node.name.end(), '/', '_');
        node.mesh = Whole(from, "mesh");
        node.skin = Whole(from, "skin");
        // A matrix goes before the separate values, which aren't looked at then. It is taken apart
        // into position, scale and turn.
        if (auto m = Floats(from, "matrix", 16)) {
            Mat4 matrix(1);
            // The file lists columns: number 12 goes to matrix[3][0], the x of the translation.
            for (int i = 0; i < 16; ++i) matrix[i / 4][i % 4] = (*m)[static_cast<size_t>(i)];
            matrix = Mirrored(matrix);
            node.position = Vec3(matrix[3]);
            glm::mat3 turn(matrix);
            for (int axis = 0; axis < 3; ++axis) {
                // The lower limit avoids dividing by zero when an axis is flattened to nothing.
                node.scale[axis] = std::max(glm::length(turn[axis]), 1e-12f);
                turn[axis] /= node.scale[axis];
            }
            // A quaternion can't mirror. The sign moves into the scale of x and the axis is turned
            // back, so that their product stays the same.
            if (glm::determinant(turn) < 0) {
                node.scale.x = -node.scale.x;
                turn[0] = -turn[0];
            }
            node.rotation = Normalized(glm::quat_cast(turn));
            return node;
        }
        if (auto at = Floats(from, "translation", 3)) node.position = Mirrored(Vec3((*at)[0], (*at)[1], (*at)[2]));
        if (auto q = Floats(from, "rotation", 4))
            node.rotation = Normalized(Quat((*q)[3], (*q)[0], -(*q)[1], -(*q)[2]));
        // Scale needs no mirroring: along the axes it is the same on both sides.
        if (auto size = Floats(from, "scale", 3)) node.scale = {(*size)[0], (*size)[1], (*size)[2]};
        return node;
    }

    /// Leaves out a mesh whose bones can't move it.
    void CheckNode(Node& node) {
        if (node.mesh >= static_cast<int>(m_file.meshes.size())) Fail("there is no mesh of that number");
        if (node.skin >= static_cast<int>(m_file.skins.size())) Fail("there is no skin of that number");
        if (node.mesh < 0 || node.skin < 0) return;
        const Skin& skin = m_file.skins[static_cast<size_t>(node.skin)];
        // A joint outside the scene has the place -1 and so nothing that could move it.
        bool whole = std::all_of(skin.joints.begin(), skin.joints.end(), [](int joint) { return joint >= 0; });
        // The sizes differ when ReadSkin has cleared the matrices. Then only the mesh is taken
        // off; the node stays, since children and animations may refer to it.
        if (whole && !skin.joints.empty() && skin.fromMesh.size() == skin.joints.size()) return;
        m_file.missing.push_back("the mesh " + node.name + ": not all of its bones are there");
        node.mesh = -1;
    }

    void ReadPicture(const Json& from) {
        Picture picture;
        std::string address = Text(from, "uri");
        if (address.empty()) {
            auto bytes = m_document.View(Whole(from, "bufferView"));
            picture.bytes.assign(bytes.begin(), bytes.end());
        } else if (auto data = DataOf(address)) {
            picture.bytes = std::move(*data);
        } else {
            // Only the name is kept; `bytes` stays empty for such a picture.
            picture.file = FileNameOf(address);
        }
        m_file.pictures.push_back(std::move(picture));
    }

    int PictureOf(const Json& texture) {
        int index = Whole(texture, "index");
        if (index < 0) return -1;
        // Noted but not applied: the picture is still used, with its first coordinates as they
        // are.
        if (Has(texture, "KHR_texture_transform")) m_file.ignored.insert("texture transforms");
        if (Whole(texture, "texCoord", 0) > 0) m_file.ignored.insert("second texture coordinates");
        int picture = Whole(m_document.Item("textures", index), "source");
        if (picture < 0)
            m_file.ignored.insert("pictures other than PNG and JPEG");
        else
            m_document.Item("images", picture);
        return picture;
    }

    void ReadSurface(const Json& from) {
        Surface surface{Text(from, "name"), Text(Member(from, "extras"), "shader")};
        const Json& base = Member(from, "pbrMetallicRoughness");
        if (auto color = Floats(base, "baseColorFactor", 4))
            surface.color = Shown({(*color)[0], (*color)[1], (*color)[2], (*color)[3]});
        surface.picture = PictureOf(Member(base, "baseColorTexture"));
        // Without a factor the emission is black by the glTF standard, so its picture would show
        // nothing and isn't looked up.
        if (auto light = Floats(from, "emissiveFactor", 3)) {
            float strength =
                Number(Member(Member(from, "extensions"), "KHR_materials_emissive_strength"), "emissiveStrength", 1);
            // The strength works on linear light, before the curve: 0.5 with strength 4 gives 2,
            // which Shown brings down to 1.
            surface.emission = Shown(Vec4(Vec3((*light)[0], (*light)[1], (*light)[2]) * strength, 1));
            surface.emissionPicture = PictureOf(Member(from, "emissiveTexture"));
        }
        std::string mode = Text(from, "alphaMode");
        surface.blended = mode == "BLEND";
        // Only masked materials get a cutoff from the file, 0.5 if it names none.
        if (mode == "MASK") surface.cutoff = Number(from, "alphaCutoff", 0.5f);
        surface.bothSides = Member(from, "doubleSided") == true;
        m_file.surfaces.push_back(std::move(surface));
    }

    void ReadMesh(const Json& from) {
        NamedMesh mesh{Text(from, "name"), {}};
        for (const Json& part : Member(from, "primitives")) {
            try {
                mesh.parts.push_back(ReadPart(part));
            } catch (const CantShow& e) {
                m_file.missing.push_back("a part of the mesh " + mesh.name + ": " + e.what());
            }
        }
        // Added even when none of its parts could be read, so that the nodes' mesh numbers stay
        // right.
        m_file.meshes.push_back(std::move(mesh));
    }

    MeshPart ReadPart(const Json& from) {
        // Mode 4 is a plain list of triangles, also meant when the file gives none. Strips and
        // fans are turned away here as well.
        if (Whole(from, "mode", 4) != 4) throw CantShow("it has points or lines in place of triangles");
        if (Has(from, "KHR_draco_mesh_compression")) throw CantShow("it is compressed");
        if (!Member(from, "targets").empty()) m_file.ignored.insert("morph targets");
        const Json& attributes = Member(from, "attributes");
        if (attributes.contains("JOINTS_1")) m_file.ignored.insert("more than four bones at one place");
        // An attribute that isn't there gives an empty list, so the loops below simply add
        // nothing.
        auto list = [&](const char* name, float rest = 0) {
            int accessor = Whole(attributes, name);
            return accessor < 0 ? std::vector<Vec4>() : m_document.Vectors(accessor, rest);
        };
        MeshPart part;
        part.material = Whole(from, "material");
        MeshData& data = part.data;
        for (Vec4 position : list("POSITION")) data.positions.push_back(Mirrored(Vec3(position)));
        // The file counts v from the top of the picture, here it goes from the bottom: 0.25
        // becomes 0.75.
        for (Vec4 uv : list("TEXCOORD_0")) data.uvs.emplace_back(uv.x, 1 - uv.y);
        for (Vec4 color : list("COLOR_0", 1)) data.colors.push_back(Shown(color));
        auto joints = list("JOINTS_0"), shares = list("WEIGHTS_0");
        // Stops at the shorter list; joints without shares, or the reverse, give no weights at
        // all.
        for (size_t i = 0; i < std::min(joints.size(), shares.size()); ++i)
            data.weights.push_back(Weights(joints[i], shares[i]));
        std::vector<uint32_t> triangles;
        // Without indices each three positions in a row form a triangle.
        if (int indices = Whole(from, "indices"); indices >= 0) {
            triangles = m_document.Indices(indices);
        } else {
            triangles.resize(data.positions.size());
            for (size_t i = 0; i < triangles.size(); ++i) triangles[i] = static_cast<uint32_t>(i);
        }
        // Drops an unfinished triangle at the end, 8 indices become 6. The swap below and MakeFlat
        // reach for i + 2 and rely on it.
        triangles.resize(triangles.size() / 3 * 3);
        // A front is counter-clockwise there, clockwise here.
        for (size_t i = 0; i < triangles.size(); i += 3) std::swap(triangles[i + 1], triangles[i + 2]);
        // Checked before MakeFlat, where Pick would quietly put a default in place of a missing
        // corner.
        for (uint32_t index : triangles)
            if (index >= data.positions.size()) Fail("a triangle has a corner that isn't there");
        data.parts.push_back(std::move(triangles));
        // What has no normals at all is drawn without light.
        if (part.material >= 0 && Has(m_document.Item("materials", part.material), "KHR_materials_unlit")) return part;
        for (Vec4 normal : list("NORMAL")) data.normals.push_back(Mirrored(Vec3(normal)));
        // Comes last, because it rearranges all the other lists by the finished triangles.
        if (data.normals.empty()) MakeFlat(data);
        return part;
    }

    /// Without matrices when they can't be read.
    void ReadSkin(const Json& from) {
        Skin skin;
        for (const Json& joint : Member(from, "joints")) {
            if (!joint.is_number_unsigned() || joint.get<uint64_t>() >= m_places.size()) Fail("there is no such joint");
            // From here on the joint is an index into m_file.nodes, or -1 when the scene doesn't
            // have it; CheckNode deals with that.
            skin.joints.push_back(m_places[joint.get<size_t>()]);
        }
        // A skin that names no matrices gets one that changes nothing for each joint.
        skin.fromMesh.assign(skin.joints.size(), Mat4(1));
        if (int matrices = Whole(from, "inverseBindMatrices"); matrices >= 0) {
            try {
                skin.fromMesh = m_document.Matrices(matrices);
                if (skin.fromMesh.size() < skin.joints.size()) Fail("a skin has too few matrices");
                // Surplus matrices are cut off, because CheckNode wants exactly one for each
                // joint.
                skin.fromMesh.resize(skin.joints.size());
                for (Mat4& matrix : skin.fromMesh) matrix = Mirrored(matrix);
            } catch (const CantShow&) {
                // The empty list is the sign for CheckNode to leave out the meshes of this skin.
                // The skin itself is still added, to keep the numbers of the others.
                skin.fromMesh.clear();
            }
        }
        m_file.skins.push_back(std::move(skin));
    }

    void ReadAnimation(const Json& from) {
        Animation animation{Text(from, "name")};
        const Json& loop = Member(Member(from, "extras"), "loop");
        animation.loops = loop == true || (loop.is_number() && loop != 0);
        for (const Json& channel : Member(from, "channels")) ReadChannel(from, channel, animation);
        // One that moves only morph targets or nodes outside the scene has no channels left and is
        // dropped.
        if (!animation.channels.empty()) m_file.animations.push_back(std::move(animation));
    }

    void ReadChannel(const Json& animation, const Json& from, Animation& into) {
        const Json& target = Member(from, "target");
        std::string path = Text(target, "path");
        int node = Whole(target, "node");
        if (path == "weights") m_file.ignored.insert("morph targets");
        if (node < 0 || path == "weights") return;
        m_document.Item("nodes", node);
        Channel channel{m_places[static_cast<size_t>(node)]};
        if (channel.node < 0) return;  // of another scene
        // Whatever is neither translation nor rotation is taken as scale; "weights" has been
        // sorted out above.
        channel.path = path == "translation" ? Path::Position : path == "rotation" ? Path::Rotation : Path::Scale;
        const Json& samplers = Member(animation, "samplers");
        int number = Whole(from, "sampler");
        if (number < 0 || static_cast<size_t>(number) >= samplers.size()) Fail("there is no such sampler");
        const Json& sampler = samplers[static_cast<size_t>(number)];
        for (Vec4 time : m_document.Vectors(Whole(sampler, "input"))) channel.times.push_back(time.x);
        auto values = m_document.Vectors(Whole(sampler, "output"));
        std::string between = Text(sampler, "interpolation");
        channel.steps = between == "STEP";
        // A spline's keys have a slope before and after the value.
        size_t each = between == "CUBICSPLINE" ? 3 : 1;
        // With a spline 2 keys need 6 values. Surplus values are allowed and not read.
        if (channel.times.empty() || values.size() < channel.times.size() * each)
            Fail("an animation has too few values");
        // Equal times in a row pass this check.
        if (!std::is_sorted(channel.times.begin(), channel.times.end()))
            Fail("the times of an animation are out of order");
        // For a spline 0 and 3 go to `before`, 1 and 4 to `values`, 2 and 5 to `after`. Otherwise
        // `each` is 1 and everything goes to `values`. Slopes are mirrored just like the values
        // they belong to.
        for (size_t i = 0; i < channel.times.size() * each; ++i) {
            Vec4 value = values[i];
            if (channel.path == Path::Position) value.x = -value.x;
            if (channel.path == Path::Rotation) value = MirroredTurn(value);
            (i % each == each / 2 ? channel.values : i % each ? channel.after : channel.before).push_back(value);
        }
        into.channels.push_back(std::move(channel));
    }

    Document m_document;
    File m_file;
    std::vector<int> m_places;  // where each node of the file has gone; -1: not in the scene
};

}  // namespace

// Makes a new Reader for each document, as one can't be used twice.
File Read(std::span<const uint8_t> bytes, const std::string& folder, const FileReader& files) {
    return Reader(bytes, folder, files).Read();
}

}  // namespace engine::gltf
