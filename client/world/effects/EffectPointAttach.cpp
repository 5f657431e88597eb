/*
 * Keeps a part of an effect on a named node of the hierarchy it hangs in. At the start the attach
 * point becomes a node name, which is looked for once in the whole tree from its root. The late
 * step then copies that node's world position and rotation onto the part. With the flag off, or no
 * node found, this code leaves the part alone.
 */
#include "client/world/effects/EffectPointAttach.h"

#include "engine/core/Describe.h"

namespace Orvex {

std::string EffectPointAttach::PointName() const {
    // Indexed by AttachPoint, so the order has to match the enum: E_Hand_L01 is 13 and reads
    // names[13].
    static constexpr const char* names[] = {"",           "E_Foot_L",   "E_Foot_R", "E_Hand_L",     "E_Hand_R",
                                            "E_Hand_R01", "E_Hand_R02", "E_head",   "E_Shoulder_L", "E_Shoulder_R",
                                            "E_back",     "E_Spine",    "E_top",    "E_Hand_L01",   "E_Hand_L02",
                                            "E_head01"};
    // As size_t a negative value becomes huge, so the one comparison below rejects both ends of
    // the range.
    auto index = static_cast<size_t>(m_attachPointEnum);
    return index < std::size(names) ? names[index] : "";
}

void EffectPointAttach::OnStart() {
    if (!m_isFxMakerEditor || m_attachPointEnum == E_None) return;
    std::string name = PointName();
    for (engine::Node* node : GetNode().Root().All())
        if (node->Name() == name) {
            m_point = *node;
            return;
        }
}

void EffectPointAttach::LateStep() {
    if (!m_isFxMakerEditor || !m_point) return;
    GetNode().SetPosition(m_point->Position());
    GetNode().SetRotation(m_point->Rotation());
}

void EffectPointAttach::Describe(engine::TypeBuilder<EffectPointAttach>& type) {
    type.Field<&EffectPointAttach::m_attachPointEnum>().Field<&EffectPointAttach::m_isFxMakerEditor>();
}

}  // namespace Orvex
