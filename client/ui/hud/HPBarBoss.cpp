/*
 * Draws health as a stack of equally wide layers, with images just for the one being lost, its
 * neighbours and the trail. SetValue finds the layer, places the images and sets the pace of the
 * trail; UpdateHPShow then shortens the trail, which ShowTrail splits over two layers. Init has to
 * set the number of layers before it calls SetValue, since widths and colours derive from it.
 */
#include "client/ui/hud/HPBarBoss.h"

#include <algorithm>

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CActorObject.h"
#include "client/assets/bundle/AtlasManager.h"
#include "client/config/ConfigGetters.h"
#include "client/config/LocalizeDocument.h"
#include "client/ui/widgets/TransformAnimation.h"
#include "engine/core/Describe.h"
#include "engine/text/Format.h"

namespace Orvex {

namespace {

/// The part of a layer that an image covers.
void SetPart(const engine::Ref<engine::Image>& image, float part) {
    constexpr float fullWidth = 300;
    if (!image) return;
    engine::RectNode& rect = image->GetRect();
    // Callers rely on the clamp: ShowTrail passes 1.6 for a trail longer than a layer, or a
    // negative part when it doesn't reach the upper one.
    rect.SetSize({fullWidth * std::clamp(part, 0.0f, 1.0f), rect.Size().y});
}

}  // namespace

void HPBarBoss::Init(engine::SceneObject* owner, float value, int num, bool ani) {
    if (!owner) return;
    m_TotalSection = std::max(num, 1);
    SetValue(value, ani);
    if (LastText) LastText->SetEnabled(num > 0);
    const auto* actor = owner->Get<CActorObject>();
    if (!actor || !actor->m_BaseAttr) return;
    constexpr int withLevel = 1406;
    const BaseAttr& attr = *actor->m_BaseAttr;
    if (NameText)
        NameText->text = attr.Level() < 1
                             ? attr.mName
                             : engine::Format(LocalizeDocument::GetDoc(withLevel), attr.mName, attr.Level());
    if (const ConfigRow row = actor->ModelConfig(); row && IcoImage)
        IcoImage->sprite = AtlasManager::Instance().GetSprite(row.Get<std::string>("head_icon"));
}

// Full health belongs to the top layer: with 3 layers, 1.0 gives 3, which is capped to 2, so that
// layer is drawn full.
int HPBarBoss::LayerOf(float health) const { return std::min(static_cast<int>(Layers(health)), m_TotalSection - 1); }

void HPBarBoss::SetValue(float v, bool ani) {
    m_CurValue = std::clamp(v, 0.0f, 1.0f);
    const int layer = LayerOf(m_CurValue);
    ShowColors(layer);
    SetPart(ValueImage, Layers(m_CurValue) - static_cast<float>(layer));
    SetPart(BackImage, layer < 1 ? 0 : 1);
    if (LastText) LastText->text = v > 0 ? engine::Format("x{0}", layer + 1) : "";
    if (!ani || m_MoveValue <= m_CurValue) {
        m_MoveValue = m_CurValue;
        return ShowTrail();
    }
    // It never begins more than one layer above.
    const int skipped = std::max(LayerOf(m_MoveValue) - layer - 1, 0);
    // With 4 layers, a fall from 0.9 to 0.3 goes from layer 3 to layer 1. One is skipped, so the
    // trail starts at 0.65, 1.4 layers above the health.
    m_MoveValue -= static_cast<float>(skipped) / static_cast<float>(m_TotalSection);
    const float lost = Layers(m_MoveValue - m_CurValue);
    // In layers a second. By the default times, 1.4 layers take 0.3 + 0.2 * 1.4 = 0.58 seconds.
    m_AniSpeed = lost / (AniBaseTime + AniTime * lost);
    ShowHurtAnimation();
}

void HPBarBoss::UpdateHPShow() {
    if (m_CurValue >= m_MoveValue) return;
    // The division turns layers back into a fraction of all health, as m_MoveValue holds.
    const float step = m_AniSpeed * engine::World::Current().time.delta / static_cast<float>(m_TotalSection);
    m_MoveValue = std::max(m_MoveValue - step, m_CurValue);
    ShowTrail();
}

void HPBarBoss::ShowTrail() {
    const float trail = Layers(m_MoveValue) - static_cast<float>(LayerOf(m_CurValue));
    SetPart(MoveImage, trail);
    SetPart(TopMoveImage, trail - 1);
}

void HPBarBoss::ShowColors(int layer) {
    if (BarSprite.empty()) return;
    auto show = [this](const engine::Ref<engine::Image>& image, int of) {
        // Colours repeat: with 3 sprites, layer 3 has the first one again.
        if (image) image->sprite = BarSprite[static_cast<size_t>(of) % BarSprite.size()];
    };
    show(ValueImage, layer);
    show(MoveImage, layer);
    show(TopMoveImage, layer + 1);
    if (BackImage) BackImage->SetEnabled(layer > 0);
    if (layer > 0) show(BackImage, layer - 1);
}

void HPBarBoss::ShowHurtAnimation() {
    if (HurtAni) HurtAni->Play();
}

void HPBarBoss::Describe(engine::TypeBuilder<HPBarBoss>& type) {
    type.Base<HPBar>()
        .Field<&HPBarBoss::BarSprite>()
        .Field<&HPBarBoss::TopMoveImage>()
        .Field<&HPBarBoss::BackImage>()
        .Field<&HPBarBoss::LastText>()
        .Field<&HPBarBoss::HurtAni>()
        .Field<&HPBarBoss::IcoImage>()
        .Method<&HPBarBoss::Show>()
        .Method<&HPBarBoss::ShowHurtAnimation>();
}

}  // namespace Orvex
