/*
 * Runs a door that is placed from its config row and reports when its trigger is met. FrameStep
 * watches for the main player to come into range and OnConditon takes conditions by name;
 * depending on the trigger type, either or both together raise GE_DOOR_TRIGGER. The event alone
 * doesn't move the door: that takes a call to OnAction, Open or Close, which set the state and
 * show or hide the effect.
 */
#include "client/actors/spawn/CDoorObject.h"

#include "client/actors/HungEffect.h"
#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/MapDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/tools/CommonTools.h"
#include "client/world/PreloadPoolManager.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

void Trigger(CDoorObject& door) {
    EventParameterPtr parameter = EventParameter::Get();
    parameter->objParameter = &door;
    Raise(GE_DOOR_TRIGGER, parameter);
}

}  // namespace

void CDoorObject::Init(int configID) {
    constexpr float halfHeight = 5;
    m_configID = configID;
    m_FillCondition = false;
    ConfigRow row = ConfigDataMgr::Instance().Map().GetDoorConfig(configID);
    m_hasRow = bool(row);
    // Without a row the door keeps its id but gets no effect, place or size.
    if (!m_hasRow) return;
    auto number = [&row](const char* column) { return row.Get<float>(column); };

    Owner().SetName(std::to_string(configID));
    m_Effect = HangEffect(row.Get<std::string>("effect"), GetNode());
    m_state = row.Get<int>("init_type") != 0 ? DoorState::Open : DoorState::Close;
    m_triggerType = static_cast<DoorTrigType>(row.Get<int>("trigger_type"));
    m_doorType = static_cast<DoorActionType>(row.Get<int>("action_type"));
    m_Param = row.Get<std::string>("trigger_param");
    m_Angle = number("angle");

    engine::Node& node = GetNode();
    // The parent comes first, as the local scale and angles set below are relative to it.
    node.SetParent(&CoreEntry::gObjPoolMgr()->ObjectPoolRoot().GetNode(), false);
    const engine::Vec2 place(number("pos_x"), number("pos_y"));
    // The table's y is the world's z, and height is counted from the terrain: pos 30 and 40,
    // ground at 2 and height 1.5 give (30, 3.5, 40).
    node.SetPosition({place.x, CommonTools::GetTerrainHeight(place) + number("height"), place.y});
    node.SetLocalScale({number("scale_x"), number("scale_y"), number("scale_z")});
    node.SetLocalEuler({0, m_Angle, 0});
    // These are half extents, since isInRange compares them with the distance from the middle:
    // size_x 3 covers 6 across.
    m_size = {number("size_x"), halfHeight, number("size_y")};
    m_entry.Begin(false);
}

void CDoorObject::FrameStep() {
    if (m_entry.HasEntered([this] { return isInRange(); })) OnEnter();
}

bool CDoorObject::isInRange() const {
    const CPlayerObject* player = MainPlayer();
    if (!player) return false;
    const Vec3 way = glm::abs(player->GetPosition() - GetNode().Position());
    // The area lies along the world's x and z axes: neither m_Angle nor the difference in height
    // plays a part. Its edge counts as inside.
    return way.x <= m_size.x && way.z <= m_size.z;
}

void CDoorObject::OnEnter() {
    m_entry.isInside = true;
    // For MIX the condition must have been met before the player enters. Other types ignore the
    // entry, apart from noting it above.
    if (m_triggerType == DoorTrigType::Enter || (m_triggerType == DoorTrigType::MIX && m_FillCondition)) Trigger(*this);
}

void CDoorObject::OnConditon(const std::string& param) {
    // The exchange stands last, so a wrong param leaves the flag alone. The first right one sets
    // it and goes on; repeats stop here until Init clears the flag.
    if (m_triggerType == DoorTrigType::Enter || param != m_Param || std::exchange(m_FillCondition, true)) return;
    // A MIX door just remembers the condition; its event follows at the next OnEnter.
    if (m_triggerType == DoorTrigType::Condition) Trigger(*this);
}

void CDoorObject::OnAction() {
    if (m_state == DoorState::Open)
        Close();
    else
        Open();
}

// The effect stands for the closed door, so it is hidden here and shown again by Close; it is
// kept, not taken off.
void CDoorObject::Open() {
    m_state = DoorState::Open;
    if (m_Effect) m_Effect->SetActive(false);
}

void CDoorObject::Close() {
    m_state = DoorState::Close;
    if (m_Effect) m_Effect->SetActive(true);
}

void CDoorObject::Recycle() {
    TakeEffectOff(m_Effect);
    engine::Destroy(Owner());
}

void CDoorObject::Describe(engine::TypeBuilder<CDoorObject>& type) {
    type.Method<&CDoorObject::Init>()
        .Method<&CDoorObject::isInRange>()
        .Method<&CDoorObject::OnEnter>()
        .Method<&CDoorObject::OnExit>()
        .Method<&CDoorObject::Open>()
        .Method<&CDoorObject::Close>()
        .Method<&CDoorObject::OnAction>()
        .Method<&CDoorObject::OnConditon>()
        .Method<&CDoorObject::Recycle>()
        .Property<&CDoorObject::ConfigID>()
        .Property<&CDoorObject::State>()
        .Property<&CDoorObject::DoorType>()
        .Property<&CDoorObject::Anlge>()
        .Property<&CDoorObject::Size>();
}

}  // namespace Orvex
