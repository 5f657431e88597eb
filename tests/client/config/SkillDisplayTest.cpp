/*
 * Checks how skill descriptions are turned into typed cells and how GameDBMgr looks skills up by
 * their keys. The first tests parse small snippets directly through Read and need neither files
 * nor a manager. The GameDBTest cases put whole documents in place, then create the manager and
 * ask it. Reading is strict inside a cell, where a missing or malformed required value throws. It
 * is lenient across a document, where a damaged row is logged and the others stay. Some tables are
 * there only after a frame, so those tests call Frame() before they ask.
 */
#include <gtest/gtest.h>

#include <map>

#include "client/config/CustomXML.h"
#include "client/config/GameDBMgr.h"
#include "client/config/SkillDisplayReader.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

// Wraps the cells in a skill element, as the reader expects one. Errors of the reader pass through
// to the caller, which the test of malformed values relies on.
std::shared_ptr<const SkillClassDisplayDesc> Read(const std::string& cells) {
    return ReadSkillClassDisplay(engine::XmlDocument::Parse("<skill skillID='7'>" + cells + "</skill>").Find("skill"));
}

// Returns the single cell of a list as the expected type. An empty list makes at() throw and a
// cell of another type makes the cast throw, so a wrong result ends the test instead of giving a
// bad reference.
template <class Cell>
const Cell& Only(const SkillCellList& cells) {
    EXPECT_EQ(cells.size(), 1u);
    return dynamic_cast<const Cell&>(*cells.at(0));
}

class GameDBTest : public testing::Test, public ClientWorld {
protected:
    // Documents must be put in place before this call, as the tests ask for skills right after it.
    GameDBMgr& Load() { return engine::SceneObject::Create("db").Add<GameDBMgr>(); }
};

}  // namespace

TEST(SkillDisplayTest, CellsStandInTheirStagesDamageFirst) {
    // The action comes first here but last in its stage, so the stage doesn't follow the order of
    // the document. A cell without a stage belongs to the cast, and so does the zoom in spite of
    // its stage 0. The immune cell with stage 0 goes to the preparation. The cell with stage 2 and
    // the unknown element appear in neither list.
    auto skill = Read(
        "<actionCell prefabPath='a'/>"
        "<damage type='1' hitTime='0.1' prefabPath='d1'/>"
        "<cameraZoom playTime='1' distance='2' blurStart='  ' stage='0' prefabPath='z'/>"
        "<damage type='2' hitTime='0.2' prefabPath='d2' stage='1'/>"
        "<immune startTime='0' keepTime='1' stage='0' prefabPath='i'/>"
        "<stealthCell disappearTime='x' duration='2' stage='2'/><unheardOf/>");
    std::string cast;
    for (auto& cell : skill->castStageDataList) cast += cell->prefabPath + " ";
    EXPECT_EQ(cast, "d1 d2 z a ");
    EXPECT_EQ(Only<ImmuneCellDesc>(skill->prepareStageDataList).prefabPath, "i");
    auto& zoom = dynamic_cast<const CameraZoomCellDesc&>(*skill->castStageDataList[2]);
    // A blank blurStart counts as not given and leaves the default of -1.
    EXPECT_EQ(zoom.blurStart, -1);
    EXPECT_EQ(zoom.blurDuration, 0);
}

