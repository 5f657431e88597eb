/*
 * Declares the robot and the plain values that describe one; its behaviour component does the
 * steering.
 */
#pragma once

#include "client/actors/entity/CActorObject.h"

namespace Orvex {

class RobotBehavior;

// Copied into the robot's attributes by InitAttr. Whoever fills it must set the numbers, since
// health and speed start at 0.
struct RobotAttr {
    std::string name;
    int job = 0, level = 0, gender = 0;
    int64_t curHp = 0, maxHp = 0;
    float speed = 0;
};

/// Looks like a player, and strolls about. The server doesn't know it.
class CRobotPlayer final : public CActorObject {
public:
    void Init(int resID, int configID, int64_t entityID, const std::string& strEnterAction, bool isNpc,
              bool isSimple) override;
    void RecycleObj() override;
    bool IsCanAttack(const CActorObject&) override { return false; }

    void InitAttr(const RobotAttr& attr);

    static void Describe(engine::TypeBuilder<CRobotPlayer>& type);

private:
    engine::Ref<RobotBehavior> mRobotBehavior;
};

}  // namespace Orvex
