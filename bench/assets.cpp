/*
 * Measures the path of assets from the server into the game: a whole update, loading texts from
 * bundles, finding referenced assets among many bundles, and taking effects from a pool. The first
 * three build their files in a folder of this process and pass a subject and a baseline to
 * Compare; the pool benchmark counts allocations through the replaced operator new instead. Client
 * sets up the data folder, the content folder and the world that the game's managers work in, and
 * has to exist before they are used.
 */
#include <unistd.h>

#include <atomic>
#include <cstdlib>
#include <new>
#include <thread>

#include "bench/Compare.h"
#include "client/assets/bundle/ABMgr.h"
#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/assets/update/ABUpdateMgr.h"
#include "client/assets/update/CompTools.h"
#include "client/assets/update/JsonTool.h"
#include "client/core/CoreEntry.h"
#include "client/start/Program.h"
#include "demo/ContentServer.h"
#include "engine/io/Archive.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/resource/Bundle.h"

using namespace Orvex;
namespace files = engine::files;

// Atomic because the program has several threads that may allocate. It is initialized at compile
// time, so allocations made while other static objects are constructed are counted correctly too.
static std::atomic<int64_t> allocations = 0;
[[gnu::noinline]] void* operator new(size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace {

// In memory where there is such a place: what else the disk has to do doesn't count.
const std::string folder =
    (files::IsFolder("/dev/shm") ? "/dev/shm/orvex-bench-" : "/tmp/orvex-bench-") + std::to_string(getpid());

// A world with its content folder, for one benchmark at a time, since they share the folder. The
// files are written before the resources are pointed at them. The destructor deletes the whole
// folder, including what a benchmark put beside the content, while the world still exists.
struct Client {
    explicit Client(const std::string& settings) {
        files::SetDataFolder(folder + "/data");
        files::WriteText(folder + "/content/Data/UpSetting.txt", settings);
        files::WriteText(folder + "/content/keys", files::ReadText("content/keys").value_or(""));
        world.Module<engine::Resources>().SetFolder(folder + "/content");
        RegisterTypes();
    }
    ~Client() { files::Delete(folder); }
    engine::World world;
};

// Bytes that hardly compress, the same for the same seed. The unsigned seed may overflow and
// wraps; bits 16 to 23 become the byte. Seed 1 turns into 1103527590, which shifted is 16838, so
// the first byte is 198.
engine::Bytes Noise(size_t size, unsigned seed) {
    engine::Bytes noise(size);
    for (uint8_t& byte : noise) byte = static_cast<uint8_t>((seed = seed * 1103515245 + 12345) >> 16);
    return noise;
}

}  // namespace

/// Downloading and unpacking 500 packets of 200 KiB, against curl with five parallel transfers and unzip. At most 1.3.
static void Update(benchmark::State& state) {
    const std::string served = folder + "/served/Assets/Android/";
    demo::ContentServer server(folder + "/served");
    Client client("resversion = 1\nRootUrl = " + server.Url() + "\n");
    ABPacket list(served);
    std::vector<AssetBundleConfig> bundles;
    std::string urls;
    // The order in this loop matters: digest and size are taken before the bundle is moved into
    // the zip, the packed size is set before the list is saved, and the name goes into curl's list
    // before the packet is moved away.
    for (int i = 0; i < 500; ++i) {
        engine::Bytes bundle = Noise(200 * 1024, static_cast<unsigned>(i));
        auto packet = std::make_shared<ABPacketData>(0, 0, i);
        packet->AddFile("bundles/" + std::to_string(i));
        bundles.push_back({packet->Files[0], engine::Md5(bundle), static_cast<int64_t>(bundle.size())});
        engine::ZipWriter zip;
        zip.Add(packet->Files[0], std::move(bundle));
        engine::Bytes packed = zip.Finish();
        packet->UpdatePacketSize(static_cast<int64_t>(packed.size()));
        files::Write(served + packet->PacketName, packed);
        urls += "url = \"" + server.Url() + "Assets/Android/" + packet->PacketName + "\"\nremote-name\n";
        list.AppendPacketData(std::move(packet));
    }
    list.SaveDataToBytes();
    files::WriteText(served + "ABList", JsonHelper::ToJson(bundles));
    for (const char* name : {"ABList", "ABPacketData.bytes"})
        ZipCompTool::CompressFile(served + name, served + name + "_Compress");
    // Newer than the "1" that each run writes as its local version, so there is something to
    // update.
    files::WriteText(folder + "/served/Version.txt", "2");
    files::WriteText(folder + "/urls", urls);

    const std::string tools = folder + "/tools";
    Compare(
        state,
        [&] {
            // Without the files of the previous run everything has to be downloaded again.
            files::Delete(files::DataFolder());
            bool done = false;
            auto& update = ABUpdateMgr::Instance();
            // Plays the user: it agrees to the download at once, and ENTER_GAME ends the loop
            // below. done is a plain bool, so the events have to arrive on the thread that runs
            // the frames.
            struct Listener {
                bool& done;
                void On(GameEvent, EventParameter* parameter) {
                    if (parameter->intParameter == ABUpdateMgr::ASK_DOWNLOAD) ABUpdateMgr::Instance().ConfirmUpdate();
                    if (parameter->intParameter == ABUpdateMgr::ENTER_GAME) done = true;
                }
            } listener{done};
            // Kept in a variable because the same function is needed to remove the listener, which
            // has to happen before this run's local listener is gone.
            auto function = EventFunction::Of<&Listener::On>(&listener);
            CoreEntry::gEventMgr()->AddListener(GE_DOWNLOAD_ASSET, function, false);
            ABCommon::WriteLocalVersion("1");
            update.BeginUpdate();
            while (!done) {
                client.world.Frame(0.001f);
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
            CoreEntry::gEventMgr()->RemoveListener(GE_DOWNLOAD_ASSET, function);
        },
        [&] {
            files::Delete(tools);
            files::MakeFolder(tools);
            std::string command = "cd " + tools +
                                  " && curl --no-progress-meter --parallel --parallel-max 5 -K ../urls"
                                  " && unzip -qo '*.zip' >/dev/null && rm *.zip";
            if (std::system(command.c_str()) != 0) state.SkipWithError("curl or unzip failed");
        });
}
BENCHMARK(Update)->UseManualTime()->Iterations(3)->Unit(benchmark::kMillisecond);

/// 1,000 texts out of open bundles, against reading and inflating them by the zip library. At most 1.5.
static void LoadTexts(benchmark::State& state) {
    Client client("resversion = 1\n");
    std::vector<engine::ZipReader> archives;
    std::vector<std::string> paths;
    for (int i = 0; i < 1000; ++i) {
        paths.push_back("Text/" + std::to_string(i));
        // Each number is the length so far times i, which gives repeatable text that differs
        // between files: for i = 1 it starts with "0, 3, 6, 9, 12, 15, ". It ends at 4,000
        // characters or just above.
        std::string text;
        while (text.size() < 4000) text += std::to_string(text.size() * static_cast<size_t>(i)) + ", ";
        std::string file = ABCommon::RootDir() + ABMgr::BundleNameOf(paths.back(), typeid(engine::TextAsset), false);
        files::Write(file, engine::MakeBundle({{paths.back() + ".txt", engine::Bytes(text.begin(), text.end())}}));
        archives.emplace_back(file);
    }
    ABMgr& manager = ABMgr::Instance();
    auto load = [&] {
        for (const std::string& path : paths)
            if (!manager.Load<engine::TextAsset>(path)) state.SkipWithError("a text is missing");
    };
    // Opens the bundles before the measurement, so that the runs below pay for loading the texts
    // but not for opening files.
    load();
    Compare(
        state,
        [&] {
            // Still open, but nothing of them is loaded any more.
            engine::Resources::Current().UnloadUnused();
            load();
        },
        [&] {
            for (engine::ZipReader& archive : archives) benchmark::DoNotOptimize(archive.Read(1));
        });
}
BENCHMARK(LoadTexts)->UseManualTime();

/// Finding what an asset refers to among 2,000 open bundles, against taking it from the right one. At most 2.
static void FollowReferences(benchmark::State& state) {
    Client client("resversion = 1\n");
    std::vector<std::shared_ptr<engine::Bundle>> bundles;
    std::vector<std::string> paths;
    for (int i = 0; i < 2000; ++i) {
        paths.push_back("Text/" + std::to_string(i));
        std::string file = folder + "/" + std::to_string(i);
        files::Write(file, engine::MakeBundle({{paths.back() + ".txt", engine::Bytes(1000, 'a')}}), false);
        bundles.push_back(engine::Bundle::Open(file));
    }
    auto& resources = engine::Resources::Current();
    Compare(
        state,
        [&] {
            resources.UnloadUnused();
            // Takes 1, 21, 41 up to 1981: 100 texts, spread over the bundles. It starts at 1
            // because bundle 0 is the one that asks, and its own text would need no search.
            for (size_t i = 1; i < paths.size(); i += 20)
                if (!resources.LoadFor(*bundles[0], paths[i], typeid(engine::TextAsset)))
                    state.SkipWithError("a text is missing");
        },
        [&] {
            resources.UnloadUnused();
            for (size_t i = 1; i < paths.size(); i += 20)
                benchmark::DoNotOptimize(bundles[i]->Load<engine::TextAsset>(paths[i]));
        });
}
BENCHMARK(FollowReferences)->UseManualTime()->Iterations(20);

/// Taking an effect from its pool and returning it. "allocations" must be 0.
static void PooledEffect(benchmark::State& state) {
    Client client("IsTestMode = 1\n");
    files::WriteText(folder + "/content/Effect/a.json",
                     R"({"name": "a", "components": [{"type": "Orvex.EffectAttachPool"}],
        "children": [{"name": "quad", "components": [{"type": "MeshRenderer"}]}]})");
    auto pools = CoreEntry::gGameObjPoolMgr();
    const std::string path = "Effect/a";
    // The first use creates the pool and its object. Returning it leaves one ready, and since the
    // loop returns the effect before it takes the next, one is enough.
    pools->Destroy(pools->InstantiateEffect(path));
    int64_t before = allocations;
    for (auto _ : state) pools->Destroy(pools->InstantiateEffect(path));
    state.counters["allocations"] = static_cast<double>(allocations - before) / static_cast<double>(state.iterations());
}
BENCHMARK(PooledEffect);

BENCHMARK_MAIN();
