/*
 * Measures how the engine copes with large content: long music, a big collision mesh, long lists
 * in scripts, large files in a bundle and large textures. The benchmarks write or build their
 * content themselves, run it through a World, and relate the result to a reference such as full
 * unpacking, building the tree or a shorter list. What counts is mostly the longest single step,
 * since that is what a player would notice as a stutter. Some use Compare; the others keep their
 * own minima and set the iteration time themselves.
 */
#include <malloc.h>
#include <sndfile.h>
#include <unistd.h>

#include <atomic>
#include <cmath>
#include <thread>

#include "bench/Compare.h"
#include "engine/audio/Audio.h"
#include "engine/core/Describe.h"
#include "engine/core/Tree.h"
#include "engine/lua/Script.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/render/Device.h"
#include "engine/render/Picture.h"
#include "engine/resource/Bundle.h"
#include "tests/support/engine/LargeModel.h"

/// What a full game's content asks of the engine.
using namespace engine;

namespace {

// Declared first in the benchmarks that use it, so it is destroyed last: the files disappear after
// the world and the bundles that may still read them.
struct Folder {
    ~Folder() { files::Delete(path); }
    const std::string path = "/tmp/content-bench-" + std::to_string(getpid());
};

struct Item {
    int id = 0;
    std::string name;
    static void Describe(TypeBuilder<Item>& type) { type.Name("Bench.Item").Field<&Item::id>().Field<&Item::name>(); }
};
struct Message {
    std::vector<Item> items;
    static void Describe(TypeBuilder<Message>& type) { type.Name("Bench.Message").Field<&Message::items>(); }
};

// Runs frames until done is set, and returns the longest in processor time of this thread. Work on
// other threads and mere waiting therefore don't count. The pause lets workers get on. If done is
// set from the start, the result is 0.
double FramesUntil(World& world, const bool& done) {
    double longest = 0;
    while (!done) {
        longest = std::max(longest, WorkOf([&] { world.Frame(0.016f); }));
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return longest;
}

/// Four minutes in two channels.
void WriteMusic(const std::string& path) {
    // Creates the file and with it the folder, which sf_open wouldn't make.
    files::Write(path, {});
    SF_INFO info{.samplerate = 44100, .channels = 2, .format = SF_FORMAT_OGG | SF_FORMAT_VORBIS};
    SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
    std::vector<float> second(88200);
    // One second holds 44,100 frames of two samples. i / 2 is the frame, so both channels get the
    // same value; the 240 repetitions below make up the four minutes.
    for (size_t i = 0; i < second.size(); ++i) second[i] = std::sin(static_cast<float>(i / 2) * 0.05f) * 0.5f;
    for (int i = 0; i < 240; ++i) sf_writef_float(file, second.data(), 44100);
    sf_close(file);
}

}  // namespace

/// The longest frame while music of four minutes is loaded at once and starts, against unpacking all of it. At most
/// 0.01.
static void MusicStarts(benchmark::State& state) {
    Folder folder;
    WriteMusic(folder.path + "/Music.ogg");
    World world;
    RegisterAudioTypes();
    Resources::Current().SetFolder(folder.path);
    Audio::OpenSpeakers();
    auto& source = SceneObject::Create("music").Add<AudioSource>();
    world.Frame(0.016f);
    double longest = 0;
    Compare(
        state,
        [&] {
            // The source has to let go of the clip before UnloadUnused, or the clip would stay
            // loaded and the next line would find it ready instead of loading it.
            source.Stop();
            source.clip = nullptr;
            Resources::Current().UnloadUnused();
            source.clip = Resources::Current().Load<AudioClip>("Music");
            source.Play();
            for (int i = 0; i < 3; ++i) longest = std::max(longest, SecondsOf([&] { world.Frame(0.016f); }));
        },
        [&] {
            // Compare runs the baseline first, so in the first round the source has no clip yet
            // and it is loaded here. The buffer holds 44,100 frames in two channels.
            auto reader = source.clip ? source.clip->Open() : Resources::Current().Load<AudioClip>("Music")->Open();
            std::vector<int16_t> samples(88200);
            while (reader->Read(samples.data(), 44100) > 0) benchmark::DoNotOptimize(samples.data());
        });
    state.counters["next_frame_ms"] = longest * 1000;
}
BENCHMARK(MusicStarts)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);

