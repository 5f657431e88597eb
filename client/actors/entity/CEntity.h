#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "client/actors/ActorRef.h"
#include "client/core/ActorType.h"
#include "engine/core/Component.h"
#include "engine/math/Math.h"

namespace engine {
class Collider;
class MeshRenderer;
class SkinnedRenderer;
}  // namespace engine

namespace Orvex {

struct BehitParam;
class EntityShadow;

/// Everything that the client places in a map: an identity, a model out of a pool and how that is shown.
class CEntity : public engine::Component {
public:
    using Vec3 = engine::Vec3;

    /// At the start of each life, by the loader.
    virtual void Init(int resID, int configID, int64_t ServerID, const std::string& strEnterAction, bool isNpc,
                      bool isSimple);
    virtual void UnInit() {}
    virtual void Recover() {}
    virtual void NavigateTo(Vec3) {}
    virtual CActorObject* GetSelTarget() { return nullptr; }
    virtual void DoDamage(int /*hp*/, bool /*bIsMainPlayer*/, const std::shared_ptr<BehitParam>&) {}
    virtual Vec3 GetBoxColliderSize() const { return Vec3(0); }
    virtual engine::Collider* GetCollider() const { return nullptr; }
    virtual float GetColliderRadius() const { return 0; }
    /// Changes nothing: movers read the speed from the attributes, `BaseAttr::Speed`.
    virtual void SetSpeed(float) {}
    /// The renderers alone: the object stays active.
    virtual void HideSelf();
    virtual void ShowSelf();
    virtual void ForceToRevive() {}
    virtual void ForceToRebirth() {}
    /// The end of this life: the model goes back to its pool.
    virtual void RecycleObj();

    /// Onto the ground there.
    void SetPosition(float x, float z);
    void SetPosition(Vec3 position);
    Vec3 GetPosition() const;
    void HideBlobShadow();
    void ShowBlobShadow();
    /// Half transparent, as the player sees a stealthed self.
    void StealthSelf(bool bStealth);
    /// For all skinned renderers. An empty `mat` keeps the shader; a key with "Color" in it takes `val` as 0xRRGGBBAA.
    void SetMaterialShader(const std::string& mat, const std::string& key, float val);
    void SetMaterialColor(const std::string& mat, const std::string& key, engine::Color color);

    int m_resID = 0;       // model
    int m_ConfigID = 0;    // row in its kind's table
    int m_nEntity = 0;     // local id, new in each life
    int64_t serverID = 0;  // 0 for what only this client knows
    ActorType m_ActorType = AT_NONE;
    std::string m_strEnterAction = "default";
    std::map<int, std::string> dicEnterAction;  // for scripts
    bool m_IsSimple = false;                    // the simplified model
    int m_shadowType = 1;                       // 0: none
    /// Where the server's last move effect leads.
    Vec3 m_CurveMovePos{0};
    std::vector<engine::Ref<engine::SkinnedRenderer>> m_allSkinnedMesh;
    std::vector<engine::Ref<engine::MeshRenderer>> m_allMeshRender;
    engine::Ref<EntityShadow> m_blodShadow;

    static void Describe(engine::TypeBuilder<CEntity>& type);
};

}  // namespace Orvex
