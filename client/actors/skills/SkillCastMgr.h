#pragma once

#include <unordered_map>

#include "client/actors/entity/ActorRecords.h"
#include "client/config/ConfigRow.h"
#include "client/core/ModuleMgr.h"

namespace Orvex {

class CPlayerObject;
class EventParameter;
enum GameEvent : int;

/// The cool-down of one skill. Lengths are milliseconds, times those of the game.
struct SkillCDData {
    int iCDCoolTime = 0;
    bool bInCDCoolState = false;  // has ever cooled down
    double fBeginTime = 0;        // by the server
    double fClientBegin = 0;      // from the request until the server's answer; 0: none
};

/// The gate for the local player's skills, and the book of their cool-downs that it goes by. Each actor keeps a book of
/// its own for the scripts: entity/ActorCoolDowns.cpp.
class SkillCastMgr final : public IModuleBase {
public:
    /// Announces the request, unless the skill cools down.
    void CastSkill(int skillId);

    /// Also true without a local player.
    bool InCDCoolState(int skillId) const;
    bool IsInCoolDownTime(int skillID) const;
    bool InCDClientCoolState(int skillID) const;
    bool IsInShareCDTime(int nSkillID) const;
    float QuerySkillCDOverTime(int skillID) const;
    float QueryShareCDOverTime(int skillID) const;
    int GetSkillCDTime(int skillId) const;
    double GetSkillCDBegin(int skillId) const;
    int GetShareSkillCDTime(int skillID) const;
    double GetShareSkillCDBegin(int skillId) const;
    /// Null for a skill that never cooled down.
    const SkillCDData* GetSkillCDData(int skillId) const;
    static int GetGroup_cd_idBySkillID(int skillId);
    /// For scripts: the row in its table. Empty for none.
    static ConfigRow GetCurSkillDesc(int skillID);

    /// The cast request is on its way.
    void UpdateClientCDTime(int skillId);
    void OnMagicCastSkilll(GameEvent ge, EventParameter* param);
    void OnMagicCollDown(GameEvent ge, EventParameter* parameter);
    void OnSkillCDList(GameEvent ge, EventParameter* param);
    void SetShareCoolDownTime(int skillID, int GroupId, int GroupCD);
    void UpdateCD() { UpdateShareCDOverTime(); }
    void UpdateShareCDOverTime();
    /// Tells the buttons of every skill that ever cooled down.
    void UpdateSkillCD();
    void OnCleanupUserData(GameEvent ge, EventParameter* parameter);

    /// Unless the skill cools down.
    void ShowSkillScope(int skillId);
    void HideSkillScope(int skillId);
    bool SetBtnSkillID(int nEntityID, int btnIndex, int skillID);
    void PressButton(int buttonIndex);
    void PressingButton(int buttonIndex) { ProcessButton(buttonIndex, true); }
    void PressedButton(int buttonIndex) { ProcessButton(buttonIndex, false); }
    void SetPressButtonHandled(bool handled) { m_PressButtonHandle = handled; }
    bool IsPressButtonHandled() const { return m_PressButtonHandle; }

    bool LoadSrv(IModuleBaseMgr& registry) override;
    void InitializeSrv() override;
    /// While a map is played.
    void Enable();
    void Disable();
    static void Describe(engine::TypeBuilder<SkillCastMgr>& type);

private:
    static void ProcessButton(int buttonIndex, bool pressed);

    std::unordered_map<int, SkillCDData> m_skillCDCoolDict;  // by skill
    std::unordered_map<int, ShareCDData> m_SkillShareCDMap;  // by group
    int gameStartCount = 0;
    bool m_PressButtonHandle = false;
};

}  // namespace Orvex
