#include "client/actors/states/AnimationCurveBase.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/AnimationCurveData.h"
#include "engine/core/Describe.h"

namespace Orvex {

AnimationCurveBase::AnimationCurveBase(CActorObject& actor) : m_actor(actor) {}

bool AnimationCurveBase::StartMove(const std::string& strClipName, engine::Vec3 dstPos, const CurveMoveParam*,
                                   int uuid) {
    m_MoveDestPos = dstPos;
    m_uuid = uuid;
    return MoveToPos(strClipName, dstPos, false);
}
bool AnimationCurveBase::MoveToPos(const std::string&, engine::Vec3, bool) { return m_needMove = false; }
void AnimationCurveBase::UpdateFrame() {}
void AnimationCurveBase::SetExit(int uuid) {
    if (uuid == m_uuid) m_needMove = false;
}
engine::Vec3 AnimationCurveBase::GetCurveMoveEndPosition(const std::string&) const { return engine::Vec3(0); }

const CurveData* AnimationCurveData::GetCurveData(const std::string& name) const {
    for (const CurveData& data : m_listCurveData)
        if (data.strAnimationName == name) return &data;
    return nullptr;
}
void AnimationCurveData::AddCurveData(CurveData data) {
    if (!GetCurveData(data.strAnimationName)) m_listCurveData.push_back(std::move(data));
}

void CurveData::Describe(engine::TypeBuilder<CurveData>& type) { type.Name("Orvex.CurveData"); }
void AnimationCurveData::Describe(engine::TypeBuilder<AnimationCurveData>& type) {
    type.Name("Orvex.AnimationCurveData");
}

}  // namespace Orvex