/// The longest frame while a scene with 200,000 triangles of ground loads, against building their search tree. At most
/// 0.2.
static void GroundOfAScene(benchmark::State& state, const char* ground) {
    Folder folder;
    WriteLargeModel(folder.path + "/Models", 317);
    files::WriteText(folder.path + "/Ground.json",
                     R"({"components": [{"type": "MeshCollider", "mesh": "Models/Large:field"}]})");
    // ground becomes the content of the scene's one object: either a reference to the template in
    // Ground.json or the collider itself. Both lead to the same mesh, by different ways of
    // loading.
    files::WriteText(folder.path + "/Scenes/Arena.json", std::string(R"({"objects": [{)") + ground + "}]}");
    files::WriteText(folder.path + "/Scenes/Empty.json", R"({"objects": []})");
    World world;
    RegisterPhysicsTypes();
    RegisterRenderTypes();
    Resources& resources = Resources::Current();
    resources.SetFolder(folder.path);
    double longest = 1e9, tree = 1e9;
    for (auto _ : state) {
        auto load = resources.LoadSceneLater("Arena");
        const double frame = FramesUntil(world, load->done);
        state.SetIterationTime(frame);
        longest = std::min(longest, frame);
        // A new mesh made from the same data, so that a search tree which the loaded one already
        // has can't be reused. Loading and copying stay outside the measured call.
        auto mesh = std::make_shared<Mesh>("again", resources.Load<Mesh>("Models/Large:field")->Data());
        tree = std::min(tree, WorkOf([&] { SceneObject::Create("again").Add<MeshCollider>().SetMesh(mesh); }));
        // Replaces the scene, lets a frame pass and then unloads what nobody uses, so that the
        // next iteration loads the ground anew.
        resources.LoadScene("Empty");
        world.Frame(0.016f);
        resources.UnloadUnused();
    }
    state.counters["frame_ms"] = longest * 1000;
    state.counters["tree_ms"] = tree * 1000;
    state.counters["ratio"] = longest / tree;
}
BENCHMARK_CAPTURE(GroundOfAScene, template, R"("template": "Ground")")
    ->UseManualTime()
    ->Iterations(5)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(GroundOfAScene, own, R"("components": [{"type": "MeshCollider", "mesh": "Models/Large:field"}])")
    ->UseManualTime()
    ->Iterations(5)
    ->Unit(benchmark::kMillisecond);

/// What a script's loop over a message's items costs for each of 1,000, against each of 100. Their number must not
/// show: at most 1.3.
static void ItemsOfAMessage(benchmark::State& state, const char* use) {
    World world;
    RegisterTypes<Message, Item>();
    lua::Environment scripts;
    scripts.OfferTypes();
    const auto message = std::make_shared<Message>();  // without an owner scripts would get a copy
    scripts.Globals().Set("m", message);
    // The script reaches through m.items anew for each item. If that copied the list, an item
    // would cost about ten times as much with 1,000 of them as with 100, and the ratio would show
    // it.
    scripts.Run(std::string("function loop() for i = 1, #m.items do ") + use + " end end", "@bench");
    auto secondsOfEach = [&](int count) {
        message->items.resize(static_cast<size_t>(count));
        if (scripts.Run("return #m.items", "@bench").As<int>() != count) state.SkipWithError("items are missing");
        double best = 1e9;
        for (int i = 0; i < 20; ++i) best = std::min(best, SecondsOf([&] { scripts.Run("loop()", "@bench"); }));
        return best / count;
    };
    double few = 1e9, many = 1e9;
    for (auto _ : state) {
        few = std::min(few, secondsOfEach(100));
        const double seconds = secondsOfEach(1000);
        many = std::min(many, seconds);
        // Seconds for one item times 1,000 items, which is one pass through the loop: 0.5 us for
        // an item appears as 0.5 ms.
        state.SetIterationTime(seconds * 1000);
    }
    state.counters["item_us"] = many * 1e6;
    state.counters["ratio"] = many / few;
}
BENCHMARK_CAPTURE(ItemsOfAMessage, read, "local id = m.items[i].id")
    ->UseManualTime()
    ->Iterations(5)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ItemsOfAMessage, write, "m.items[i].id = i")
    ->UseManualTime()
    ->Iterations(5)
    ->Unit(benchmark::kMillisecond);

