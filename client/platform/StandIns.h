#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Ref.h"

namespace engine {
class Button;
class Text;
struct ServicePage;
}  // namespace engine

namespace Orvex {

/// This machine in place of a phone: what the device's own classes answer, and the publisher's service.
struct StandIns {
    /// With an account the service knows the player as that one. Where nobody sits it asks nothing.
    static void Install(const std::string& account, bool hasPlayer);
};

/// A page of the service over everything else. Nobody manages it: it stays until it is answered.
class ServicePageView final : public engine::Component {
public:
    using Answer = std::function<void(size_t)>;

    engine::Ref<engine::Text> title, text;
    std::vector<engine::Ref<engine::Button>> answers;

    static void Show(const engine::ServicePage& page, Answer answer);

    static void Describe(engine::TypeBuilder<ServicePageView>& type);

private:
    void Give(size_t answer);

    Answer m_answer;
};

}  // namespace Orvex
