#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "client/core/LogMgr.h"
#include "engine/core/Workers.h"
#include "engine/core/World.h"
#include "engine/resource/Resources.h"

namespace engine {
class Texture;
}  // namespace engine

namespace Orvex {

/// What takes time about players' pictures, while frames go on: a phone's photo keeps a thread busy for seconds.
class PictureWork final : public engine::WorldModule {
public:
    explicit PictureWork(engine::World&) {}

    template <class R>
    struct Task {
        bool done = false;
        R result{};  // as made without arguments when the work failed, which is logged
    };
    /// `co_await engine::Until([task] { return task->done; })`
    template <class R>
    static std::shared_ptr<Task<R>> Run(std::function<R()> work);

    /// The texture of a picture's file, ready to be drawn. None when it can't be read, or is wider or higher than that
    /// many pixels, which is logged.
    static std::shared_ptr<engine::AssetLoad> Read(const std::string& name, std::shared_ptr<const engine::Bytes> file,
                                                   int mostSide);

private:
    engine::Workers m_workers{2};
};

template <class R>
std::shared_ptr<PictureWork::Task<R>> PictureWork::Run(std::function<R()> work) {
    auto task = std::make_shared<Task<R>>();
    engine::World::Current().Module<PictureWork>().m_workers.Run([task, work = std::move(work)] {
        auto result = std::make_shared<R>();
        try {
            *result = work();
        } catch (const std::exception& e) {
            LogMgr::ErrorLog("A picture can't be worked on: {0}", e.what());
        }
        engine::Post([task, result] {
            task->result = std::move(*result);
            task->done = true;
        });
    });
    return task;
}

}  // namespace Orvex
