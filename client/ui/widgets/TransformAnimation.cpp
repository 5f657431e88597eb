#include "client/ui/widgets/TransformAnimation.h"

#include <algorithm>

#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

void TransformAnimation::OnCreated() {
    ResetInitPosition();
    if (PlayOnAwake) Play();
}

void TransformAnimation::ResetInitPosition() {
    engine::RectNode* rect = GetNode().AsRect();
    if (SetInitPos) {
        InitPosition = DestPostion;
        if (rect) rect->SetAnchoredPosition({OriPosition.x, OriPosition.y});
    } else {
        InitPosition = rect ? rect->AnchoredPosition3D() : GetNode().LocalPosition();
    }
}

void TransformAnimation::Play() {
    SetEnabled(true);
    m_Count = 0;
    m_Duration = std::max(
        {CurveMoveX.Length(), CurveMoveY.Length(), CurveScaleX.Length(), CurveScaleY.Length(), CurveRotateZ.Length()});
    m_IsPlaying = true;
    Evaluate(0);
}

void TransformAnimation::Evaluate(float t) {
    engine::Node& node = GetNode();
    if (SetPos) {
        Vec3 place = InitPosition + Vec3(CurveMoveX.At(t) * MoveUnit.x, CurveMoveY.At(t) * MoveUnit.y, 0);
        if (engine::RectNode* rect = node.AsRect())
            rect->SetAnchoredPosition({place.x, place.y});
        else
            node.SetLocalPosition(place);
    }
    node.SetLocalScale({CurveScaleX.At(t), CurveScaleY.At(t), node.LocalScale().z});
    Vec3 euler = node.LocalEuler();
    node.SetLocalEuler({euler.x, euler.y, CurveRotateZ.At(t) * 360});
}

void TransformAnimation::FrameStep() {
    if (!m_IsPlaying) return SetEnabled(false);
    constexpr float longestStep = 0.03f;  // a slow frame skips nothing
    m_Count += std::min(engine::World::Current().time.delta, longestStep);
    Evaluate(m_Count);
    if (m_Count < m_Duration) return;
    m_Count = 0;
    m_IsPlaying = Loop;
}

void TransformAnimation::Describe(engine::TypeBuilder<TransformAnimation>& type) {
    type.Field<&TransformAnimation::MoveUnit>()
        .Field<&TransformAnimation::SetInitPos>()
        .Field<&TransformAnimation::OriPosition>()
        .Field<&TransformAnimation::DestPostion>()
        .Field<&TransformAnimation::CurveMoveX>()
        .Field<&TransformAnimation::CurveMoveY>()
        .Field<&TransformAnimation::CurveScaleX>()
        .Field<&TransformAnimation::CurveScaleY>()
        .Field<&TransformAnimation::CurveRotateZ>()
        .Field<&TransformAnimation::SetPos>()
        .Field<&TransformAnimation::PlayOnAwake>()
        .Field<&TransformAnimation::Loop>()
        .Property<&TransformAnimation::InitPosition>()
        .Property<&TransformAnimation::Duration>()
        .Method<&TransformAnimation::ResetInitPosition>()
        .Method<&TransformAnimation::Play>()
        .Method<&TransformAnimation::Evaluate>();
}

}  // namespace Orvex
