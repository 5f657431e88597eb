#pragma once

#include <string>

#include "client/actors/spawn/EntryCheck.h"
#include "engine/core/SceneObject.h"
#include "engine/pool/LifeRef.h"

namespace Orvex {

enum class DoorState : int { Close, Open };
/// What opens or closes a door: the player who enters, a condition that the scripts announce, or the one after the
/// other.
enum class DoorTrigType : int { Enter = 1, Condition, MIX };
/// A door is gone after the first time, or turns each time.
enum class DoorActionType : int { Destroy, Repeate };

/// A door of the map's tables. While it is closed it shows its effect, and DoorObjectMgr blocks the ground under it.
class CDoorObject final : public engine::Component {
public:
    using Vec3 = engine::Vec3;

    /// One without a row stays closed, without extent or effect.
    void Init(int configID);
    /// The door's angle doesn't count here.
    bool isInRange() const;
    void OnEnter();
    void OnExit() { m_entry.isInside = false; }
    void Open();
    void Close();
    /// Opens or closes it.
    void OnAction();
    void OnConditon(const std::string& param);
    void Recycle();

    int ConfigID() const { return m_configID; }
    DoorState State() const { return m_state; }
    DoorActionType DoorType() const { return m_doorType; }
    /// In degrees, about the vertical axis.
    float Anlge() const { return m_Angle; }
    /// Half of its extent before it is turned.
    Vec3 Size() const { return m_size; }
    bool HasRow() const { return m_hasRow; }

    void FrameStep() override;
    static void Describe(engine::TypeBuilder<CDoorObject>& type);

private:
    int m_configID = 0;
    bool m_hasRow = false;
    DoorState m_state = DoorState::Close;
    DoorTrigType m_triggerType{};  // none without a row
    DoorActionType m_doorType = DoorActionType::Destroy;
    float m_Angle = 0;
    Vec3 m_size{0};
    engine::LifeRef<engine::SceneObject> m_Effect;
    std::string m_Param;  // the condition
    bool m_FillCondition = false;
    EntryCheck m_entry;
};

}  // namespace Orvex