// The warning effect is chosen at the moment the warning element is read, from the parts before
// it.
TEST(SkillDisplayTest, TheWarningShowsTheShapeReadSoFar) {
    const char *circle = "Effect/skill/remain/fx_yujing_yuan", *sector = "Effect/skill/remain/fx_yujing_shanxing",
               *rectangle = "Effect/skill/remain/fx_yujing_changfang";
    // With the same parts, the first row gives a circle and the second a sector, because there the
    // angle of 360 is not known yet when the warning comes. Type 3 has no effect, and "True" with
    // a capital letter doesn't switch the warning on.
    struct {
        const char* type;
        const char* parts;
        const char* warning;
    } cases[] = {{"1", "<fun angle='360' radius='3'/><warning value='true'/>", circle},
                 {"1", "<warning value='true'/><fun angle='360' radius='3'/>", sector},
                 {"1", "<fun angle='90' radius='3'/><warning value='true'/>", sector},
                 {"2", "<rect width='1' length='2'/><warning value='true'/>", rectangle},
                 {"3", "<warning value='true'/>", ""},
                 {"1", "<warning value='True'/>", ""}};
    for (auto& shape : cases) {
        auto skill = Read(std::string("<damage hitTime='0' type='") + shape.type + "'>" + shape.parts + "</damage>");
        EXPECT_EQ(Only<OneDamageInfo>(skill->castStageDataList).efxWarning, shape.warning) << shape.parts;
    }
    auto skill = Read(
        "<damage hitTime='0' type='2'><fun angle='360' radius='3'/><rect width='1' length='2' "
        "offDistance='3'/></damage>");
    const DamageNodeUnion& node = Only<OneDamageInfo>(skill->castStageDataList).damageNode;
    EXPECT_EQ(node.rectDamage.width, 1);
    // The shapes share their memory. The rect was read last, so its width of 1 has replaced the
    // angle of 360, and funDamage shows numbers of the rect. Only the member that fits the type
    // may be read.
    EXPECT_EQ(node.funDamage.angle, 1);
    EXPECT_EQ(node.funDamage.offDistance, 3);
}

TEST(SkillDisplayTest, EveryKindOfCellTakesItsValues) {
    auto skill = Read(
        "<moveAttack moveDistance='6' prefabPath='m'><efx prefab='dust'/><isCarryOffTarget "
        "value='true'/><resetDistance/></moveAttack>"
        "<fireFlyAttack flySpeed='1' flyTime='2' fireTime='3' neerDistance='4' firePosObj='hand' bThroughFlag='1' "
        "stage='0'"
        " bAttachToSkill='1'><bullet num='5' angle='6' prefab='arrow' bTraceTarget='1' "
        "disappearWhenTouchWall='0'/></fireFlyAttack>"
        "<prepareStage open='true' keepTime='0.5'><isLookAtTarget value='true'/></prepareStage>"
        "<summonCell stage='0'><npc npcID='8' lifeTime='9' followMe='TRUE'/></summonCell>"
        "<curveDamage stage='0'><curve offsetAngle='1' length='2'><damageCell hitTime='1' width='1' length='1'/>"
        "<damageCell hitTime='3' width='4' length='5'/></curve></curveDamage>"
        "<positionCell stage='0' lookAtActor='0' attachOffsetY='2'><point x='1' endSkill='1'/><rotation "
        "speed='3'/></positionCell>"
        "<forceFactoryCell stage='0' radius='3' isAoe='0'/>"
        "<compositedSkillCell stage='0'><subSkillDesc skillId='11' delayTime='0.5'/></compositedSkillCell>");
    // One moveAttack element fills two descriptions that differ: the cell in the stage knows the
    // carrying but not the reset, and the one held by the skill knows the reset but not the
    // carrying.
    auto& move = Only<MovePosAttackDesc>(skill->castStageDataList);
    EXPECT_EQ(move.efxPrefab, "dust");
    EXPECT_TRUE(move.isCarryOffTarget);
    EXPECT_FALSE(move.resetAimActorTypeList);
    EXPECT_TRUE(skill->movePosAttackDesc->resetAimActorTypeList);
    EXPECT_EQ(skill->movePosAttackDesc->moveDistance, 6);
    EXPECT_FALSE(skill->movePosAttackDesc->isCarryOffTarget);
    // Comes from the fireFlyAttack cell and is repeated at the skill itself.
    EXPECT_EQ(skill->neerDistance, 4);
    EXPECT_TRUE(skill->prepareStage->open && skill->prepareStage->isLookAtTarget);

    auto& cells = skill->prepareStageDataList;
    ASSERT_EQ(cells.size(), 6u);
    auto& fly = dynamic_cast<const FireFlyAttackDesc&>(*cells[0]);
    EXPECT_TRUE(fly.bThroughFlag && fly.bAttachToSkill && fly.bTraceTarget && !fly.disappearWhenTouchWall);
    EXPECT_EQ(fly.bulletNum, 5);
    EXPECT_EQ(fly.displayLength, 8);
    auto& summon = dynamic_cast<const SummonCellDesc&>(*cells[1]);
    // Without a count one creature is summoned. The word for followMe may be in capitals, unlike
    // the one for the warning above.
    EXPECT_TRUE(summon.followMe && summon.npcID == 8 && summon.npcCount == 1 && summon.lifeTime == 9);
    auto& curve = dynamic_cast<const CurveDamageCellDesc&>(*cells[2]).curveDamageInfoList.at(0);
    // Of the two damage cells the curve keeps the values of the last, with hitTime 3 and a size of
    // 4 by 5.
    EXPECT_TRUE(curve.length == 2 && curve.hitTime == 3 && curve.damageWidth == 4 && curve.damageLength == 5);
    auto& position = dynamic_cast<const PositionCellDesc&>(*cells[3]);
    // Static and a BehaviorSkillId of -1 are defaults, as the cell gives neither. So are the
    // EndRadius of 2 and, below, the Speed of 10.
    EXPECT_TRUE(!position.LookAtActor && position.Static && position.AttachOffset.y == 2 &&
                position.BehaviorSkillId == -1);
    EXPECT_TRUE(position.PointList.at(0).EndSkill && position.RotationList.at(0).EndRadius == 2);
    auto& force = dynamic_cast<const ForceFactoryCellDesc&>(*cells[4]);
    EXPECT_TRUE(force.Radius == 3 && force.Speed == 10 && !force.IsAoe);
    EXPECT_EQ(dynamic_cast<const CompositedSkillCellDesc&>(*cells[5]).SkillList.at(0).SkillId, 11);
}

