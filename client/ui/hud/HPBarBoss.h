#pragma once

#include "client/ui/hud/HPBar.h"

namespace Orvex {

class TransformAnimation;

/// A boss's health at the top of the screen: layers of different colours, one over the other.
class HPBarBoss final : public HPBar {
public:
    // Set by the template.

    std::vector<engine::AssetPtr<engine::Sprite>> BarSprite;  // at least one, a colour for each layer in turn
    engine::Ref<engine::Image> TopMoveImage;                  // the trail's part in the layer above
    engine::Ref<engine::Image> BackImage;                     // the layer below
    engine::Ref<engine::Text> LastText;                       // layers that are left
    engine::Ref<TransformAnimation> HurtAni;
    engine::Ref<engine::Image> IcoImage;

    void Init(engine::SceneObject* owner, float value, int num, bool ani) override;
    void SetValue(float v, bool ani) override;
    void Show(bool visible) { Owner().SetActive(visible); }
    void ShowHurtAnimation();

    static void Describe(engine::TypeBuilder<HPBarBoss>& type);

protected:
    void UpdateHPShow() override;
    /// It stays where the manager has put it.
    void UpdatePosition() override {}

private:
    /// Layers of health: 2.5 are two full ones and half of the third.
    float Layers(float health) const { return health * static_cast<float>(m_TotalSection); }
    /// The one that is being lost, from 0.
    int LayerOf(float health) const;
    void ShowColors(int layer);
    void ShowTrail();

    int m_TotalSection = 1;
};

}  // namespace Orvex
