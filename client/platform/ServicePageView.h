#pragma once

#include <deque>
#include <functional>
#include <optional>

#include "engine/core/Ref.h"
#include "engine/core/World.h"
#include "engine/device/GuestService.h"
#include "engine/math/Math.h"
#include "engine/resource/Asset.h"

namespace engine {
class Font;
class Material;
class RectNode;
class Template;
struct UiBatch;
}  // namespace engine

namespace Orvex {

/// Asks the player what no script may answer, with a page over everything else. The page is a template that is drawn as
/// it stands: it never enters the world, so scripts can't find, change, cover or press any of it.
class ServicePageView final : public engine::WorldModule {
public:
    using Answer = std::function<void(size_t)>;

    static constexpr float readingTime = 0.5f;  // seconds without a touch, before an answer counts

    explicit ServicePageView(engine::World& world);
    ~ServicePageView() override;

    /// After those that still wait for their answers.
    static void Show(const engine::ServicePage& page, Answer answer);

private:
    struct Question {
        engine::ServicePage page;
        Answer answer;
    };

    /// Lays out the first question, if there is one.
    void Open();
    void Draw(std::vector<engine::UiBatch>& batches);
    void Hear();
    std::optional<size_t> AnswerAt(engine::Vec2 point) const;
    void Give(size_t answer);

    std::deque<Question> m_questions;
    engine::AssetPtr<engine::Template> m_page;
    std::vector<engine::RectNode*> m_answers;  // of the page
    engine::Ref<engine::SceneObject> m_cover;  // takes the fingers from the game behind the page
    engine::AssetPtr<engine::Font> m_font;
    engine::AssetPtr<engine::Material> m_look;
    bool m_isDrawn = false;  // in the last frame, so that it could be read
    float m_read = 0;        // seconds without a break
    int m_screen = 0;        // the number of its last change
    int m_finger = 0;
    std::optional<size_t> m_pressed;  // the answer below the finger
};

}  // namespace Orvex