TEST(SkillDisplayTest, MissingAndMalformedValuesNameTheirPlace) {
    // Required numbers that are missing, empty, written with a comma or no number at all, and a
    // fraction where radius takes whole numbers. None of them may quietly turn into 0.
    for (const char* cells : {"<damage type='1'/>", "<damage type='1' hitTime='1,5'/>",
                              "<immune startTime='0' keepTime=''/>", "<summonCell><npc followMe='1'/></summonCell>",
                              "<actionCell stage='x'/>", "<forceFactoryCell radius='2.5'/>"}) {
        EXPECT_THROW(Read(cells), std::runtime_error) << cells;
    }
    // EXPECT_THROW doesn't show the message, so the error is caught by hand. It has to name the
    // element, the attribute and the text found there.
    try {
        Read("<damage type='1' hitTime='soon'/>");
    } catch (const std::runtime_error& e) {
        EXPECT_NE(std::string(e.what()).find("<damage> needs a number as hitTime, not \"soon\""), std::string::npos)
            << e.what();
    }
}

TEST_F(GameDBTest, DamagedRowsAndMissingDocumentsAreLoggedAndTheOthersRead) {
    Put("Data/skill/SkillClassDisplayDesc.xml",
        "<root><a skillID='1001' prefabPath='first'/><a skillID='1001'/><a skillID='1002'/></root>");
    Put("Data/skill/ComposeSkillDesc.xml",
        "<root><r srcSkillID='1' dstSkillID='2' composeSkillID='3'/><r srcSkillID='1'/></root>");
    Put("Data/skill/SkillBehitDisplayDesc.xml",
        "<root><r weight='3' body='2' isNonControl='true'><behit type='2'><nonControlTime value='600' reset='true'/>"
        "<action name='fall'/></behit></r><r weight='3' body='2'/><r weight='4' body='2'/></root>");
    GameDBMgr& db = Load();
    // Of two rows with the same skillID the first stays, and the second is only logged.
    EXPECT_EQ(db.GetSkillClassDisplayDesc(1001)->prefabPath, "first");
    EXPECT_TRUE(db.GetSkillClassDisplayDesc(1002));
    EXPECT_EQ(log.Count({"SkillClassDisplayDescMap ID 重复 skillID:1001"}), 1);
    // A damaged row doesn't take the others with it.
    EXPECT_TRUE(db.GetComposeSkillDesc(1, 2));
    EXPECT_EQ(log.Count({"Data/skill/ComposeSkillDesc, line 1: <r srcSkillID=\"1\"> is left out", "dstSkillID"}), 1)
        << log.All();
    // A missing document means that no skill is replaced, which is answered with -1.
    EXPECT_EQ(db.GetChangeSkillID(5, 2), -1);
    EXPECT_EQ(log.Count({"open xml faild! Data/skill/ChangeSkillDesc"}), 1);
    // The reactions are not read yet when the manager has just been created. A caller has to
    // expect null until the next frame.
    EXPECT_FALSE(db.GetSkillBehitDisplayDesc(3, 2));
    Frame();
    auto reaction = db.GetSkillBehitDisplayDesc(3, 2);
    ASSERT_TRUE(reaction);
    EXPECT_EQ(reaction->behitType, BT_HITBACK);
    EXPECT_TRUE(reaction->nonControlSet.canReset);
    EXPECT_EQ(reaction->actionList, std::vector<std::string>{"fall"});
    // The key is made of both numbers, 3 * 100 + 2. The first row wins here too, which the action
    // "fall" above shows.
    EXPECT_EQ(log.Count({"SkillBehitDisplayDesc has the key 302 twice"}), 1);
    EXPECT_TRUE(db.GetSkillBehitDisplayDesc(4, 2));
    EXPECT_EQ(GameDBMgr::instance(), &db);
}

