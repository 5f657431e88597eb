/*
 * Moves an actor along curves that were stored for a clip, and looks those curves up by the clip's
 * name. MoveToPos finds the curves, has BendToGoal stretch and turn them into a path in the world,
 * and notes the start; StartMove adds an id to that. UpdateFrame then samples the path by the time
 * since the start, adds what others moved the actor by, and sets it on the ground. The move ends
 * when the goal is reached, the path's time is up or SetExit is called with its id.
 */
#include "client/actors/states/AnimationCurveBase.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/AnimationCurveData.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/BaseTool.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

using engine::Curve;
using engine::CurveKey;
using engine::Vec3;

namespace {

/// Takes the keys' times and slopes from the clip's curve.
Curve WithValues(const Curve& clip, const std::vector<Vec3>& points, int axis) {
    // There has to be a point for each key, in the same order.
    std::vector<CurveKey> keys = clip.Keys();
    for (size_t i = 0; i < keys.size(); ++i) keys[i].value = points[i][axis];
    return Curve(std::move(keys));
}

/// The way bends so little there that the key may be smoothed.
bool IsGentle(const std::vector<Vec3>& points, size_t i) {
    // Compares the point with the middle of its neighbours, so it needs one on either side. Values
    // of 0, 1 and 2.2 on an axis give |2 - 0 - 2.2| = 0.2, which is gentle; 0, 1 and 3 give 1,
    // which is not.
    Vec3 bend = glm::abs(2.0f * points[i] - points[i - 1] - points[i + 1]);
    return bend.x <= 0.3f && bend.y <= 0.3f && bend.z <= 0.3f;
}

}  // namespace

std::optional<CurvePath> BendToGoal(const CurveData& clip, Vec3 place, engine::Quat facing, Vec3 goal) {
    const auto &x = clip.x.Keys(), &y = clip.y.Keys(), &z = clip.z.Keys();
    // From here on one index serves all three curves, so their key counts must agree. Curves that
    // are all empty are no failure and give an empty path.
    if (x.size() != y.size() || x.size() != z.size()) return std::nullopt;
    if (x.empty()) return CurvePath{};
    size_t last = x.size() - 1;
    auto key = [&](size_t i) { return Vec3(x[i].value, y[i].value, z[i].value); };

    float distance = glm::distance(place, goal), length = glm::distance(key(0), key(last));
    // A negative index would turn into a huge one as size_t; it counts as 0, which means no fixed
    // part.
    auto fixed = static_cast<size_t>(std::max(clip.keyIndex, 0));
    bool isSplit = false;
    if (fixed > 0 && fixed < last) {
        // The height of the first key is used at both ends, so a rise or drop on the fixed part
        // adds nothing to its length.
        float fixedLength = glm::distance(key(0), Vec3(x[fixed].value, y[0].value, z[fixed].value));
        isSplit = distance > fixedLength;
        if (isSplit) distance -= fixedLength, length -= fixedLength;
    }
    // A clip that ends where it began has no length to divide by, and a ratio of zero or less
    // would collapse or reverse the way; both keep the clip's own size.
    float scale = engine::Approximately(length, 0) || distance / length <= 0 ? 1 : distance / length;

    std::vector<Vec3> points;
    for (size_t i = 0; i <= last; ++i) {
        // Without a fixed part, only the ground axes are stretched: with the goal 10 away and a
        // clip 4 long the scale is 2.5, so a key at x = 4 moves to 10 while its height stays.
        Vec3 point = key(i);
        if (!isSplit)
            point = {scale * point.x, point.y, scale * point.z};
        else if (i > fixed)
            point = {scale * point.x + x[fixed].value, 2 * point.y, scale * point.z + z[fixed].value};
        points.push_back(facing * point);
    }
    // The points already have the actor's facing, so this is just the rest of the turn, from the
    // direction of the last point to that of the goal. It tilts the way too when the goal lies
    // higher or lower. The place is added after turning, since the turn goes round the origin.
    engine::Quat turn(engine::Normalized(points[last]), engine::Normalized(goal - place));
    for (Vec3& point : points) point = turn * point + place;

    CurvePath path{WithValues(clip.x, points, 0), WithValues(clip.y, points, 1), WithValues(clip.z, points, 2)};
    // The first and last key lack a neighbour and keep the clip's slopes, as do all keys of a path
    // with three or fewer.
    for (size_t i = 1; points.size() > 3 && i < last; ++i)
        if (IsGentle(points, i))
            for (Curve* curve : {&path.x, &path.y, &path.z}) curve->Smooth(static_cast<int>(i));
    return path;
}