/// The longest that a small file takes while a worker unpacks a large one of the same bundle, against the large one. At
/// most 0.1.
static void SmallFileBesideALargeOne(benchmark::State& state) {
    Folder folder;
    World world;
    Bytes large(size_t{64} << 20);
    for (size_t i = 0; i < large.size(); ++i) large[i] = static_cast<uint8_t>(i * i >> 7);
    files::Write(folder.path + "/a", MakeBundle({{"Large.bytes", std::move(large)}, {"Small.txt", Bytes(100)}}));
    auto bundle = Bundle::Open(folder.path + "/a");
    double longest = 1e9, whole = 1e9;
    for (auto _ : state) {
        // Tells the reading loop when to stop and is atomic because the worker sets it. whole
        // needs no such protection: this thread reads it only after join.
        std::atomic<bool> done = false;
        std::thread worker([&] {
            whole = std::min(whole, SecondsOf([&] { bundle->Read("Large.bytes"); }));
            done = true;
        });
        double most = 0;
        while (!done) most = std::max(most, SecondsOf([&] { bundle->Read("Small.txt"); }));
        worker.join();
        // The slowest small read of an iteration counts, and of these the smallest over the
        // iterations, so a single disturbance by other programs doesn't decide the result.
        longest = std::min(longest, most);
        state.SetIterationTime(most);
    }
    state.counters["ratio"] = longest / whole;
}
BENCHMARK(SmallFileBesideALargeOne)->UseManualTime()->Iterations(10)->Unit(benchmark::kMillisecond);

/// What main memory keeps of 20 textures of 2048 x 2048 once the graphics card has them, against the pixels of one:
/// next to nothing. Where the card is a program, its own share is taken off. "step_ms" is the longest piece of an
/// upload: the first, in which the card makes room for all of it.
static void UploadedTextures(benchmark::State& state) {
    TouchMemory();
    World world;
    RegisterRenderTypes();
    Picture::Current().Open({.width = 64, .height = 64, .hidden = true});
    if (!Device::Current()) return state.SkipWithError("no picture");
    auto keptBy = [](auto&& make) {
        // Adds what malloc took from its heap and what it mapped separately, so large pixel
        // buffers are counted wherever they are.
        auto inUse = [] {
            const auto memory = mallinfo2();
            return static_cast<double>(memory.uordblks + memory.hblkhd);
        };
        // Holds the textures until the second reading is taken; otherwise their memory would be
        // free again and the difference would say nothing.
        std::vector<AssetPtr<Texture>> textures;
        const double before = inUse();
        for (int i = 0; i < 20; ++i) textures.push_back(make());
        return inUse() - before;
    };
    constexpr int side = 2048;
    double step = 1e9, kept = 0;
    for (auto _ : state) {
        double longest = 0, seconds = 0;
        kept = keptBy([&] {
            auto texture = Texture::FromPixels("large", side, side);
            // An upload goes in pieces until UploadRows reports that it is done. longest keeps the
            // slowest piece, seconds the sum over the 20 textures.
            for (bool done = false; !done;) {
                const double one = WorkOf([&] { done = Device::Current()->UploadRows(*texture, 1 << 20); });
                longest = std::max(longest, one);
                seconds += one;
            }
            return texture;
        });
        kept -= keptBy([] {
            auto sheet = Texture::MakeSheet("empty", side, side);
            Device::Current()->UploadRows(*sheet, 1 << 20);
            return sheet;
        });
        step = std::min(step, longest);
        state.SetIterationTime(seconds);
    }
    state.counters["kept_MB"] = kept / (1 << 20);
    state.counters["step_ms"] = step * 1000;
    // One texture has 2048 x 2048 x 4 bytes, which is 16 MiB. If the pixels of all 20 stayed in
    // memory, kept_MB would be 320 and the ratio 20.
    state.counters["ratio"] = kept / (double{side} * side * 4);
}
BENCHMARK(UploadedTextures)->UseManualTime()->Iterations(3)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
