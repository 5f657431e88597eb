#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include <btBulletDynamicsCommon.h>
#include <malloc.h>

#include <cmath>

#include "bench/Compare.h"
#include "engine/core/Describe.h"
#include "engine/core/Tree.h"
#include "engine/core/World.h"
#include "engine/math/Random.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/render/Mesh.h"

using namespace engine;

namespace {

struct Mover : Component {
    float place = 0, speed = 1;
    void FrameStep() override { place += speed; }
};

struct Quiet : Component {
    float place = 0;
};

constexpr int many = 10000;

}  // namespace

/// A frame over objects with one stepping component each, against a plain loop of virtual calls. At most 2.
static void Frame(benchmark::State& state) {
    World world;
    std::vector<Component*> components;
    for (int i = 0; i < many; ++i) {
        SceneObject& object = SceneObject::Create("object");
        object.Add<Quiet>();
        components.push_back(&object.Add<Mover>());
    }
    world.Frame(0.001f);
    Compare(
        state, [&] { world.Frame(0.001f); },
        [&] {
            for (Component* component : components) component->FrameStep();
        });
}
BENCHMARK(Frame)->UseManualTime();

/// A frame over objects that have nothing to step, against one over an empty world. Their number must not show.
static void FrameOfQuietObjects(benchmark::State& state) {
    World world;
    auto frame = [&] { world.Frame(0.001f); };
    frame();
    double empty = 0;
    for (int i = 0; i < 1000; ++i) empty += SecondsOf(frame);
    for (int i = 0; i < many; ++i) SceneObject::Create("object").Add<Quiet>();
    frame();
    double seconds = 0;
    for (auto _ : state) seconds += SecondsOf(frame);
    state.counters["ratio"] = seconds / static_cast<double>(state.iterations()) / (empty / 1000);
}
BENCHMARK(FrameOfQuietObjects);

/// Reading through references, against raw pointers. At most 3.
static void ReadThroughRef(benchmark::State& state) {
    World world;
    std::vector<Ref<Mover>> references;
    std::vector<Mover*> pointers;
    for (int i = 0; i < many; ++i) {
        Mover& mover = SceneObject::Create("object").Add<Mover>();
        references.push_back(mover);
        pointers.push_back(&mover);
    }
    float sum = 0;
    Compare(
        state,
        [&] {
            for (auto& mover : references) sum += mover->speed;
            benchmark::DoNotOptimize(sum);
        },
        [&] {
            for (auto* mover : pointers) sum += mover->speed;
            benchmark::DoNotOptimize(sum);
        });
}
BENCHMARK(ReadThroughRef)->UseManualTime();

/// Copies of a template of ten nodes come and go, against allocating and freeing blocks of the same number and about
/// the same size. "growth" is the memory in use after the last round over that after the first: it must stay 1.
static void CopyTemplate(benchmark::State& state) {
    World world;
    RegisterTypes<Mover>();
    std::string children;
    for (int i = 0; i < 9; ++i) children += (i ? ", " : "") + std::string(R"({"name": "child"})");
    auto original = ReadTemplate("ten",
                                 R"({"name": "ten", "components": [{"type": ")" + TypeOf<Mover>().name +
                                     R"("}], "children": [)" + children + "]}",
                                 {});
    size_t first = 0, last = 0;
    auto round = [&] {
        std::vector<SceneObject*> copies;
        for (int i = 0; i < many; ++i) copies.push_back(&Instantiate(original->Root()));
        for (SceneObject* copy : copies) Destroy(*copy);
        world.Frame(0.001f);
        last = mallinfo2().uordblks;
        if (!first) first = last;
    };
    Compare(state, round, [&] {
        std::vector<std::unique_ptr<char[]>> blocks;
        for (int i = 0; i < many * 10; ++i) {
            blocks.push_back(std::make_unique<char[]>(sizeof(SceneObject)));
            blocks.push_back(std::make_unique<char[]>(sizeof(Node)));
        }
        benchmark::DoNotOptimize(blocks.data());
    });
    state.counters["growth"] = static_cast<double>(last) / static_cast<double>(first);
}
BENCHMARK(CopyTemplate)->UseManualTime()->Unit(benchmark::kMillisecond);

/// Rays down onto hilly ground of 100,000 triangles under 300 actors, against the library's bare search in the
/// triangles: what queries, layers and moving colliders add to it. "ray" should be about half a microsecond.
static void GroundRay(benchmark::State& state) {
    World world;
    constexpr int side = 224;
    MeshData data;
    data.parts.emplace_back();
    for (int z = 0; z <= side; ++z)
        for (int x = 0; x <= side; ++x) data.positions.push_back({x, std::sin(x * 0.1) * std::cos(z * 0.07) * 8, z});
    for (int z = 0; z < side; ++z)
        for (int x = 0; x < side; ++x) {
            auto a = static_cast<uint32_t>(z * (side + 1) + x), b = a + side + 1;
            data.parts[0].insert(data.parts[0].end(), {a, b, a + 1, a + 1, b, b + 1});
        }
    SceneObject& ground = SceneObject::Create("ground");
    ground.Add<MeshCollider>().SetMesh(std::make_shared<Mesh>("ground", data));
    ground.layer = 1;
    for (int i = 0; i < 300; ++i) {
        SceneObject& actor = SceneObject::Create("actor");
        actor.GetNode().SetPosition({RandomFloat(0, side), 10, RandomFloat(0, side)});
        actor.Add<CapsuleCollider>();
    }

    btTriangleIndexVertexArray triangles(static_cast<int>(data.parts[0].size() / 3),
                                         reinterpret_cast<int*>(data.parts[0].data()), 3 * sizeof(int),
                                         static_cast<int>(data.positions.size()), &data.positions[0].x, sizeof(Vec3));
    btBvhTriangleMeshShape shape(&triangles, true);
    struct Nearest : btTriangleRaycastCallback {
        using btTriangleRaycastCallback::btTriangleRaycastCallback;
        btScalar reportHit(const btVector3&, btScalar fraction, int, int) override { return fraction; }
    };

    std::vector<Vec3> points;
    for (int i = 0; i < 1000; ++i) points.push_back({RandomFloat(0, side), 10, RandomFloat(0, side)});
    float sum = 0;
    Compare(
        state,
        [&] {
            for (Vec3 point : points)
                if (auto hit = Physics::Raycast(point, {0, -1, 0}, unlimited, 2)) sum += hit->point.y;
            benchmark::DoNotOptimize(sum);
        },
        [&] {
            for (Vec3 point : points) {
                btVector3 from(point.x, point.y, point.z), to(point.x, -10, point.z);
                Nearest nearest(from, to);
                shape.performRaycast(&nearest, from, to);
                sum += nearest.m_hitFraction;
            }
            benchmark::DoNotOptimize(sum);
        });
    state.counters["ray"] =
        benchmark::Counter(1000, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
BENCHMARK(GroundRay)->UseManualTime();

BENCHMARK_MAIN();
