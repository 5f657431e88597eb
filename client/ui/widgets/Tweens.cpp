#include "client/ui/widgets/Tweens.h"

#include "engine/core/Describe.h"

namespace Orvex {

using engine::SceneObject;
using engine::TweenComponent;
using engine::Vec3;

TweenPositionY& TweenPositionY::Begin(SceneObject& object, float duration, Vec3 target, float height) {
    auto& tween = TweenComponent::Begin<TweenPositionY>(object, duration);
    tween.from = tween.Position();
    tween.to = target;
    tween.m_height = height;
    tween.m_heightCurve = engine::Curve({{0, 0, 5, 5}, {0.5f, 1, 0, 0}, {1, 0.2f, -5, -5}});
    tween.Play();
    return tween;
}

TweenPositionY& TweenPositionY::BeginOffset(SceneObject& object, float duration, Vec3 offset, float height) {
    auto& tween = object.GetOrAdd<TweenPositionY>();
    Vec3 target = object.GetNode().Position() + offset;
    if (const engine::Node* parent = object.GetNode().Parent(); parent && !tween.worldSpace)
        target = parent->ToLocal(target);
    return Begin(object, duration, target, height);
}

void TweenPositionY::Sample(float factor) {
    Vec3 position = glm::mix(from, to, factor);
    position.y += m_heightCurve.At(factor) * m_height;
    SetPosition(position);
}

Vec3 TweenPositionY::Position() const { return worldSpace ? GetNode().Position() : GetNode().LocalPosition(); }

void TweenPositionY::SetPosition(Vec3 position) {
    worldSpace ? GetNode().SetPosition(position) : GetNode().SetLocalPosition(position);
}

void TweenPositionY::Describe(engine::TypeBuilder<TweenPositionY>& type) {
    type.Base<TweenComponent>()
        .Field<&TweenPositionY::from>()
        .Field<&TweenPositionY::to>()
        .Field<&TweenPositionY::worldSpace>()
        .Field<&TweenPositionY::m_heightCurve>()
        .Field<&TweenPositionY::m_height>("Height")
        .Method<&TweenPositionY::Begin>()
        .Method<&TweenPositionY::BeginOffset>()
        .Method<&TweenPositionY::SetStartToCurrentValue>()
        .Method<&TweenPositionY::SetEndToCurrentValue>()
        .Method<&TweenPositionY::SetCurrentValueToStart>()
        .Method<&TweenPositionY::SetCurrentValueToEnd>();
}

void TweenNumber::Run(Callback callback, float start, float end) {
    from = start;
    to = end;
    count = end - start;
    fnAttr = std::move(callback);
    Play();
}

void TweenNumber::Sample(float factor) {
    mCurValue = from + count * factor;
    fnAttr(mCurValue);
}

void TweenNumber::Describe(engine::TypeBuilder<TweenNumber>& type) {
    type.Base<TweenComponent>()
        .Field<&TweenNumber::from>()
        .Field<&TweenNumber::to>()
        .Property<&TweenNumber::mCurValue>()
        .Method<&TweenNumber::SetStartToCurrentValue>()
        .Method<&TweenNumber::SetEndToCurrentValue>();
}

TweenAttr& TweenAttr::Begin(SceneObject& object, Callback callback, float duration, float from, float to) {
    auto& tween = TweenComponent::Begin<TweenAttr>(object, duration);
    tween.Run(std::move(callback), from, to);
    return tween;
}

void TweenAttr::Describe(engine::TypeBuilder<TweenAttr>& type) { type.Base<TweenNumber>().Method<&TweenAttr::Begin>(); }

TweenAttr2& TweenAttr2::Begin(SceneObject& object, Callback callback, float duration, float from, float to) {
    auto& tween = TweenComponent::Begin<TweenAttr2>(object, duration);
    tween.Run(std::move(callback), from, to);
    return tween;
}

void TweenAttr2::Describe(engine::TypeBuilder<TweenAttr2>& type) {
    type.Base<TweenNumber>().Method<&TweenAttr2::Begin>();
}

}  // namespace Orvex
