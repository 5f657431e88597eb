#pragma once

#include "engine/core/Component.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

/// Begins a scene of the interface: shows its first panel and plays the music of its object.
class MainUIScene final : public engine::Component {
public:
    /// The first such scene is that of the login.
    inline static engine::WorldValue<bool> bLoginPanel = true;

    void OnStart() override;
    static void Describe(engine::TypeBuilder<MainUIScene>& type);
};

/// In a scene that is there only while another one loads: shows how far that is.
class UILoading final : public engine::Component {
public:
    void OnCreated() override;
};

}  // namespace Orvex
