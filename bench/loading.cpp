#include <unistd.h>

#include <thread>

#include "bench/Compare.h"
#include "client/platform/GalleryMgr.h"
#include "demo/ContentServer.h"
#include "engine/core/Tree.h"
#include "engine/render/Picture.h"
#include "engine/resource/Resources.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "tests/support/engine/LargeModel.h"

using namespace engine;

namespace {

/// A picture that shows nothing yet, and a content folder with one large model. It rasterises nothing: on machines
/// without a graphics card that would be the longest part.
struct Theatre {
    Theatre() {
        TouchMemory();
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

/// The longest frame while the process loads its first model, whose shaders are not compiled yet. At most 8
/// milliseconds.
static void FirstModel(benchmark::State& state) {
    Theatre stage;
    for (auto _ : state) {
        auto load = Resources::Current().LoadLater("Large", typeid(Template));
        double longest = 0;
        while (!load->done) {
            longest = std::max(longest, WorkOf([&] { stage.world.Frame(0.016f); }));
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        state.SetIterationTime(longest);
        state.counters["frame_ms"] = longest * 1000;
    }
}
BENCHMARK(FirstModel)->UseManualTime()->Iterations(1);

/// The longest frame while a photo of 12 million pixels is loaded and sent. At most 8 milliseconds. Nothing is drawn: a
/// graphics card has room for it at once, but what stands in for one needs longer than all the rest.
static void LargePhoto(benchmark::State& state) {
    const std::string folder = "/tmp/photo-bench-" + std::to_string(getpid());
    PngImage photo{4000, 3000, Bytes(size_t{4} * 4000 * 3000)};
    for (size_t i = 0; i < photo.pixels.size(); ++i) photo.pixels[i] = static_cast<uint8_t>(i * i >> 12);
    files::Write(folder + "/photo.png", EncodePng(photo), false);
    demo::ContentServer server(folder);
    World world;
    world.Module<Picture>();
    auto& gallery = SceneObject::Create("gallery").Add<Orvex::GalleryMgr>();
    gallery.askPlayer = [](const ServicePage&, auto answer) { answer(0); };  // there is nobody to ask
    for (auto _ : state) {
        bool isSent = false;
        gallery.callback = {&gallery, [&](const AssetPtr<Sprite>&) {
                                gallery.UploadImage(server.Url() + "heads/", 1,
                                                    {&gallery, [&](const AssetPtr<Sprite>& sent) {
                                                         if (!sent) state.SkipWithError("The photo wasn't sent");
                                                         isSent = true;
                                                     }});
                            }};
        gallery.Message(folder + "/photo.png");
        double longest = 0;
        while (!isSent) {
            longest = std::max(longest, SecondsOf([&] { world.Frame(0.016f); }));
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        state.SetIterationTime(longest);
        state.counters["frame_ms"] = longest * 1000;
    }
    files::Delete(folder);
}
BENCHMARK(LargePhoto)->UseManualTime()->Iterations(1);

/// The longest frame while panels come with new characters, until the font's texture is full and for some panels more.
/// At most 8 milliseconds.
static void NewGlyphs(benchmark::State& state) {
    double longest = 1e9;
    for (auto _ : state) {
        Theatre stage;
        auto& screen = SceneObject::CreateElement("screen");
        screen.Add<Canvas>();
        const AssetPtr<Font> font = Fonts::Current().Default();
        double frame = 0;
        int next = 0x4E00;  // of the Chinese ones
        for (int panelsLeft = 5; panelsLeft > 0; panelsLeft -= font->Rebuilds() > 0) {
            auto& panel = SceneObject::CreateElement("panel", &screen.GetNode());
            for (int label = 0; label < 10; ++label) {
                std::string& text = SceneObject::CreateElement("label", &panel.GetNode()).Add<Text>().text;
                for (int i = 0; i < 20; ++i, ++next)
                    for (int byte : {0xE0 | next >> 12, 0x80 | (next >> 6 & 63), 0x80 | (next & 63)})
                        text += static_cast<char>(byte);
            }
            for (int i = 0; i < 10; ++i) {
                frame = std::max(frame, WorkOf([&] { stage.world.Frame(0.016f); }));
                std::this_thread::sleep_for(std::chrono::milliseconds(2));
            }
        }
        longest = std::min(longest, frame);
        state.SetIterationTime(frame);
    }
    state.counters["frame_ms"] = longest * 1000;
}
BENCHMARK(NewGlyphs)->UseManualTime()->Iterations(5);

/// The longest frame while a large model is loaded and then shown, against loading it at once. At most 0.1.
static void LargeModel(benchmark::State& state) {
    Theatre stage;
    Resources& resources = Resources::Current();
    double longest = 1e9, whole = 1e9;
    for (auto _ : state) {
        auto show = [&](const AssetPtr<Asset>& asset) {
            SceneObject& shown = Instantiate(std::static_pointer_cast<Template>(asset)->Root());
            double seconds = WorkOf([&] { stage.world.Frame(0.016f); });
            DestroyNow(shown);
            stage.world.Frame(0.016f);
            return seconds;
        };
        double frame = 0;
        {
            auto load = resources.LoadLater("Large", typeid(Template));
            while (!load->done) {
                frame = std::max(frame, WorkOf([&] { stage.world.Frame(0.016f); }));
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
            state.counters["shown_ms"] = show(load->asset) * 1000;
        }
        longest = std::min(longest, frame);
        resources.UnloadUnused();
        double atOnce = 0, first = 0;
        {
            AssetPtr<Template> made;
            atOnce = WorkOf([&] { made = resources.Load<Template>("Large"); });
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
