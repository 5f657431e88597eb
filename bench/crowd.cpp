/*
 * Measures how much processor time the calling thread spends on frames with hundreds of animated
 * bodies. Each benchmark builds a Stage_, fills its world, runs at least one untimed frame,
 * switches rasterising off and then times calls of World::Frame. GrowingCrowd reports through
 * counters, while the other two hand the time of each frame to the library. New objects need a
 * world to live in, so the Stage_ has to come first in each of them.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <ctime>
#include <map>

#include "engine/animation/ClipPlayer.h"
#include "engine/core/Tree.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/pool/SpawnPool.h"
#include "engine/render/Picture.h"
#include "engine/render/Renderer.h"
#include "engine/resource/Resources.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

/// Of this thread alone: the rasteriser's threads and other programs don't count.
double ThreadSeconds() {
    timespec now{};
    // Time spent asleep or waiting isn't counted either, and only the difference between two
    // readings means anything.
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

/// An open picture with a camera that looks down on the middle, and the models.
struct Stage_ {
    // Declared first, so it exists before Picture::Current() is called for the next member and is
    // destroyed after the templates are let go.
    World world;
    Picture& picture = Picture::Current();
    Camera* camera = nullptr;
    AssetPtr<Template> hero, monster;

    explicit Stage_(benchmark::State& state) {
        RegisterRenderTypes();
        // SkipWithError only marks the run and the constructor goes on, so the benchmarks test
        // hero before they fill the stage.
        if (!picture.Open({.hidden = true})) state.SkipWithError("there is no picture");
        camera = &SceneObject::Create("Camera").Add<Camera>();
        camera->Owner().tag = "MainCamera";
        camera->GetNode().SetPosition({0, 45, -60});
        camera->GetNode().SetEuler({40, 0, 0});
        hero = Resources::Current().Load<Template>("Models/Hero");
        monster = Resources::Current().Load<Template>("Models/Monster");
        if (!hero || !monster) state.SkipWithError("run it from the project's folder");
    }
    // The benchmarks switch rasterising off for their timed frames; this puts it back before the
    // next stage runs its untimed ones.
    ~Stage_() { picture.SetRasterises(true); }

    /// The fastest of some frames.
    double FrameSeconds(int frames) {
        // Also the upper limit of the result: if every frame takes longer than a second, 1 comes
        // back.
        double best = 1;
        for (int i = 0; i < frames; ++i) {
            double start = ThreadSeconds();
            world.Frame(0.01f);
            best = std::min(best, ThreadSeconds() - start);
        }
        return best;
    }
};

// Spreads the bodies over a square grid that starts at -20 and ends short of 20 on both axes, so a
// larger crowd stands closer, not wider. For 300 the side is ceil(17.3) = 18 and the room 2.22;
// number 299 gets column 11 and row 16, which is x 4.4 and z 15.6. count must be positive.
Vec3 PlaceOf(int i, int count) {
    int side = static_cast<int>(std::ceil(std::sqrt(count)));
    float room = 40.0f / static_cast<float>(side);
    return {static_cast<float>(i % side) * room - 20, 0, static_cast<float>(i / side) * room - 20};
}

/// Walks in a circle, always fading from one clip into the other.
class Walker final : public Component {
public:
    float phase = 0;

    void FrameStep() override {
        phase += World::Current().time.delta;
        Node& node = GetNode();
        // The step is 0.01 long whatever the delta. With frames of 0.01 seconds the direction
        // turns by 0.01 radians a step, which makes a circle of radius 1 in about 628 frames.
        node.SetLocalPosition(node.LocalPosition() + Vec3(std::sin(phase), 0, std::cos(phase)) * 0.01f);
        // A radian has about 57 degrees, so the body faces the way it walks.
        node.SetLocalEuler({0, phase * 57, 0});
        if (phase < m_next) return;
        // The next change is due after 0.25, sooner than the 0.4 given to the fade below, so fades
        // overlap while phase keeps rising.
        m_next = phase + 0.25f;
        m_runs = !m_runs;
        Owner().Get<ClipPlayer>()->CrossFade(m_runs ? "run" : "stand", 0.4f);
    }

private:
    float m_next = 0;
    bool m_runs = false;
};

/// Microseconds a frame for each of that many walking bodies in view.
double TimeOfABody(benchmark::State& state, int count) {
    Stage_ stage(state);
    if (!stage.hero) return 0;
    for (int i = 0; i < count; ++i) {
        SceneObject& body = Instantiate(stage.hero->Root());
        body.GetNode().SetPosition(PlaceOf(i, count));
        // Different starting angles keep the bodies from all walking in the same direction.
        body.Add<Walker>().phase = static_cast<float>(i) * 0.01f;
    }
    // Untimed, so that work done only in a first frame stays out of the measurement.
    stage.world.Frame(0.01f);
    stage.picture.SetRasterises(false);
    // If the fastest frame took 3 ms with 75 bodies, this would give 40.
    return stage.FrameSeconds(60) * 1e6 / count;
}

}  // namespace

/// What a body costs among 75 and among 1,200, and how much more it is there: at most 1.3 times.
static void GrowingCrowd(benchmark::State& state) {
    double few = 1e9, many = 1e9;
    for (auto _ : state) {
        // Each call builds a stage of its own and tears it down, so the two crowds never share a
        // world.
        few = std::min(few, TimeOfABody(state, 75));
        many = std::min(many, TimeOfABody(state, 1200));
    }
    state.counters["us of 75"] = few;
    state.counters["us of 1200"] = many;
    state.counters["growth"] = many / few;
}
// The printed time includes building the stages, so the result is in the counters.
BENCHMARK(GrowingCrowd)->Iterations(4)->Unit(benchmark::kMillisecond);

namespace {

/// A hill of 100,000 triangles that is seen and walked on.
void MakeTerrain() {
    // 224 * 224 cells of two triangles each make 100,352 triangles over 225 * 225 corners.
    constexpr uint32_t cells = 224;
    MeshData data;
    data.parts.emplace_back();
    for (uint32_t z = 0; z <= cells; ++z)
        for (uint32_t x = 0; x <= cells; ++x) {
            // Corners are half a unit apart and run from -56 to 56, so the ground reaches beyond
            // the whole grid of PlaceOf.
            Vec2 at = Vec2(x, z) * 0.5f - 56.0f;
            data.positions.emplace_back(at.x, std::sin(at.x * 0.2f) * std::cos(at.y * 0.2f), at.y);
            // The last column and row only supply corners; a cell begun there would point past the
            // mesh.
            if (x == cells || z == cells) continue;
            uint32_t corner = z * (cells + 1) + x, above = corner + cells + 1;
            // The first cell gives 0, 225, 1 and 1, 225, 226: two triangles that share the edge
            // from 225 to 1.
            for (uint32_t index : {corner, above, corner + 1, corner + 1, above, above + 1})
                data.parts[0].push_back(index);
        }
    SceneObject& ground = SceneObject::Create("Ground");
    // Must match the mask 1 << 8 in Crowd::Step, or the bodies no longer find the ground.
    ground.layer = 8;
    auto mesh = std::make_shared<Mesh>("Ground", std::move(data));
    ground.Add<MeshRenderer>().mesh = mesh;
    ground.Add<MeshCollider>().SetMesh(mesh);
}

/// 200 players and 100 monsters with names and bars over their heads. Each has materials of its own; 30 are hit in a
/// frame, and one leaves and comes back.
class Crowd {
public:
    explicit Crowd(Stage_& stage) : m_stage(stage), m_pool(SceneObject::Create("Pool").Add<SpawnPool>()) {
        m_pool.Add("hero", stage.hero);
        m_pool.Add("monster", stage.monster);
        m_canvas = &SceneObject::CreateElement("Bars");
        m_canvas->Add<Canvas>();
        for (int i = 0; i < count; ++i) {
            // Good only until the next emplace_back, which may move the members. Spawn(i) looks
            // the entry up by index, so it has to exist by then.
            Member& member = m_members.emplace_back();
            member.label = SceneObject::CreateElement("Label", &m_canvas->GetNode()).GetRect();
            auto& name = member.label->Owner().Add<Text>();
            name.text = "Wanderer " + std::to_string(i);
            // A child of the label, so PlaceLabels moves both by moving the label alone.
            auto& bar = SceneObject::CreateElement("Bar", member.label);
            bar.GetRect()->SetAnchoredPosition({0, -20});
            member.bar = &bar.Add<Image>();
            member.bar->fill = Fill::Horizontal;
            Spawn(i);
        }
    }

    void Step() {
        ++m_frame;
        Member& leaving = m_members[static_cast<size_t>(m_frame % count)];
        // Returned before another is taken, so no more than 300 are out at once. Spawn then
        // replaces the body and skin pointers before the loop below reads them.
        SpawnPool::Return(*leaving.body);
        Spawn(m_frame % count);
        for (size_t i = 0; i < count; ++i) {
            Member& member = m_members[i];
            Node& node = member.body->GetNode();
            Vec3 place = node.Position();
            // The mask lets the ray meet the ground but not the other bodies. Without a hit the
            // height stays as it was.
            if (auto ground = Physics::RaycastDown(place, 5, 20, 1 << 8)) place.y = ground->point.y;
            node.SetPosition(place);
            // Picks every tenth member, shifted by one each frame: 9, 19 and so on up to 299 in
            // frame 1, then 8, 18 and so on.
            if ((static_cast<int>(i) + m_frame) % 10 == 0) {
                member.bar->fillAmount = static_cast<float>(m_frame % 100) * 0.01f;
                member.skin->SetColor({1, 1, 1, 1});
            }
        }
    }
    void PlaceLabels() {
        for (Member& member : m_members) {
            Vec3 at = m_stage.camera->WorldToScreen(member.body->GetNode().Position() + Vec3(0, 2, 0));
            // Moves the origin from the picture's corner to its middle: in a picture 1,000 wide, x
            // 700 becomes 200.
            member.label->SetAnchoredPosition(Vec2(at) -
                                              Vec2(m_stage.picture.Width(), m_stage.picture.Height()) / 2.0f);
        }
    }

private:
    static constexpr int count = 300;
    // Owns nothing. Spawn exchanges body and skin, while label and bar stay for as long as the
    // crowd does.
    struct Member {
        SceneObject* body;
        Material* skin;
        RectNode* label;
        Image* bar;
    };

    void Spawn(int i) {
        Member& member = m_members[static_cast<size_t>(i)];
        member.body = m_pool.Take(i % 3 == 2 ? "monster" : "hero");
        member.body->GetNode().SetPosition(PlaceOf(i, count));
        // A body out of the pool may have its Walker already, and a second one would move it twice
        // a frame.
        member.body->GetOrAdd<Walker>().phase = static_cast<float>(i) * 0.01f;
        member.skin = member.body->GetFirstInTree<SkinnedRenderer>()->OwnMaterial().get();
    }

    Stage_& m_stage;
    SpawnPool& m_pool;
    SceneObject* m_canvas;
    std::vector<Member> m_members;
    int m_frame = 0;
};

}  // namespace

/// A frame of the crowd, up to the draw calls themselves, with the milliseconds of its largest stages.
static void CrowdInAFight(benchmark::State& state) {
    Stage_ stage(state);
    if (!stage.hero) return;
    MakeTerrain();
    Crowd crowd(stage);
    // Both steps hold the crowd by reference, so no frame may run once it is gone.
    stage.world.AddStep(Stage::Input, "crowd", [&](float) { crowd.Step(); });
    stage.world.AddStep(Stage::Animation, "labels", [&](float) { crowd.PlaceLabels(); });
    for (int i = 0; i < 3; ++i) stage.world.Frame(0.01f);
    stage.picture.SetRasterises(false);
    std::map<std::string, double> stages;
    for (auto _ : state) {
        double start = ThreadSeconds();
        stage.world.Frame(0.01f);
        state.SetIterationTime(ThreadSeconds() - start);
        for (const StageTime& time : stage.world.StageTimes()) stages[time.name] += time.seconds * 1000;
    }
    // Averages over the iterations and leaves out stages of 0.05 ms or less.
    for (auto& [name, milliseconds] : stages)
        if (double each = milliseconds / static_cast<double>(state.iterations()); each > 0.05)
            state.counters[name] = each;
    // Of the last frame alone, not an average.
    state.counters["draw calls"] = stage.picture.LastFrame().drawCalls;
}
BENCHMARK(CrowdInAFight)->UseManualTime()->Unit(benchmark::kMillisecond);

/// The same bodies with nobody looking: they cost no pose.
static void UnseenBodies(benchmark::State& state) {
    Stage_ stage(state);
    if (!stage.hero) return;
    for (int i = 0; i < 1200; ++i) {
        SceneObject& body = Instantiate(stage.hero->Root());
        body.GetNode().SetPosition(PlaceOf(i, 1200));
        body.Add<Walker>().phase = static_cast<float>(i) * 0.01f;
    }
    // From its place above and behind the bodies, the camera now looks up and away from them.
    stage.camera->GetNode().SetEuler({-60, 0, 0});
    stage.world.Frame(0.01f);
    stage.picture.SetRasterises(false);
    for (auto _ : state) {
        double start = ThreadSeconds();
        stage.world.Frame(0.01f);
        state.SetIterationTime(ThreadSeconds() - start);
    }
}
BENCHMARK(UnseenBodies)->UseManualTime()->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
