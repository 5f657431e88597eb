/*
 * Turns the XML rows of the skill documents into display records. A skill row is read in three
 * passes, and each element goes to a reader that creates a cell, puts it into the list of its
 * stage and then fills it in. Attributes a record can't do without are fetched with Need, while
 * Take and TakeFlag leave the default of the record in place when an attribute is missing. The
 * skill under construction is the state the readers share, and some of them also set its own
 * fields. The smaller rules and hit reactions are read without cells.
 */
#include "client/config/SkillDisplayReader.h"

#include <unordered_map>

#include "client/config/XmlValues.h"

namespace Orvex {

using engine::XmlNode;

namespace {

constexpr const char* circleWarning = "Effect/skill/remain/fx_yujing_yuan";
constexpr const char* sectorWarning = "Effect/skill/remain/fx_yujing_shanxing";
constexpr const char* rectangleWarning = "Effect/skill/remain/fx_yujing_changfang";

// The exact comparison works because a float holds 360 exactly. An angle of 359.5 still gets the
// sector.
const char* FunWarning(const FunDamageNode& shape) { return shape.angle == 360 ? circleWarning : sectorWarning; }

// Writes all four floats, so nothing of an earlier shape in the union survives; the offsets go
// back to 0 unless this element has its own. Both required numbers are read before the assignment,
// so if one fails the old shape stays whole.
void Read(const XmlNode& element, FunDamageNode& shape) {
    shape = {Need<float>(element, "angle"), Need<float>(element, "radius"), 0, 0};
    Take(element, "offDistance", shape.offDistance);
    Take(element, "offDistanceX", shape.offDistanceX);
}

void Read(const XmlNode& element, RectDamageNode& shape) {
    shape = {Need<float>(element, "width"), Need<float>(element, "length"), 0, 0};
    Take(element, "offDistance", shape.offDistance);
    Take(element, "offDistanceX", shape.offDistanceX);
}

// The shake goes back to the caller to be hung on its cell and joins no stage list. Blur is left
// to the caller, as only damage has it.
std::shared_ptr<CameraShakeCellDesc> ReadCameraShake(const XmlNode& element) {
    auto shake = std::make_shared<CameraShakeCellDesc>();
    shake->prefabPath = element.Attribute("prefabPath");
    TakeFlag(element, "activeWhenHit", shake->activeWhenHit);
    return shake;
}

/// A new cell in the stage that its element names; a stage that isn't one keeps it out of both.
template <class Cell>
std::shared_ptr<Cell> Place(const XmlNode& element, SkillClassDisplayDesc& skill) {
    // The list and the caller share this one object, so a reader may go on filling the cell after
    // it is listed. If a later read throws, the unfinished skill is dropped with all its cells.
    auto cell = std::make_shared<Cell>();
    cell->prefabPath = element.Attribute("prefabPath");
    Take(element, "stage", cell->stage);
    // Without the attribute the stage is still 1, so the cell is cast. With stage 2, say, neither
    // test holds: the caller fills the cell, but it is gone once the caller lets go of it.
    if (cell->stage == 1) skill.castStageDataList.push_back(cell);
    if (cell->stage == 0) skill.prepareStageDataList.push_back(cell);
    return cell;
}

// Handles one child of a damage element and is called for each in document order. The type of the
// cell must be set before, since it decides which shape is accepted, and a sector or circle must
// come before its warning, because the choice of effect needs the angle.
void ReadDamagePart(const XmlNode& part, OneDamageInfo& cell) {
    std::string name = part.Name();
    if (name == "repeate") {
        cell.isRepeatedly = IsTrue(part);
        cell.damageDiff = Need<float>(part, "diff");
        cell.keepTime = Need<int>(part, "keep");
    } else if (name == "fun") {
        // A shape that doesn't fit the type is skipped, so the union holds what `type` says.
        if (cell.type == DTID_FUN) Read(part, cell.damageNode.funDamage);
    } else if (name == "rect") {
        if (cell.type == DTID_RECT) Read(part, cell.damageNode.rectDamage);
    } else if (name == "skillWeight") {
        cell.resetSkillWeight = Need<int>(part, "resetValue");
    } else if (name == "notUseCurveMove") {
        // Or-ing means that a later element can't take back an earlier true.
        cell.isNotUseCurveMove |= IsTrue(part);
    } else if (name == "frameStop") {
        cell.frameStopDesc = std::make_shared<FrameStopCellDesc>();
        cell.frameStopDesc->prefabPath = part.Attribute("prefabPath");
        cell.frameStopDesc->frameStopTime = Need<float>(part, "time");
    } else if (name == "cameraShake") {
        cell.cameraShakeDesc = ReadCameraShake(part);
        Take(part, "blurtime", cell.cameraShakeDesc->fBlurTime);
        // Derived, not read: a blurtime of 0.3 switches the blur on, while a missing one leaves 0
        // and so no blur.
        cell.cameraShakeDesc->bBlur = cell.cameraShakeDesc->fBlurTime > 0;
    } else if (name == "dizzyState") {
        cell.dizzyParamDesc = DizzyParamDesc{Need<float>(part, "keepTime")};
    } else if (name == "warning" && IsTrue(part)) {
        if (cell.type == DTID_RECT) cell.efxWarning = rectangleWarning;
        if (cell.type == DTID_FUN) cell.efxWarning = FunWarning(cell.damageNode.funDamage);
    }
}

// The attributes come first because the children are read according to the type.
void ReadDamage(const XmlNode& element, SkillClassDisplayDesc& skill) {
    auto cell = Place<OneDamageInfo>(element, skill);
    // With a number other than 1 or 2, neither shape nor warning is taken and damageNode stays at
    // zero.
    cell->type = static_cast<DamageTypeID>(Need<int>(element, "type"));
    cell->hitTime = Need<float>(element, "hitTime");
    TakeFlag(element, "bUseRemain", cell->m_bUseRemain);
    for (const XmlNode& part : element.Children()) ReadDamagePart(part, *cell);
}

// The lambda treats a missing or blank attribute as absent and gives the fallback; other text goes
// to Need. So blurStart=" " yields -1.
void ReadCameraZoom(const XmlNode& element, SkillClassDisplayDesc& skill) {
    auto numberOr = [&](const char* name, float otherwise) {
        return Trimmed(element.Attribute(name)).empty() ? otherwise : Need<float>(element, name);
    };
    // Made without Place, as a zoom always belongs to the cast stage; a stage attribute on it is
    // not looked at.
    auto cell = std::make_shared<CameraZoomCellDesc>();
    cell->prefabPath = element.Attribute("prefabPath");
    cell->playTime = Need<float>(element, "playTime");
    cell->distance = Need<float>(element, "distance");
    cell->blurStart = numberOr("blurStart", -1);
    cell->blurDuration = numberOr("blurDuration", 0);
    skill.castStageDataList.push_back(std::move(cell));
}

// Fills two records: the cell for the stage list, with effect and target flags, and a reduced one
// that the skill points to directly. With several such elements each gets a cell, but the skill
// keeps the record of the last.
void ReadMoveAttack(const XmlNode& element, SkillClassDisplayDesc& skill) {
    auto cell = Place<MovePosAttackDesc>(element, skill);
    cell->moveDistance = Need<float>(element, "moveDistance");
    // The skill itself keeps the plain way.
    skill.movePosAttackDesc = std::make_shared<MovePosAttackDesc>();
    // Only the path, the distance and the reset are set on this record. Its two target flags stay
    // false even where the cell has them true, so ask the cell for those.
    skill.movePosAttackDesc->prefabPath = cell->prefabPath;
    skill.movePosAttackDesc->moveDistance = cell->moveDistance;
    for (const XmlNode& part : element.Children()) {
        std::string name = part.Name();
        if (name == "efx") cell->efxPrefab = part.Attribute("prefab");
        if (name == "isCarryOffTarget") cell->isCarryOffTarget |= IsTrue(part);
        if (name == "isStopForTarget") cell->isStopForTarget |= IsTrue(part);
        // Creates a list that is present but empty; its presence is the signal that the reset was
        // asked for.
        if (name == "resetDistance") skill.movePosAttackDesc->resetAimActorTypeList.emplace();
    }
}

void ReadFireFlyAttack(const XmlNode& element, SkillClassDisplayDesc& skill) {
    auto cell = Place<FireFlyAttackDesc>(element, skill);
    cell->flySpeed = Need<float>(element, "flySpeed");
    cell->flyTime = Need<float>(element, "flyTime");
    cell->fireTime = Need<float>(element, "fireTime");
    // The skill takes over the distance as well, so that it can be asked for without searching the
    // cells. A later flying attack overwrites it.
    cell->neerDistance = skill.neerDistance = Need<float>(element, "neerDistance");
    cell->firePos = element.Attribute("firePosObj");
    // Required, and a number rather than an optional flag: anything but 0 is true.
    cell->bThroughFlag = Need<int>(element, "bThroughFlag") != 0;
    TakeFlag(element, "bOnGound", cell->bOnGound);
    Take(element, "projectile", cell->projectile);
    Take(element, "TanTanLeDis", cell->TanTanLeDis);
    Take(element, "TanTanLeCount", cell->TanTanLeCount);
    Take(element, "dizzyTime", cell->dizzyTime);
    Take(element, "displayWidth", cell->displayWidth);
    Take(element, "displayLength", cell->displayLength);
    for (const XmlNode& part : element.Children()) {
        if (part.Name() == "cameraShake") cell->cameraShakeDesc = ReadCameraShake(part);
        // Everything below belongs to the bullet child. Without one bulletNum stays 0 and
        // bulletPrefab empty.
        if (part.Name() != "bullet") continue;
        cell->bulletNum = Need<int>(part, "num");
        cell->fAngle = Need<float>(part, "angle");
        cell->bulletPrefab = part.Attribute("prefab");
        TakeFlag(part, "bTakeAwayTarget", cell->bTakeAwayTarget);
        TakeFlag(part, "disappearWhenTouchWall", cell->disappearWhenTouchWall);
        TakeFlag(part, "bCanNotMoveWhenTakenAway", cell->bCanNotMoveWhenTakenAway);
        TakeFlag(part, "bEndTheSkillWhenDisappear", cell->bEndTheSkillWhenDisappear);
        TakeFlag(part, "bTraceTarget", cell->bTraceTarget);
        // These two are attributes of the attack element, not of the bullet.
        TakeFlag(element, "bAttachToSkill", cell->bAttachToSkill);
        TakeFlag(element, "bAttackMoreThanOnce", cell->bAttackMoreThanOnce);
    }
}

// The time is optional and stays 0 without its child; if the child is repeated, the last one
// counts.
void ReadColliderDamage(const XmlNode& element, SkillClassDisplayDesc& skill) {
    auto cell = Place<CollideDamageDesc>(element, skill);
    for (const XmlNode& part : element.FindAll("endCarryOffTargetTime"))
        cell->endCarryOffTargetTime = Need<float>(part, "value");
}

// Each curve becomes one entry, in document order.
void ReadCurveDamage(const XmlNode& element, SkillClassDisplayDesc& skill) {
    auto cell = Place<CurveDamageCellDesc>(element, skill);
    for (const XmlNode& part : element.FindAll("curve")) {
        // The three values that aren't listed start at 0 and stay so for a curve without a
        // damageCell.
        OneCurveDamageInfo curve{Need<float>(part, "offsetAngle"), Need<float>(part, "length")};
        // A curve has room for a single hit, so with two damageCell elements the second replaces
        // the first.
        for (const XmlNode& hit : part.FindAll("damageCell")) {
            curve.hitTime = Need<float>(hit, "hitTime");
            curve.damageWidth = Need<float>(hit, "width");
            curve.damageLength = Need<float>(hit, "length");
        }
        cell->curveDamageInfoList.push_back(curve);
    }
}

void ReadImmune(const XmlNode& element, SkillClassDisplayDesc& skill) {
    auto cell = Place<ImmuneCellDesc>(element, skill);
    cell->startTime = Need<float>(element, "startTime");
    cell->keepTime = Need<float>(element, "keepTime");
}

// The hit points are required, the two children optional. The last behitAction wins, while one UI
// element marked as used is enough to set isUsedUI.
void ReadAttackBreak(const XmlNode& element, SkillClassDisplayDesc& skill) {
    auto cell = Place<BreakPrepareDesc>(element, skill);
    cell->breakDamageHP = Need<int>(element, "breakDamageHP");
    for (const XmlNode& part : element.Children()) {
        if (part.Name() == "behitAction") cell->behitAction = part.Attribute("action");
        if (part.Name() == "UI") cell->isUsedUI |= IsTrue(part, "used");
    }
}

// Sets a property of the skill and makes no cell. emplace starts afresh, so a second element
// replaces the first entirely. keepTime is required even when the stage isn't open.
void ReadPrepareStage(const XmlNode& element, SkillClassDisplayDesc& skill) {
    PrepareStage& stage = skill.prepareStage.emplace();
    stage.open = IsTrue(element, "open");
    stage.keepTime = Need<float>(element, "keepTime");
    for (const XmlNode& part : element.FindAll("isLookAtTarget")) stage.isLookAtTarget |= IsTrue(part);
}

void ReadBossDeathFromSky(const XmlNode& element, SkillClassDisplayDesc& skill) {
    auto cell = Place<BossDeathFromSkyDesc>(element, skill);
    cell->riseTime = Need<float>(element, "riseTime");
    cell->prepareDownTime = Need<float>(element, "prepareDownTime");
    cell->downTime = Need<float>(element, "downTime");
    cell->efxPrefab = element.Attribute("efxPrefab");
}

// Unlike damage, an action has no type attribute: the child that describes the shape sets it.
// Without such a child the type stays 0 and there is no warning effect.
void ReadAction(const XmlNode& element, SkillClassDisplayDesc& skill) {
    auto cell = Place<ActionCellDesc>(element, skill);
    cell->name = element.Attribute("name");
    Take(element, "playTime", cell->playTime);
    Take(element, "delayTime", cell->delayTime);
    TakeFlag(element, "shouldAttachToOwner", cell->shouldAttachToOwner);
    for (const XmlNode& part : element.Children()) {
        std::string name = part.Name();
        if (name == "efx") cell->efx = part.Attribute("value");
        if (name == "setStartTime") cell->setStartTime = Need<float>(part, "value");
        if (name == "speed") cell->speed = Need<float>(part, "value");
        if (name == "sound1") cell->sound1 = Need<int>(part, "value");
        if (name == "sound2") cell->sound2 = Need<int>(part, "value");
        if (name == "fun") {
            // The shape must be read before FunWarning looks at its angle. Shape, type and warning
            // are set together, so if both kinds of shape occur the later one wins in all three.
            Read(part, cell->damageNode.funDamage);
            cell->type = DTID_FUN;
            cell->efxWarning = FunWarning(cell->damageNode.funDamage);
        }
        if (name == "rect") {
            Read(part, cell->damageNode.rectDamage);
            cell->type = DTID_RECT;
            cell->efxWarning = rectangleWarning;
        }
    }
}

// One cell describes one kind of creature. Several npc elements write to the same cell, and what a
// later one omits stays: after count 3, an npc without a count leaves 3.
void ReadSummon(const XmlNode& element, SkillClassDisplayDesc& skill) {
    auto cell = Place<SummonCellDesc>(element, skill);
    Take(element, "posType", cell->npcPosType);
    for (const XmlNode& npc : element.FindAll("npc")) {
        Take(npc, "npcID", cell->npcID);
        Take(npc, "count", cell->npcCount);
        Take(npc, "dis", cell->npcDis);
        Take(npc, "killBefore", cell->killBefore);
        Take(npc, "buffID", cell->buffID);
        Take(npc, "lifeTime", cell->lifeTime);
        TakeWord(npc, "deadthToKill", cell->deadthToKill);
        Take(npc, "summonType", cell->summonType);
        TakeWord(npc, "followMe", cell->followMe);
    }
}

// Fills one cell with its settings, the points of its path and its rotations. The points and
// rotations keep document order.
void ReadPosition(const XmlNode& element, SkillClassDisplayDesc& skill) {
    auto cell = Place<PositionCellDesc>(element, skill);
    TakeFlag(element, "attachToActor", cell->AttachToActor);
    TakeFlag(element, "syncRotation", cell->SyncRotation);
    TakeFlag(element, "syncOwnerPosition", cell->SyncOwnerPosition);
    TakeFlag(element, "lookAtActor", cell->LookAtActor);
    Take(element, "behaviorSkillId", cell->BehaviorSkillId);
    Take(element, "speed", cell->Speed);
    Take(element, "delayMovingTime", cell->DelayMovingTime);
    Take(element, "attachOffsetX", cell->AttachOffset.x);
    Take(element, "attachOffsetY", cell->AttachOffset.y);
    Take(element, "attachOffsetZ", cell->AttachOffset.z);
    for (const XmlNode& part : element.FindAll("point")) {
        // The reference is valid only until the next emplace_back, which may move the vector's
        // storage, so it must not be kept beyond this round.
        PointDesc& point = cell->PointList.emplace_back();
        Take(part, "x", point.Point.x);
        Take(part, "y", point.Point.y);
        Take(part, "z", point.Point.z);
        TakeFlag(part, "backToActor", point.BackToActor);
        TakeFlag(part, "endSkill", point.EndSkill);
        TakeFlag(part, "skipWhenTouch", point.SkipWhenTouch);
    }
    for (const XmlNode& part : element.FindAll("rotation")) {
        RotationDesc& rotation = cell->RotationList.emplace_back();
        Take(part, "speed", rotation.Speed);
        Take(part, "beginRadius", rotation.BeginRadius);
        Take(part, "endRadius", rotation.EndRadius);
        Take(part, "duration", rotation.Duration);
    }
}

// A whole number in the file.
void TakeWhole(const XmlNode& element, const char* name, float& value) {
    // Reads into an int first and touches the float only if that succeeded. A radius of "12"
    // becomes 12.0, and a missing one leaves the cell's default, such as 10.
    if (int number = 0; Take(element, name, number)) value = static_cast<float>(number);
}

void ReadBuffFactory(const XmlNode& element, SkillClassDisplayDesc& skill) {
    auto cell = Place<BuffFactoryCellDesc>(element, skill);
    TakeWhole(element, "radius", cell->Radius);
    Take(element, "delay", cell->Delay);
}

// Every attribute is optional: an element without any gives radius 10, speed 10, delay 0, one
// second and IsAoe true.
void ReadForceFactory(const XmlNode& element, SkillClassDisplayDesc& skill) {
    auto cell = Place<ForceFactoryCellDesc>(element, skill);
    TakeWhole(element, "radius", cell->Radius);
    TakeWhole(element, "speed", cell->Speed);
    Take(element, "delay", cell->Delay);
    Take(element, "lastTime", cell->LastTime);
    TakeFlag(element, "isAoe", cell->IsAoe);
}

// Sub-skills keep document order. They are stored by id and not resolved here, so an unknown id
// goes unnoticed at this point.
void ReadComposited(const XmlNode& element, SkillClassDisplayDesc& skill) {
    auto cell = Place<CompositedSkillCellDesc>(element, skill);
    for (const XmlNode& part : element.FindAll("subSkillDesc")) {
        SubSkillDesc& sub = cell->SkillList.emplace_back();
        Take(part, "skillId", sub.SkillId);
        Take(part, "delayTime", sub.DelayTime);
    }
}

void ReadStealth(const XmlNode& element, SkillClassDisplayDesc& skill) {
    auto cell = Place<StealthCellDesc>(element, skill);
    // These two forgive anything.
    cell->startTime = ParseNumber<float>(element.Attribute("disappearTime")).value_or(0);
    // Missing or unreadable text gives 0 here instead of an exception, so a bad duration doesn't
    // cost the whole skill.
    cell->durationTime = ParseNumber<float>(element.Attribute("duration")).value_or(0);
}

using CellReader = void (*)(const XmlNode&, SkillClassDisplayDesc&);

// Maps the name of an element to its reader. The table is built on the first call and shared
// afterwards. damage and cameraZoom are left out on purpose: they have passes of their own, and an
// entry here would read them twice. A new kind of cell needs a reader and a line in this table.
const std::unordered_map<std::string, CellReader>& OtherCells() {
    static const std::unordered_map<std::string, CellReader> readers{
        {"moveAttack", ReadMoveAttack},
        {"fireFlyAttack", ReadFireFlyAttack},
        {"colliderDamage", ReadColliderDamage},
        {"curveDamage", ReadCurveDamage},
        {"immune", ReadImmune},
        {"attackBreak", ReadAttackBreak},
        {"prepareStage", ReadPrepareStage},
        {"bossDeathFromSky", ReadBossDeathFromSky},
        {"actionCell", ReadAction},
        {"summonCell", ReadSummon},
        {"positionCell", ReadPosition},
        {"buffFactoryCell", ReadBuffFactory},
        {"forceFactoryCell", ReadForceFactory},
        {"compositedSkillCell", ReadComposited},
        {"stealthCell", ReadStealth},
    };
    return readers;
}

}  // namespace

// Walks the row three times so that the order of the cells doesn't depend on how damage and camera
// elements are mixed with others. A document with actionCell, damage, cameraZoom gives the cast
// list damage, zoom, action. If a reader throws, no partial skill gets out.
std::shared_ptr<const SkillClassDisplayDesc> ReadSkillClassDisplay(const XmlNode& row) {
    auto skill = std::make_shared<SkillClassDisplayDesc>();
    skill->skillID = Need<int>(row, "skillID");
    skill->prefabPath = row.Attribute("prefabPath");
    // The cells of a stage start in this order: all damage, then the camera, then the rest as it stands.
    for (const XmlNode& cell : row.FindAll("damage")) ReadDamage(cell, *skill);
    for (const XmlNode& cell : row.FindAll("cameraZoom")) ReadCameraZoom(cell, *skill);
    // Elements without a reader are passed over, including the damage and camera elements already
    // handled.
    for (const XmlNode& cell : row.Children())
        if (auto reader = OtherCells().find(cell.Name()); reader != OtherCells().end()) reader->second(cell, *skill);
    return skill;
}

// The three ids are required, the action child is not; without one the times stay 0 and isOrder
// false. Where several actions set the same value, the last one wins.
ComposeSkillDesc ReadComposeSkill(const XmlNode& row) {
    ComposeSkillDesc rule;
    rule.srcSkillID = Need<int>(row, "srcSkillID");
    rule.dstSkillID = Need<int>(row, "dstSkillID");
    rule.composeSkillID = Need<int>(row, "composeSkillID");
    for (const XmlNode& action : row.FindAll("action")) {
        rule.changeTime = Need<float>(action, "changeTime");
        // The check makes startTime optional, while text that is there must still be a number.
        if (!action.Attribute("startTime").empty()) rule.startTime = Need<float>(action, "startTime");
        Take(action, "ratio", rule.ratio);
        // Take reports whether it found a value, so order="0" sets isOrder though the number
        // itself doesn't change.
        rule.isOrder |= Take(action, "order", rule.order);
        Take(action, "defaultOrder", rule.defaultorder);
    }
    return rule;
}

// The braces fill the record by position; they must follow the order of its fields.
ChangeSkillDesc ReadChangeSkill(const XmlNode& row) {
    return {Need<int>(row, "srcSkillID"), Need<int>(row, "dstSkillID"), Need<int>(row, "changeType")};
}

// Weight and body are parsed as 16-bit numbers to fit the record.
SkillBehitDisplayDesc ReadSkillBehitDisplay(const XmlNode& row) {
    SkillBehitDisplayDesc reaction;
    reaction.skillWeight = Need<int16_t>(row, "weight");
    reaction.creatureBody = Need<int16_t>(row, "body");
    reaction.isNonControl = IsTrue(row, "isNonControl");
    // The behit children count only for a non-control reaction. Otherwise the type stays BT_NONE
    // and the action list empty, whatever the row contains.
    if (!reaction.isNonControl) return reaction;
    for (const XmlNode& hit : row.FindAll("behit")) {
        reaction.behitType = static_cast<BehitType>(Need<int>(hit, "type"));
        // Type and actions both come from the last behit; without the clearing, the actions of
        // earlier ones would pile up under its type.
        reaction.actionList.clear();
        for (const XmlNode& part : hit.Children()) {
            if (part.Name() == "nonControlTime")
                reaction.nonControlSet = {Need<int>(part, "value"), IsTrue(part, "reset")};
            if (part.Name() == "action") reaction.actionList.push_back(part.Attribute("name"));
        }
    }
    return reaction;
}

}  // namespace Orvex
