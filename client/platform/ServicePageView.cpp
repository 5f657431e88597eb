#include "client/platform/ServicePageView.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "client/ui/input/PointerWidgets.h"
#include "engine/core/Tree.h"
#include "engine/device/Application.h"
#include "engine/input/Input.h"
#include "engine/render/Picture.h"
#include "engine/resource/Resources.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "engine/ui/Ui.h"

namespace Orvex {

using engine::Application, engine::Input, engine::Node, engine::SceneObject, engine::Text;

namespace {

constexpr float smallestScale = 0.5f;  // pixels for a unit, at which the words can be read

/// As all of the interface, but that nothing hides it by its depth.
engine::AssetPtr<engine::Material> LookOverAll() {
    auto shader = std::make_shared<engine::Shader>("Service page");
    shader->code = engine::Shader::Plain()->code;
    shader->state = engine::Shader::Plain()->state;
    shader->state.depthTest = false;
    return engine::Material::Make(std::move(shader));
}

/// How much of its size the picture keeps in the window that it is fitted into.
float ShareKept() {
    auto share = [](int shown, int drawn) {
        return static_cast<float>(shown) / static_cast<float>(std::max(drawn, 1));
    };
    return std::min({share(Application::RealScreenWidth(), Application::ScreenWidth()),
                     share(Application::RealScreenHeight(), Application::ScreenHeight()), 1.0f});
}

/// No part of a template is active in a tree. The root's own flag is for copies.
bool IsShown(const Node& part) {
    for (const Node* node = &part; node->Parent(); node = node->Parent())
        if (!node->Owner().IsActive()) return false;
    return true;
}

}  // namespace

ServicePageView::ServicePageView(engine::World& world) {
    world.Module<engine::Ui>();  // what is added to the picture after it lies in front of it
    world.Module<engine::Picture>().AddUi([this](const engine::Camera* camera, std::vector<engine::UiBatch>& batches) {
        if (m_page && !camera) Draw(batches);
    });
    world.AddStep(engine::Stage::Following, "service page", [this](float) {
        if (m_page) Hear();
    });
}

ServicePageView::~ServicePageView() = default;

void ServicePageView::Show(const engine::ServicePage& page, Answer answer) {
    auto& view = engine::World::Current().Module<ServicePageView>();
    view.m_questions.push_back({page, std::move(answer)});
    if (!view.m_page) view.Open();
}

void ServicePageView::Open() {
    m_answers.clear();
    m_page = nullptr;
    m_pressed.reset();
    m_read = 0;
    m_isDrawn = false;
    if (m_questions.empty()) {
        if (m_cover) engine::DestroyNow(*m_cover);
        return;
    }
    auto& resources = engine::Resources::Current();
    if (!m_cover) {
        m_cover = engine::Instantiate(resources.Load<engine::Template>("UI/Prefabs/Service/Cover")->Root());
        m_cover->SurviveSceneLoads();
        m_cover->SetActive(true);
    }
    if (!m_look) m_look = LookOverAll();
    if (!m_font) m_font = engine::Fonts::Current().MakeDefault("service page");  // the common one may be kept busy

    // A template of its own: others use the one that is loaded.
    m_page = engine::ReadTemplate("service page", R"({"template": "UI/Prefabs/Service/Page"})",
                                  [&](auto& path, auto& kind) { return resources.Load(path, kind); });
    auto part = [&](const char* path) -> SceneObject& { return m_page->Root().GetNode().FindChild(path)->Owner(); };
    const engine::ServicePage& page = m_questions.front().page;
    part("Frame/Title").Get<Text>()->text = page.title;
    part("Frame/Words").Get<Text>()->text = page.text;
    part("Frame/Picture").SetActive(page.picture != nullptr);
    part("Frame/Picture").Get<engine::Image>()->SetTexture(page.picture);
    for (const char* path : {"Frame/Answers/First", "Frame/Answers/Second", "Frame/Answers/Third"}) {
        SceneObject& answer = part(path);
        answer.SetActive(m_answers.size() < page.answers.size());
        if (!answer.IsActive()) continue;
        answer.GetFirstInTree<Text>(true)->text = page.answers[m_answers.size()];
        m_answers.push_back(answer.GetRect());
    }
    for (Text* text : m_page->Root().GetInTree<Text>(true)) {
        text->font = m_font;
        text->markup = false;
    }
}

void ServicePageView::Draw(std::vector<engine::UiBatch>& batches) {
    SceneObject& root = m_page->Root();
    auto& canvas = *root.Get<engine::Canvas>();
    canvas.Place();
    root.GetFirstInTree<engine::LayoutGroup>(true)->Rebuild();
    for (engine::RectNode* answer : m_answers)
        answer->Owner().Get<engine::Image>()->color.a = m_read < readingTime ? 0.5f : 1.0f;
    bool isReadable = canvas.ScaleFactor() * ShareKept() >= smallestScale;
    for (engine::Graphic* graphic : root.GetInTree<engine::Graphic>(true)) {
        if (!IsShown(graphic->GetNode())) continue;
        graphic->Refresh(canvas.ScaleFactor());
        engine::UiBatch& batch = batches.emplace_back();
        batch.vertices = graphic->Mesh();
        batch.texture = graphic->MainTexture().get();
        batch.material = m_look.get();
        batch.canvas = graphic->GetNode().World();
        batch.order = std::numeric_limits<int>::max();
        if (const auto* text = dynamic_cast<const Text*>(graphic)) {
            isReadable &= text->IsReady();
            batch.canvas[3] = glm::round(batch.canvas[3]);  // between pixels it would be blurred
        }
    }
    m_isDrawn = isReadable;
}

void ServicePageView::Hear() {
    if (Input::CurrentCursor().image) Input::SetCursor(nullptr);  // it could hide what it points at
    // Where a finger is counts in pixels of the screen: those of another size may lie elsewhere on the page.
    const int screen = Application::ScreenChanges();
    const bool isSameScreen = std::exchange(m_screen, screen) == screen;
    if (std::exchange(m_isDrawn, false) && isSameScreen) {
        m_read += std::min(engine::World::Current().time.unscaledDelta, 0.1f);  // a long frame shows it no oftener
    } else {
        m_read = 0;
        m_pressed.reset();
    }
    for (const engine::Touch& touch : Input::Touches()) {
        const auto answer = AnswerAt(touch.position);
        if (touch.phase == engine::TouchPhase::Began) {
            // Whoever taps on and on hasn't read what has come up below the finger.
            m_pressed = m_read < readingTime ? std::nullopt : answer;
            m_finger = touch.finger;
            m_read = 0;
        } else if (touch.phase == engine::TouchPhase::Ended && touch.finger == m_finger && m_pressed) {
            if (std::exchange(m_pressed, std::nullopt) == answer) return Give(*answer);
        }
    }
}

std::optional<size_t> ServicePageView::AnswerAt(engine::Vec2 point) const {
    for (size_t i = 0; i < m_answers.size(); ++i)
        if (m_answers[i]->LocalRect().Contains(engine::Vec2(m_answers[i]->ToLocal({point, 0})))) return i;
    return std::nullopt;
}

void ServicePageView::Give(size_t answer) {
    m_answers[answer]->Owner().Get<UIClickSound>()->OnSoundClick();
    const Answer told = std::move(m_questions.front().answer);
    m_questions.pop_front();
    Open();
    if (told) told(answer);
}

}  // namespace Orvex
