/*
 * Changes how an actor's meshes look when it is hit and moves it along the curves of its clips. A
 * flash swaps the material of a single mesh for one that all actors share and later puts the old
 * one back; the other looks change the materials themselves. Curve moves pick a destination,
 * settle it on the ground where needed and hand it to m_animationCurveBase, some under an id by
 * which they can be ended. Falls and hit flights go to components of their own.
 */
#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/AnimationCurveBase.h"
#include "client/actors/states/BehitParam.h"
#include "client/actors/states/BehitState.h"
#include "client/actors/states/GravityMotionBase.h"
#include "client/actors/states/HitFlyMotionBase.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/BaseTool.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/render/Renderer.h"

namespace Orvex {

namespace {

using engine::Color;
using engine::Vec3;
using Meshes = std::vector<engine::Ref<engine::SkinnedRenderer>>;

constexpr Color bright{0.7f, 0.7f, 0.7f, 0.5f};
const engine::PropertyId brightenColor("_fBrightenColor");

/// One for all actors: it shows the texture of whoever flashed last.
engine::WorldValue<engine::AssetPtr<engine::Material>> cacheBehitBrightenMaterial;

template <class Change>
void ForEachMaterial(const Meshes& meshes, Change change) {
    // Meshes and materials that are null are skipped, so callers can pass the list as it is.
    for (const auto& mesh : meshes)
        if (mesh)
            for (const auto& material : mesh->OwnMaterials())
                if (material) change(*material);
}

/// Null, after a line in the log, for a name that no shader has.
engine::AssetPtr<engine::Shader> KnownShader(const std::string& path) {
    auto shader = engine::Shader::Find(path);
    if (!shader) LogMgr::Log("can't find shader: {0}", path);
    return shader;
}

/// The ground point where the ground drops away.
Vec3 OnGround(Vec3 place) {
    // A zero vector stands for no ground found, and the place is then returned unchanged.
    const Vec3 ground = BaseTool::IsGroundDown(place) ? BaseTool::GetGroundPoint(place) : Vec3(0);
    return ground == Vec3(0) ? place : ground;
}

}  // namespace

// Made at first use and shared from then on, so a change to it shows on every actor that is
// flashing.
std::shared_ptr<engine::Material> CActorObject::BehitBrightenMaterial() {
    engine::AssetPtr<engine::Material>& material = cacheBehitBrightenMaterial;
    if (!material) {
        material = engine::Material::Make("TolvMobile/Character");
        material->SetColor(brightenColor, bright);
    }
    return material;
}

void CActorObject::SetBrightenShader() {
    // Works for actors with exactly one mesh. The flag matters: a second call during a flash would
    // save the flash itself as mDefaultMaterial, and the actor would never get its own look back.
    if (m_allSkinnedMesh.size() != 1 || !m_allSkinnedMesh[0] || mIsBehitBrighten) return;
    mIsBehitBrighten = true;
    engine::SkinnedRenderer& mesh = *m_allSkinnedMesh[0];
    mDefaultMaterial = mesh.GetMaterial();
    const auto flash = BehitBrightenMaterial();
    // The shared material borrows this actor's texture, so that the flash still looks like the
    // actor.
    if (mDefaultMaterial) flash->SetMainTexture(mDefaultMaterial->MainTexture());
    mesh.SetMaterial(flash);
}

void CActorObject::CancelBrightenShader() {
    if (m_allSkinnedMesh.size() != 1 || !m_allSkinnedMesh[0] || !mIsBehitBrighten) return;
    mIsBehitBrighten = false;
    // Who got other clothes meanwhile keeps them.
    engine::SkinnedRenderer& mesh = *m_allSkinnedMesh[0];
    // Reads the cache directly, because asking BehitBrightenMaterial() could create a material
    // just for the comparison.
    const engine::AssetPtr<engine::Material>& flash = cacheBehitBrightenMaterial;
    if (mesh.GetMaterial() == flash) mesh.SetMaterial(mDefaultMaterial);
    // Lets go of the saved material in either case, so that old clothes are not kept alive.
    mDefaultMaterial = nullptr;
}

void CActorObject::SetBrightenColor() {
    ForEachMaterial(m_allSkinnedMesh, [](engine::Material& material) { material.SetColor(brightenColor, bright); });
}
void CActorObject::CancleBrightenColor() {
    ForEachMaterial(m_allSkinnedMesh,
                    [](engine::Material& material) { material.SetColor("fRimLightRampColor", Color{0, 0, 0, 0.5f}); });
    const engine::AssetPtr<engine::Material>& flash = cacheBehitBrightenMaterial;
    if (flash) flash->SetFloat("fRimLightScale", 1);
}

// The shader is looked up first: an unknown name gives false and leaves the materials alone. The
// main color is set to white along with the shader.
bool CActorObject::ChangeShader(const std::string& shaderPath) {
    auto shader = KnownShader(shaderPath);
    if (!shader) return false;
    ForEachMaterial(m_allSkinnedMesh, [&](engine::Material& material) {
        material.SetShader(shader);
        material.SetColor(Color{1, 1, 1, 1});
    });
    return true;
}

bool CActorObject::AddShader(const std::string& shaderPath) {
    auto shader = KnownShader(shaderPath);
    if (!shader) return false;
    for (const auto& mesh : m_allSkinnedMesh) {
        auto first = mesh ? mesh->OwnMaterial() : nullptr;
        if (!first) continue;
        // The shader goes to a mesh's first material, and only where there are at least two; a
        // mesh with one keeps its shader and just gets the reddish tint.
        if (mesh->Materials().size() >= 2) first->SetShader(shader);
        first->SetColor(Color{1, 0.3f, 0.3f, 1});
    }
    return true;
}

bool CActorObject::RemoveShader(const std::string& shaderPath) {
    if (!KnownShader(shaderPath)) return false;
    for (const auto& mesh : m_allSkinnedMesh)
        if (auto first = mesh && mesh->Materials().size() >= 2 ? mesh->OwnMaterial() : nullptr)
            first->SetShader(nullptr);
    return true;
}
void CActorObject::RemoveShader() { RemoveShader("Vorn/VNContour"); }

void CActorObject::UseCurveData1(const std::string& strClipName, float hitBackDistance, bool bHitBack) {
    if (!m_animationCurveBase) return;
    // Backwards from the actor's own facing, unless it is being hit and the attacker is known:
    // then it moves the way the attacker faces. With a distance of 2, an attacker facing +z sends
    // it 2 along +z.
    Vec3 way = -GetNode().Forward();
    // The attacker is asked for only while the hit state is running, so one from an earlier hit
    // has no say.
    auto* behit = curActorState() == AS_BEHIT ? State<BehitState>() : nullptr;
    if (CActorObject* attacker = behit ? behit->AttackerActor() : nullptr) way = attacker->GetNode().Forward();
    m_animationCurveBase->MoveToPos(strClipName, OnGround(GetPosition() + way * hitBackDistance), bHitBack);
}

// Moves backwards along the clip's curve and returns the id of the move for
// ExitAnimationCurveMove, or -1 if none was started.
int CActorObject::UseCurveData2(const std::string& strClipName, float hitBackDistance, const CurveMoveParam* param) {
    if (!m_canCurveMove || !m_animationCurveBase) return -1;
    const Vec3 destination = OnGround(GetPosition() - GetNode().Forward() * hitBackDistance);
    // The counter goes up before the move starts, so each move gets a new id and the value
    // returned is the one StartMove received.
    m_animationCurveBase->StartMove(strClipName, destination, param, ++m_useCurveMoveUUID);
    return m_useCurveMoveUUID;
}

int CActorObject::UseCurveData3(const std::string& strClipName, Vec3 dstPos, const CurveMoveParam* param) {
    if (!m_canCurveMove || !m_animationCurveBase) return -1;
    // A zero destination asks for the end point of the clip's own curve. If the clip has none
    // either, no move starts and the counter stays.
    if (dstPos == Vec3(0)) {
        const Vec3 end = m_animationCurveBase->GetCurveMoveEndPosition(strClipName);
        if (end == Vec3(0)) return -1;
        const Vec3 ground = BaseTool::GetGroundPoint(end);
        // The end point is kept as it is where no ground is found below it.
        dstPos = ground == Vec3(0) ? end : ground;
    }
    m_animationCurveBase->StartMove(strClipName, dstPos, param, ++m_useCurveMoveUUID);
    return m_useCurveMoveUUID;
}

// Gives no id and doesn't look at m_canCurveMove, so it also runs after CanotCurveMove.
void CActorObject::UseCurveData(const std::string& strClipName, Vec3 dstPos) {
    if (m_animationCurveBase) m_animationCurveBase->MoveToPos(strClipName, dstPos, false);
}
// Passes on the id, which names the move to end; the form without one names none.
void CActorObject::ExitAnimationCurveMove(int uuid) {
    if (m_animationCurveBase) m_animationCurveBase->SetExit(uuid);
}
void CActorObject::ExitAnimationCurveMove() {
    if (m_animationCurveBase) m_animationCurveBase->SetExit();
}

// The distance from where the actor stands now to the curve's end, so it changes as the actor
// moves. A clip without a curve logs an error and gives 0.
float CActorObject::GetAnimationCurveLength(const std::string& strClipName) const {
    const Vec3 end = m_animationCurveBase ? m_animationCurveBase->GetCurveMoveEndPosition(strClipName) : Vec3(0);
    if (end != Vec3(0)) return glm::distance(GetPosition(), end);
    LogMgr::LogError("UseCurveData() error!");
    return 0;
}

// Ends the latest numbered move and then bars new ones: UseCurveData2 and UseCurveData3 return -1
// from here on.
void CActorObject::CanotCurveMove() {
    ExitAnimationCurveMove(m_useCurveMoveUUID);
    m_canCurveMove = false;
}

void CActorObject::DobehitedFly(float time, float distance, CActorObject* attacker) {
    // The component is added at the first flight and kept for later ones.
    if (!mHitFlyCurveBase) mHitFlyCurveBase = Owner().GetOrAdd<HitFlyMotionBase>();
    mHitFlyCurveBase->StartMove(time, distance, attacker);
}
void CActorObject::FallDown() {
    if (m_gravityMotionBase) m_gravityMotionBase->StartHitToSky(0.1f, 270);
}
float CActorObject::GetBehaviorDeltaTime() { return engine::World::Current().time.delta; }

// Names with two forms need engine::Overload to say which one is meant, since the bare member
// pointer would be ambiguous.
void CActorObject::DescribeEffects(engine::TypeBuilder<CActorObject>& type) {
    type.Method<&CActorObject::SetBrightenShader>()
        .Method<&CActorObject::CancelBrightenShader>()
        .Method<&CActorObject::SetBrightenColor>()
        .Method<&CActorObject::CancleBrightenColor>()
        .Method<&CActorObject::ChangeShader>()
        .Method<&CActorObject::AddShader>()
        .Method<engine::Overload<const std::string&>(&CActorObject::RemoveShader)>()
        .Method<engine::Overload<>(&CActorObject::RemoveShader)>()
        .Method<&CActorObject::UseCurveData>()
        .Method<&CActorObject::UseCurveData1>()
        .Method<&CActorObject::UseCurveData2>()
        .Method<&CActorObject::UseCurveData3>()
        .Method<engine::Overload<int>(&CActorObject::ExitAnimationCurveMove)>()
        .Method<engine::Overload<>(&CActorObject::ExitAnimationCurveMove)>()
        .Method<&CActorObject::GetAnimationCurveLength>()
        .Method<&CActorObject::CanCurveMove>()
        .Method<&CActorObject::CanotCurveMove>()
        .Method<&CActorObject::IsCanCurveMove>()
        .Method<&CActorObject::DobehitedFly>()
        .Method<&CActorObject::FallDown>()
        .Method<&CActorObject::GetBehaviorDeltaTime>()
        .Property<&CActorObject::BehitBrightenMaterial>()
        .Property<&CActorObject::m_IgnoredGravityMotion>("IgnoredGravityMotion");
}

}  // namespace Orvex
