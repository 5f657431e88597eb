/*
 * Sets up a material for its renderer and then steps through the tiles of its texture. OnCreated
 * settles the material and RefreshParameters writes the look that stays the same from frame to
 * frame. ForceUpdate runs in each step: it hides the effect during the delay, then chooses a tile
 * by real time, and hides it again after the last tile if it is to run once. Hiding means alpha 0
 * in the material, while `color` keeps the wanted value. Without a renderer there is no material,
 * and both do nothing.
 */
#include "client/world/effects/EffectMaterialScript.h"

#include <algorithm>
#include <array>

#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/io/Digest.h"
#include "engine/math/Random.h"
#include "engine/render/Renderer.h"

namespace Orvex {

using engine::Material;
using engine::Vec4;

namespace {

const engine::PropertyId maskTexture("_MaskTex"), place("_UVParam"), turn("_Rotate"), maskPlace("_MaskUVParam"),
    maskTurn("_MaskRotate"), light("_Brightness"), tilePlace("_UVTile");

}  // namespace

void EffectMaterialScript::OnCreated() {
    auto* renderer = Owner().Get<engine::Renderer>();
    if (material || !renderer) {
        // A material that was set only tells that none need be made. The one driven from here on
        // is the renderer's own.
        material = renderer ? renderer->OwnMaterial() : nullptr;
    } else {
        if (!AlphaBlendShader) AlphaBlendShader = Material::FindShader("Effect/TilesBlended");
        if (!AdditiveShader) AdditiveShader = Material::FindShader("Effect/TilesAdditive");
        renderer->SetMaterial(Material::Make(blend == BlendMode::Additive ? AdditiveShader : AlphaBlendShader));
        material = renderer->OwnMaterial();
        material->SetMainTexture(mainTex);
        if (maskTex) material->SetTexture(maskTexture, maskTex);
    }
    RefreshParameters();
}

void EffectMaterialScript::OnEnabled() {
    // Hidden and shown again it goes on as it was.
    if (m_life) return;
    // Still set when the object is merely hidden and shown; a new life from the pool finds it
    // empty and begins anew.
    m_life = Owner();
    startTime = engine::RealNow();
    begintime = 0;
    bDelayStart = bDelayEnd = false;
    tile = 0;
    // The life before may have ended with alpha 0, so the colour has to be written again.
    alphaChanged = true;
    ForceUpdate();  // it may be drawn before its first step
}

void EffectMaterialScript::RefreshParameters() {
    if (!material) return;
    material->SetKeyword("MASK_ON", maskTex != nullptr);
    // The two keywords are opposites and are set together, so that one is on and the other off.
    material->SetKeyword("MASK_OFF", !maskTex);
    material->SetColor(color);
    material->SetVector(place, {uoffset, voffset, uscale, vscale});
    material->SetFloat(turn, uvrotate);
    material->SetVector(maskPlace, {maskuoffset, maskvoffset, maskuscale, maskvscale});
    material->SetFloat(maskTurn, maskuvrotate);
    material->SetFloat(light, brightness);
    // Gives 2999 for Front, 3000 for Middle and 3001 for Back. Another value leaves the queue as
    // it is.
    if (layer >= LayerMode::Front && layer <= LayerMode::Back) material->SetQueue(2999 + static_cast<int>(layer));
}

void EffectMaterialScript::ForceUpdate() {
    if (!material) return;
    if (IsDelayed()) return SetAlpha(0);
    if (!bDelayEnd) {
        // At least 1 each, since both are divided by below.
        const int columns = std::max(tileCol, 1), rows = std::max(tileRow, 1);
        ChooseTile(columns * rows);
        const auto width = static_cast<float>(columns), height = static_cast<float>(rows);
        const int column = tile % columns, row = tile / columns;
        // Offset, then size, of the tile. Rows count from the top but the offset from the bottom:
        // tile 5 of 4 columns and 2 rows is column 1, row 1 and gives (0.25, 0, 0.25, 0.5); tile 0
        // gives (0, 0.5, 0.25, 0.5).
        material->SetVector(tilePlace, {static_cast<float>(column) / width, static_cast<float>(rows - 1 - row) / height,
                                        1 / width, 1 / height});
    }
    // Asked again because ChooseTile may just have ended the run. It has gone back to tile 0 then,
    // which must not be seen.
    if (bDelayEnd)
        SetAlpha(0);
    else if (std::exchange(alphaChanged, false))
        material->SetColor(color);
}

bool EffectMaterialScript::IsDelayed() {
    if (delay <= 0 || bDelayStart) return false;
    if (begintime <= delay) {
        // The step that first measures more than the delay still counts as delayed; the next one
        // ends it.
        begintime = engine::RealNow() - startTime;
        return true;
    }
    bDelayStart = true;
    // The clock now serves the tiles, so the first one gets its full time.
    startTime = engine::RealNow();
    return false;
}

void EffectMaterialScript::ChooseTile(int count) {
    // A single tile never ends, even with `once`.
    if (count == 1) {
        tile = 0;
        return;
    }
    if (seqType == SeqType::FixedFrame) {
        // Negative numbers become 0 and those too high wrap round: 9 among 8 tiles shows tile 1.
        tile = std::max(engine::ToInt(seqValue), 0) % count;
        return;
    }
    // Changes the field itself. The tile then changes as soon as the clock has moved by this
    // little.
    if (seqValue <= 0) seqValue = EPSILON;
    const double now = engine::RealNow();
    if (now - startTime < seqValue) return;
    if (seqType == SeqType::TimeRandom)
        tile = engine::RandomInt(0, count);
    else if (++tile == count && once)
        bDelayEnd = true;
    tile %= count;
    // Set to now and not to when the change was due: a long frame delays the sequence and skips no
    // tile.
    startTime = now;
}

void EffectMaterialScript::SetAlpha(float alpha) {
    engine::Color faded = color;
    faded.a = alpha;
    material->SetColor(faded);
    // Makes ForceUpdate write the full colour again once the effect is to be seen.
    alphaChanged = true;
}

std::string EffectMaterialScript::EncodePropertyLess() const {
    constexpr size_t longestName = 256;
    // Fixed places for both names, 256 bytes each, and one byte for the blend mode: 513 in all.
    // Shorter names are followed by zeros, so "ab" with "c" differs from "a" with "bc"; longer
    // ones are cut. Textures are told apart by name alone.
    std::array<uint8_t, 2 * longestName + 1> block{};
    auto write = [&](size_t at, const engine::AssetPtr<engine::Texture>& texture) {
        if (texture) std::copy_n(texture->name.begin(), std::min(texture->name.size(), longestName), &block[at]);
    };
    write(0, mainTex);
    write(longestName, maskTex);
    block.back() = static_cast<uint8_t>(blend);
    return engine::Md5(block);
}

void EffectMaterialScript::Describe(engine::TypeBuilder<EffectMaterialScript>& type) {
    type.Field<&EffectMaterialScript::material>()
        .Field<&EffectMaterialScript::blend>()
        .Field<&EffectMaterialScript::layer>()
        .Field<&EffectMaterialScript::savematfile>()
        .Field<&EffectMaterialScript::color>()
        .Field<&EffectMaterialScript::brightness>()
        .Field<&EffectMaterialScript::mainTex>()
        .Field<&EffectMaterialScript::maskTex>()
        .Field<&EffectMaterialScript::uoffset>()
        .Field<&EffectMaterialScript::voffset>()
        .Field<&EffectMaterialScript::uscale>()
        .Field<&EffectMaterialScript::vscale>()
        .Field<&EffectMaterialScript::uvrotate>()
        .Field<&EffectMaterialScript::maskuoffset>()
        .Field<&EffectMaterialScript::maskvoffset>()
        .Field<&EffectMaterialScript::maskuscale>()
        .Field<&EffectMaterialScript::maskvscale>()
        .Field<&EffectMaterialScript::maskuvrotate>()
        .Field<&EffectMaterialScript::tileCol>()
        .Field<&EffectMaterialScript::tileRow>()
        .Field<&EffectMaterialScript::seqType>()
        .Field<&EffectMaterialScript::seqValue>()
        .Field<&EffectMaterialScript::delay>()
        .Field<&EffectMaterialScript::once>()
        .Property<&EffectMaterialScript::AlphaBlendShader>()
        .Property<&EffectMaterialScript::AdditiveShader>()
        .Method<&EffectMaterialScript::RefreshParameters>()
        .Method<&EffectMaterialScript::ForceUpdate>()
        .Method<&EffectMaterialScript::EncodePropertyLess>();
}

}  // namespace Orvex