TEST_F(GameDBTest, ComposedSkillsTakeTurnsOrAreDrawnByWeight) {
    // Builds a row with the fixed dstSkillID 20, so the srcSkillID alone tells the groups apart.
    auto rule = [](int src, int result, const std::string& action) {
        return "<r srcSkillID='" + std::to_string(src) + "' dstSkillID='20' composeSkillID='" + std::to_string(result) +
               "'><action changeTime='0' " + action + "/></r>";
    };
    // One group for each case: 10 takes turns by order, 11 and 12 are drawn by ratio, 13 has
    // nothing to draw, 14 is a single rule without either, and 15 has orders that are not
    // positive.
    Put("Data/skill/ComposeSkillDesc.xml",
        "<root>" + rule(10, 1, "order='1' defaultOrder='1'") + rule(10, 2, "order='2' defaultOrder='2'") +
            rule(11, 3, "ratio='30'") + rule(11, 4, "ratio='70'") + rule(12, 5, "ratio='0'") +
            rule(12, 6, "ratio='100'") + rule(13, 7, "ratio='0'") + rule(13, 8, "") + rule(14, 9, "") +
            rule(15, 1, "order='0'") + rule(15, 2, "order='-1'") + "</root>");
    GameDBMgr& db = Load();
    Frame();
    Frame();
    // Turns a missing rule into 0, so the expectations can compare plain numbers.
    auto composed = [&](int src) {
        auto chosen = db.GetComposeSkillDesc(src, 20);
        return chosen ? chosen->composeSkillID : 0;
    };
    std::string turns;
    for (int i = 0; i < 4; ++i) {
        int skill = composed(10);
        turns += std::to_string(skill);
        // Choosing alone doesn't move the turn on; the caller must report the skill used. The rule
        // with the higher order comes first, and reporting it puts it behind the other, which
        // gives 2, 1, 2, 1.
        db.SetComposeSkillOrder(10, 20, skill);
    }
    EXPECT_EQ(turns, "2121");
    db.SetComposeSkillOrder(10, 20, 2);
    EXPECT_EQ(composed(10), 1);
    // Needs just the dstSkillID and brings back the defaultOrder, so skill 2 is first again.
    db.ResetComposeSkillOrder(20);
    EXPECT_EQ(composed(10), 2);

    std::map<int, int> drawn;
    for (int i = 0; i < 2000; ++i) ++drawn[composed(11)];
    EXPECT_EQ(drawn.size(), 2u);
    // 30 of 100 parts of 2000 draws are 600. The standard deviation is about 20, so a tolerance of
    // 150 won't fail by chance.
    EXPECT_NEAR(drawn[3], 600, 150);
    EXPECT_EQ(composed(12), 6);
    // A ratio of 0 is never drawn, and a rule without one doesn't step in for it, so there is no
    // result.
    EXPECT_EQ(composed(13), 0);
    // A rule that stands alone needs neither order nor ratio.
    EXPECT_EQ(composed(14), 9);
    EXPECT_EQ(composed(15), 0);
    EXPECT_EQ(composed(99), 0);
}
