#pragma once

#include <string>

#include "engine/core/Component.h"
#include "engine/pool/LifeRef.h"
#include "engine/render/Material.h"

namespace Orvex {

enum class BlendMode { AlphaBlend, Additive };
enum class LayerMode { Front, Middle, Back };
enum class SeqType { TimeSequence, TimeRandom, FixedFrame };

/// Drives a material of its own: a texture that may be moved, turned, cut out by a mask, and made of tiles that follow
/// one another. Each life of a pooled effect sees it from the beginning.
class EffectMaterialScript final : public engine::Component {
public:
    static constexpr float EPSILON = 1e-05f;

    // What the material looks like. Changes are seen after `RefreshParameters`.
    engine::AssetPtr<engine::Shader> AlphaBlendShader, AdditiveShader;
    engine::AssetPtr<engine::Material> material;  // none: one is made for the blend mode
    BlendMode blend = BlendMode::AlphaBlend;
    LayerMode layer = LayerMode::Middle;
    bool savematfile = true;  // for editors
    engine::Color color{1, 1, 1, 1};
    float brightness = 1;
    engine::AssetPtr<engine::Texture> mainTex, maskTex;
    // Where a picture lies, how often it repeats, and its turn in degrees.
    float uoffset = 0, voffset = 0, uscale = 1, vscale = 1, uvrotate = 0;
    float maskuoffset = 0, maskvoffset = 0, maskuscale = 1, maskvscale = 1, maskuvrotate = 0;

    // Which tile is shown. They are counted row by row from the upper left one.
    int tileCol = 1, tileRow = 1;
    SeqType seqType = SeqType::TimeSequence;
    float seqValue = 0;  // seconds a tile or, for a fixed one, its number
    float delay = 0;     // seconds until anything is seen
    bool once = false;   // nothing is seen after the last tile

    void RefreshParameters();
    /// What each frame does.
    void ForceUpdate();
    /// The same for components with the same textures and blend mode.
    std::string EncodePropertyLess() const;

    void OnCreated() override;
    void OnEnabled() override;
    void FrameStep() override { ForceUpdate(); }
    static void Describe(engine::TypeBuilder<EffectMaterialScript>& type);

private:
    bool IsDelayed();
    void ChooseTile(int count);
    void SetAlpha(float alpha);

    engine::LifeRef<engine::SceneObject> m_life;  // that it has begun
    bool bDelayStart = false;                     // the delay is over
    bool bDelayEnd = false;                       // the last tile was shown
    double begintime = 0;                         // of the delay, seconds that have passed
    double startTime = 0;                         // of the delay, then of the tile
    int tile = 0;
    bool alphaChanged = true;  // the material's isn't that of `color`
};

}  // namespace Orvex
