/*
 * Compares a full frame of 500 animated bodies with the smallest amount of arithmetic that gives
 * their poses. The scene is built from one template, and BarePoses flattens that template's nodes
 * into an array once, before the timing. Each round then computes 500 bare poses and runs one
 * world frame, both measured in processor time of the calling thread. The ratio takes the best of
 * each side over all rounds. Rasterising is a setting of the shared picture, so it is switched off
 * for the rounds and on again at the end.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>

#include "engine/animation/ClipPlayer.h"
#include "engine/core/Tree.h"
#include "engine/render/Picture.h"
#include "engine/render/Renderer.h"
#include "engine/resource/Resources.h"

using namespace engine;

namespace {

constexpr int bodies = 500;

/// Of this thread alone: the rasteriser's threads and other programs don't count.
double ThreadSeconds() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

// Waiting and work handed to other threads add nothing here; only what the call itself computes on
// this thread counts.
template <class Call>
double SecondsOf(Call&& call) {
    double start = ThreadSeconds();
    call();
    return ThreadSeconds() - start;
}

/// What a pose needs at the least: each bone's place out of the clip, into the world, and from the mesh into the world.
class BarePoses {
public:
    // Keeps references to the clip and the mesh, so both must outlive this object. The nodes are
    // gathered first because the name lookups for bones and tracks search that list.
    BarePoses(const Clip& clip, SceneObject& body, const Mesh& mesh) : m_clip(clip), m_mesh(mesh) {
        Add(body.GetNode(), -1);
        for (const Bone& bone : mesh.Bones()) m_boneNodes.push_back(Index(bone.name));
        for (const Clip::Track& track : clip.Tracks()) m_trackNodes.push_back(Index(track.node));
    }

    // Appends one matrix per bone and never clears, so the caller empties the vector between
    // rounds. The time must not be negative, as it becomes an unsigned index. At 7.25 samples the
    // index is 7 and the part 0.25, a quarter of the way from sample 7 to 8.
    void Compute(float time, std::vector<Mat4>& poses) {
        float at = time * Clip::samplesPerSecond;
        auto index = static_cast<size_t>(at);
        float part = at - static_cast<float>(index);
        auto sample = [&](const auto& samples) {
            // From the last sample on the pose holds still and doesn't loop. An empty list has no
            // last sample, which is why the callers below check for it first.
            if (index + 1 >= samples.size()) return samples.back();
            return samples[index] + (samples[index + 1] - samples[index]) * part;
        };
        for (size_t i = 0; i < m_trackNodes.size(); ++i) {
            NamedBone& node = m_nodes[m_trackNodes[i]];
            const Clip::Track& track = m_clip.Tracks()[i];
            // A blend of two rotations is shorter than unit length, so it is normalized before it
            // becomes a matrix. A node without rotation samples keeps the rotation it was gathered
            // with.
            if (!track.rotations.empty()) node.rotation = glm::normalize(sample(track.rotations));
            if (!track.positions.empty()) node.position = sample(track.positions);
        }
        // One pass is enough because a parent stands before its children: its world matrix is
        // already that of this pose.
        for (NamedBone& node : m_nodes) {
            Mat4 local = glm::mat4_cast(node.rotation);
            local[3] = Vec4(node.position, 1);
            node.world = node.parent < 0 ? local : m_nodes[static_cast<size_t>(node.parent)].world * local;
        }
        for (size_t i = 0; i < m_boneNodes.size(); ++i)
            poses.push_back(m_nodes[m_boneNodes[i]].world * m_mesh.Bones()[i].fromMesh);
    }

private:
    struct NamedBone {
        std::string name;
        // An index into m_nodes, or -1 for the root.
        int parent;
        Vec3 position;
        Quat rotation;
        Mat4 world{1};
    };
    // Depth first, with the node stored before its children. Parents are kept as indices because
    // the vector may move its elements while it grows.
    void Add(const Node& node, int parent) {
        auto own = static_cast<int>(m_nodes.size());
        m_nodes.push_back({node.Name(), parent, node.LocalPosition(), node.LocalRotation()});
        for (const Node* child : node.Children()) Add(*child, own);
    }
    // Takes the first node of that name in depth-first order. An unknown name gives 0, the root.
    size_t Index(const std::string& name) const {
        for (size_t i = 0; i < m_nodes.size(); ++i)
            if (m_nodes[i].name == name) return i;
        return 0;
    }

    const Clip& m_clip;
    const Mesh& m_mesh;
    std::vector<NamedBone> m_nodes;
    std::vector<size_t> m_boneNodes, m_trackNodes;
};

}  // namespace

/// A frame with 500 running bodies, all seen, up to the draw calls themselves. "ratio" is its time in units of the bare
/// arithmetic of their poses: at most 3.
static void AnimatedBodies(benchmark::State& state) {
    World world;
    RegisterRenderTypes();
    Picture& picture = Picture::Current();
    if (!picture.Open({.hidden = true})) return state.SkipWithError("there is no picture");
    auto& camera = SceneObject::Create("Camera").Add<Camera>();
    camera.GetNode().SetPosition({0, 30, -40});
    camera.GetNode().SetEuler({40, 0, 0});
    auto hero = Resources::Current().Load<Template>("Models/Hero");
    if (!hero) return state.SkipWithError("run it from the project's folder");
    for (int i = 0; i < bodies; ++i) {
        SceneObject& body = Instantiate(hero->Root());
        const int column = i % 25, row = i / 25;
        // Rows of 25, centred on x 0: body 60 is column 10, row 2 and stands at x -2, z -8.
        body.GetNode().SetPosition({static_cast<float>(column - 12), 0, static_cast<float>(row - 10)});
        body.Get<ClipPlayer>()->Play("run");
        // Start times lie a millisecond apart, so the bodies are in different poses; the baseline
        // spreads its times the same way.
        body.Get<ClipPlayer>()->State("run")->time = static_cast<float>(i) * 0.001f;
    }
    world.Frame(0.01f);
    picture.SetRasterises(false);
    auto clip = Resources::Current().Load<Clip>("Models/Hero:run");
    BarePoses bare(*clip, hero->Root(), *Resources::Current().Load<Mesh>("Models/Hero:body"));
    std::vector<Mat4> poses;

    double subject = 1, baseline = 1;  // the best of all rounds
    for (auto _ : state) {
        // Clearing keeps the vector's memory, so after the first round the baseline no longer pays
        // for its growth.
        baseline = std::min(baseline, SecondsOf([&] {
                                poses.clear();
                                for (int i = 0; i < bodies; ++i) bare.Compute(static_cast<float>(i) * 0.001f, poses);
                                benchmark::DoNotOptimize(poses.data());
                            }));
        double seconds = SecondsOf([&] { world.Frame(0.01f); });
        subject = std::min(subject, seconds);
        // The reported time is that of this round, while the ratio uses the best ones.
        state.SetIterationTime(seconds);
    }
    state.counters["ratio"] = subject / baseline;
    state.counters["draw calls"] = picture.LastFrame().drawCalls;
    picture.SetRasterises(true);
}
BENCHMARK(AnimatedBodies)->UseManualTime()->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