AnimationCurveBase::AnimationCurveBase(CActorObject& actor) : m_actor(actor) {}

bool AnimationCurveBase::StartMove(const std::string& strClipName, Vec3 dstPos, const CurveMoveParam*, int uuid) {
    // MoveToPos sets the id to -1, so the new one can be stored only after it.
    if (!MoveToPos(strClipName, dstPos, false)) return false;
    m_uuid = uuid;
    return true;
}

bool AnimationCurveBase::MoveToPos(const std::string& strClipName, Vec3 dstPos, bool) {
    // Cleared first, so a call that fails also ends the move that was running.
    m_needMove = false;
    auto* data = m_actor ? m_actor->Owner().Get<AnimationCurveData>() : nullptr;
    if (!data) return false;
    const CurveData* clip = data->GetCurveData(strClipName);
    if (!clip) {
        LogMgr::LogError("can't find {0} curve data", strClipName);
        return false;
    }
    Vec3 place = m_actor->GetPosition();
    auto path = BendToGoal(*clip, place, m_actor->GetNode().Rotation(), dstPos);
    if (!path) {
        LogMgr::LogError("{0} have diffent key count", strClipName);
        return false;
    }
    m_path = std::move(*path);
    m_DeltaPos = Vec3(0);
    m_LastPos = place;
    m_MoveDestPos = dstPos;
    m_beginTime = engine::Now();
    m_uuid = -1;
    return m_needMove = true;
}

void AnimationCurveBase::UpdateFrame() {
    if (!m_needMove || !m_actor) return;
    // Measured from the last place set here, not from where the actor is now. A goal within 0.01
    // of the start ends the move on its first frame.
    if (glm::distance(m_MoveDestPos, m_LastPos) <= 0.01f) {
        m_needMove = false;
        return;
    }
    // A difference from the place set last is the work of others and shifts the rest of the path:
    // set at x = 5 and found at 5.3, the actor goes on 0.3 further along x.
    if (m_LastPos != Vec3(0)) m_DeltaPos += m_actor->GetPosition() - m_LastPos;
    auto time = static_cast<float>(engine::Now() - m_beginTime);
    Vec3 ground = BaseTool::GetGroundPoint(GetPos(time) + m_DeltaPos);
    // A ground point of (0, 0, 0) counts as none: the actor is not moved this frame, but the time
    // runs on.
    if (ground != Vec3(0)) {
        m_actor->GetNode().SetPosition(ground);
        m_LastPos = ground;
    }
    // Who was pushed aside meanwhile never comes to the goal.
    m_needMove = time < m_path.x.Length();
}

void AnimationCurveBase::SetExit(int uuid) {
    // An id from an earlier move doesn't match, so its owner can't stop a later one.
    if (uuid == m_uuid) m_needMove = false;
}

Vec3 AnimationCurveBase::GetCurveMoveEndPosition(const std::string& strClipName) const {
    auto* data = m_actor ? m_actor->Owner().Get<AnimationCurveData>() : nullptr;
    const CurveData* clip = data ? data->GetCurveData(strClipName) : nullptr;
    if (data && !clip) LogMgr::LogError("can't find {0} curve data", strClipName);
    if (!clip) return Vec3(0);
    // An empty curve adds nothing on its axis.
    auto end = [](const Curve& curve) { return curve.Keys().empty() ? 0 : curve.Keys().back().value; };
    return m_actor->GetPosition() + m_actor->GetNode().Rotation() * Vec3(end(clip->x), end(clip->y), end(clip->z));
}

const CurveData* AnimationCurveData::GetCurveData(const std::string& name) const {
    // The pointer leads into the list, so it must not be kept across AddCurveData or Clear.
    for (const CurveData& data : m_listCurveData)
        if (data.strAnimationName == name) return &data;
    return nullptr;
}
void AnimationCurveData::AddCurveData(CurveData data) {
    if (!GetCurveData(data.strAnimationName)) m_listCurveData.push_back(std::move(data));
}

void CurveData::Describe(engine::TypeBuilder<CurveData>& type) {
    type.Field<&CurveData::strAnimationName>()
        .Field<&CurveData::x>()
        .Field<&CurveData::y>()
        .Field<&CurveData::z>()
        .Field<&CurveData::keyIndex>();
}
void AnimationCurveData::Describe(engine::TypeBuilder<AnimationCurveData>& type) {
    type.Field<&AnimationCurveData::m_listCurveData>();
}

}  // namespace Orvex
