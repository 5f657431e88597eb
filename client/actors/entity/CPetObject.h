#pragma once

#include "client/actors/entity/CActorObject.h"
#include "client/config/ConfigRow.h"

namespace Orvex {

/// A hero who follows a player.
class CPetObject final : public CActorObject {
public:
    void Init(int resID, int configID, int64_t entityID, const std::string& strEnterAction, bool isNpc,
              bool isSimple) override;
    void NavigateTo(Vec3 pos) override;
    /// A pet of high quality stays visible.
    void HideSelf() override;
    void ShowSelf() override;
    void ForceToRevive() override {}
    void RecycleObj() override;
    void UpdatePetAttr(const MsgData_sSceneObjHoneYanLevel& attrs) override;
    void UpdateAttr(const std::vector<MsgData_sClientAttr>& attrs) override;
    float GetSpeed() const override { return m_CurSpeed; }
    float GetDeathDuration() const override { return 1; }

    // Before Init, by the loader.
    void SetMaster(CActorObject* master);
    void SetMaster(int64_t ownerID);
    void InitSpeed(float speed);
    ActorAgent* PetAgent() { return PlayerAgent(); }
    /// What walks and fights for the pet: a sleeping one where the model has it, else a new one that begins at once.
    void InitPetAgent();
    /// None without a row.
    ConfigRow PetConfig() const;

    ActorRef m_MasterActor;  // none while the master isn't loaded
    int64_t m_MasterServerID = 0;
    int m_starlevel = 0;

    void FrameStep() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<CPetObject>& type);

private:
    // The speed eases towards that of the attributes.
    float m_CurSpeed = 0;
    bool m_IsLerp = false;
    float m_TimeParam = 0, m_TimeScale = 0;

    void TakePiecesOff();

    engine::LifeRef<engine::SceneObject> m_Effect;  // of its quality
};

}  // namespace Orvex
