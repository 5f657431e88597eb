#include <unistd.h>

#include <thread>

#include "bench/Compare.h"
#include "engine/core/Tree.h"
#include "engine/render/Picture.h"
#include "engine/resource/Resources.h"
#include "tests/support/engine/LargeModel.h"

using namespace engine;

namespace {

/// A picture that shows nothing yet, and a content folder with one large model. It rasterises nothing: on machines
/// without a graphics card that would be the longest part.
struct Theatre {
    Theatre() {
        RegisterRenderTypes();
        WriteLargeModel(folder);
        Resources::Current().SetFolder(folder);
        Picture::Current().Open({.width = 64, .height = 64, .hidden = true});
        SceneObject::Create("camera").Add<Camera>().GetNode().SetPosition({0, 0, -5});
        for (int i = 0; i < 3; ++i) world.Frame(0.016f);
    }
    ~Theatre() { files::Delete(folder); }

    const std::string folder = "/tmp/loading-bench-" + std::to_string(getpid());
    World world;
};

}  // namespace

/// The longest frame while a large model is loaded and then shown, against loading it at once. At most 0.1.
static void LargeModel(benchmark::State& state) {
    Theatre stage;
    Resources& resources = Resources::Current();
    double longest = 1e9, whole = 1e9;
    for (auto _ : state) {
        auto show = [&](const AssetPtr<Asset>& asset) {
            SceneObject& shown = Instantiate(std::static_pointer_cast<Template>(asset)->Root());
            double seconds = SecondsOf([&] { stage.world.Frame(0.016f); });
            DestroyNow(shown);
            stage.world.Frame(0.016f);
            return seconds;
        };
        double frame = 0;
        {
            auto load = resources.LoadLater("Large", typeid(Template));
            while (!load->done) {
                frame = std::max(frame, SecondsOf([&] { stage.world.Frame(0.016f); }));
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
            state.counters["shown_ms"] = show(load->asset) * 1000;
        }
        longest = std::min(longest, frame);
        resources.UnloadUnused();
        double atOnce = 0, first = 0;
        {
            AssetPtr<Template> made;
            atOnce = SecondsOf([&] { made = resources.Load<Template>("Large"); });
            first = show(made);
        }
        resources.UnloadUnused();
        whole = std::min(whole, atOnce + first);
        state.SetIterationTime(frame);
    }
    state.counters["frame_ms"] = longest * 1000;
    state.counters["at_once_ms"] = whole * 1000;
    state.counters["ratio"] = longest / whole;
}
BENCHMARK(LargeModel)->UseManualTime()->Iterations(10);

BENCHMARK_MAIN();
