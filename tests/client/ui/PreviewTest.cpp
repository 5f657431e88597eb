/*
 * Shows models in the preview views and reads the outcome back from the scene tree: which mesh the
 * body has, which bone a piece hangs on, which clips play and how far the model is turned. The
 * views for the player, another player and mounts are driven through static calls that work on a
 * shared CurModeShow, while the drag and treasure views are components on an element made by the
 * test. Many checks depend on what the steps before them left on the model, so the order within a
 * test matters.
 */
#include <gtest/gtest.h>

#include "client/actors/spawn/ActorLoader.h"
#include "client/config/BagType.h"
#include "client/features/player/OtherPlayerData.h"
#include "client/net/records/OtherPlayer.h"
#include "client/ui/input/UIEventListener.h"
#include "client/ui/preview/MagicKeyDrag.h"
#include "client/ui/preview/ModelDrags.h"
#include "client/ui/preview/OtherPlayerModelShow.h"
#include "client/ui/preview/PlayerModelShowInfo.h"
#include "client/ui/preview/PreviewRig.h"
#include "client/ui/preview/RideModelShow.h"
#include "client/ui/preview/RoleDrag.h"
#include "client/ui/preview/RoleModelShow.h"
#include "client/ui/preview/SecrectTreasure.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Image.h"
#include "tests/client/ui/HudStage.h"

using namespace Orvex;
using engine::SceneObject;
using engine::Vec3;

namespace {

/// The shipped models and rigs.
class PreviewTest : public testing::Test, public HudStage {
protected:
    static constexpr int warrior = 101, blade = 104, festival = 121, gourd = 171, fan = 172;  // models
    static constexpr int robe = 2;                                                            // a fashion

    PreviewTest() {
        Program::NameLayers();
        role.SetJob(1);
    }

    /// Names from the piece up to the one that the model hangs on.
    static std::string Where(const engine::Component& rig, const char* piece) {
        std::string names;
        // Climbs from the piece to the model's parent and puts a space after each name, so a check
        // for "DM_R_Hand " can't match a longer bone name. A piece that isn't found gives an empty
        // string, which the tests use to say that it is not worn.
        for (const engine::Node* node = rig.GetNode().DeepFindChild(piece); node && node->Name() != "modelParent";
             node = node->Parent())
            names += node->Name() + " ";
        return names;
    }
    static engine::AssetPtr<engine::Mesh> MeshOf(const engine::Node& model) {
        // The cast is there because the lookup takes a node that isn't const; the mesh is only
        // read. Two bodies count as the same model when they share the mesh asset.
        return CActorObject::GetSkinnedMeshRenderer(const_cast<engine::Node&>(model))->mesh;
    }
    static engine::AssetPtr<engine::Mesh> MeshOf(int model) {
        return MeshOf(ActorLoader::LoadModelTemplate(model, true, false)->Root().GetNode());
    }
    static SceneObject& Element(const char* name = "element") {
        SceneObject& element = SceneObject::CreateElement(name);
        element.Add<engine::RawImage>().SetEnabled(false);
        return element;
    }
    static void Drag(SceneObject& element, float dx) {
        engine::PointerEvent event;
        event.delta = {dx, 3};
        // Calls the delegate directly, without touches or a hit test, so whatever handles the drag
        // must have set onDrag on this element's listener before.
        UIEventListener::Get(element).onDrag(&element, event);
    }
    // Brings the angle into -180 to 180, so a node that reports 344 reads as -16 and can be
    // compared with the sum of its steps.
    static float Turned(const engine::Node& node) { return std::remainder(node.LocalEuler().y, 360.0f); }
    static std::string Plays(const engine::Node& model) {
        std::string names;
        // Joins the names of all clips that are playing. Equality with one name therefore also
        // says that nothing else plays, and during a blend the result holds more than one name.
        for (const std::string& name : PreviewRig::ClipsOf(&model.Owner())->Names())
            if (PreviewRig::ClipsOf(&model.Owner())->IsPlaying(name)) names += name;
        return names;
    }

    PlayerData& role = PlayerData::Instance();
};

}  // namespace

TEST_F(PreviewTest, RigsInOnePlaceDoNotSeeEachOther) {
    // All that can be active at once, each with the same origin.
    for (const std::vector<std::string>& paths :
         {std::vector<std::string>{PlayerModelShowInfo::PrefabPath, OtherPlayerModelShow::PrefabPath,
                                   RideModelShow::PrefabPath},
          {"UI/Prefabs/Preview/KeyRig", "UI/Prefabs/Preview/TreasureRig", "UI/Prefabs/Preview/RoleRig"}}) {
        std::vector<SceneObject*> rigs;
        for (const std::string& path : paths) rigs.push_back(PreviewRig::MakeBelowWorld(path));
        // Each camera is held against the model parents of all rigs in its group, its own
        // included. The rigs share an origin, so only their inner layout and the cameras' depth
        // can keep them apart.
        for (const SceneObject* rig : rigs)
            for (const SceneObject* other : rigs) {
                const auto* eye = rig->GetFirstInTree<engine::Camera>();
                ASSERT_TRUE(eye && eye->target);
                for (engine::Node* node : other->GetNode().All()) {
                    // The prefix also takes in rigs with several parents whose names go on after
                    // "modelParent".
                    if (!node->Name().starts_with("modelParent")) continue;
                    const Vec3 seen = eye->WorldToScreen(node->Position() + Vec3(0, 1, 0));
                    const auto width = static_cast<float>(eye->PixelWidth());
                    const bool isIn = seen.z > 0 && seen.z < eye->farPlane && seen.x > 0 && seen.x < width;
                    // A foreign model must stay a whole picture's width away on both sides, since
                    // a wide model reaches past its centre. With a width of 512 its own model has
                    // to be within 0 to 512, and others outside -512 to 1024.
                    const bool isNear = seen.z > 0 && seen.z < eye->farPlane && seen.x > -width && seen.x < 2 * width;
                    EXPECT_TRUE(rig == other ? isIn : !isNear) << rig->Name() << " and " << other->Name();
                }
            }
    }
}

TEST_F(PreviewTest, TheRoleIsShownAsItIsAndInWhatItTriesOn) {
    using View = PlayerModelShowInfo;
    // With no view yet, these calls must neither fail nor create one.
    View::TryFashion(robe);
    View::Rotate({0, 8, 0});
    View::SetWingVisible(false);
    View::HideModel();
    ASSERT_FALSE(View::CurModeShow) << "nothing was shown yet";

    View::ShowPlayerModel();
    ASSERT_TRUE(View::CurModeShow);
    View& view = *View::CurModeShow;
    // Held by reference to the end of the test, which works only because the view changes mesh and
    // pieces on this model instead of making a new one.
    const engine::Node& body = view.ModelParent->Child(0);
    EXPECT_EQ(MeshOf(body), MeshOf(warrior));
    EXPECT_TRUE(Where(view, "Sword(Clone)").starts_with("Sword(Clone) DM_R_Hand "));
    EXPECT_EQ(Plays(body), "stand");

    View::TryFashion(robe);
    EXPECT_EQ(MeshOf(body), MeshOf(festival));
    View::TryFashion(10);  // no part has that figure
    View::TryGod(View::Weapon, 0);
    View::TryGod(View::Weapon, 155);
    EXPECT_TRUE(Where(view, "Fang(Clone)").starts_with("Fang(Clone) DM_R_Hand "));
    EXPECT_EQ(Where(view, "Sword(Clone)"), "");
    // Drops everything that was tried on and goes back to what the role really wears.
    View::Refresh();
    EXPECT_EQ(MeshOf(body), MeshOf(warrior));
    EXPECT_EQ(Where(view, "Fang(Clone)"), "");

    // What is put on comes with the bags' events; hidden wings stay hidden.
    role.Attr().Wing = 1;
    View::SetWingVisible(false);
    Raise(GE_BAG_ITEM_ADD, EventParameter::Get(ITEM_BAG_TYPE_ROLEITEM));
    View::Refresh();
    EXPECT_EQ(Where(view, "LeafWings(Clone)"), "");
    View::SetWingVisible(true);
    EXPECT_TRUE(Where(view, "LeafWings(Clone)").starts_with("LeafWings(Clone) E_back "));
    role.Attr().Wing = 2;
    // Wing is already 2 here, but an event for the equipment bag leaves the wings alone. The same
    // event for the role item bag swaps them.
    Raise(GE_BAG_ITEM_UPDATE, EventParameter::Get(ITEM_BAG_TYPE_EQUIP));
    EXPECT_EQ(Where(view, "HeronWings(Clone)"), "");
    Raise(GE_BAG_ITEM_UPDATE, EventParameter::Get(ITEM_BAG_TYPE_ROLEITEM));
    EXPECT_NE(Where(view, "HeronWings(Clone)"), "");
    EXPECT_EQ(Where(view, "LeafWings(Clone)"), "");

    View::HangZhenFa(1);
    // The formation hangs on the model's root and not on a bone. The unknown number 99 below takes
    // it off again.
    EXPECT_TRUE(Where(view, "Formation(Clone)").starts_with("Formation(Clone) Warrior(Clone) "));
    View::HangZhenFa(99);
    EXPECT_EQ(Where(view, "Formation(Clone)"), "");

    // While it isn't shown it hears of no bag, and wears what there is when it comes back.
    View::HideModel();
    role.Attr().Wing = 0;
    Raise(GE_BAG_INFO, EventParameter::Get(ITEM_BAG_TYPE_ROLEITEM));
    EXPECT_NE(Where(view, "HeronWings(Clone)"), "");
    View::ShowPlayerModel();
    EXPECT_EQ(Where(view, "HeronWings(Clone)"), "");
    EXPECT_EQ(&view.ModelParent->Child(0), &body) << "the same model";
}

TEST_F(PreviewTest, APairOfWeaponsFillsBothHands) {
    // The job has to be set before the model is shown, as the body and weapons are picked from it.
    role.SetJob(4);
    PlayerModelShowInfo::ShowPlayerModel();
    auto other = std::make_shared<MsgData_sOtherHumanBSInfoRet>();
    other->Prof = 4;
    other->Wing = 1;
    OtherPlayerData::Instance().BasicInfo = other;
    OtherPlayerModelShow::ShowOtherPlayerModel();
    // The two views have different types, so they are cast to their common base to go through the
    // same checks.
    for (const engine::Component* view : {static_cast<engine::Component*>(PlayerModelShowInfo::CurModeShow.Get()),
                                          static_cast<engine::Component*>(OtherPlayerModelShow::CurModeShow.Get())}) {
        EXPECT_TRUE(Where(*view, "DM_R_wuqi01").starts_with("DM_R_wuqi01 DM_R_Hand "));
        EXPECT_TRUE(Where(*view, "DM_L_wuqi01").starts_with("DM_L_wuqi01 DM_L_Hand "));
    }
    EXPECT_EQ(world.Find("Blades(Clone)"), nullptr) << "what the pair came in";
    EXPECT_NE(Where(*OtherPlayerModelShow::CurModeShow, "LeafWings(Clone)"), "");

    OtherPlayerData::Instance().BasicInfo = nullptr;
    OtherPlayerModelShow::ShowOtherPlayerModel();
    EXPECT_EQ(OtherPlayerModelShow::CurModeShow->ModelParent->ChildCount(), 0u) << "nobody is known any more";
}

TEST_F(PreviewTest, ADragTurnsByOneStepHoweverLongItIs) {
    PlayerModelShowInfo::ShowPlayerModel();
    SceneObject& element = Element();
    element.Add<PlayerModelDragInfo>();
    Frame();
    Frame();
    EXPECT_EQ(element.Get<engine::RawImage>()->texture, PlayerModelShowInfo::CurModeShow->mCarmera->target);
    const engine::Node& turned = *PlayerModelShowInfo::CurModeShow->ModelParent;
    Drag(element, 300);
    Drag(element, 1);
    Drag(element, 0);
    Drag(element, std::nanf(""));
    // The drags of 300 and 1 each turn the model by -8, whatever their length. Zero and NaN have
    // no direction and turn nothing, which leaves -16.
    EXPECT_NEAR(Turned(turned), -16, 0.01f);
    PlayerModelShowInfo::ShowPlayerModel();
    EXPECT_NEAR(Turned(turned), -16, 0.01f) << "it was shown all the time";
    PlayerModelShowInfo::HideModel();
    // A drag while the model is hidden must not leave a step behind: the model comes back at 0,
    // with neither the old -16 nor a new 8.
    Drag(element, -5);
    PlayerModelShowInfo::ShowPlayerModel();
    EXPECT_NEAR(Turned(turned), 0, 0.01f);
}

TEST_F(PreviewTest, ASkillShowsItsClipAndOneEffect) {
    PlayerModelShowInfo::ShowPlayerModel();
    const engine::Node& body = PlayerModelShowInfo::CurModeShow->ModelParent->Child(0);
    PlayerModelShowInfo::ShowSkill(1002);
    // The effect is pooled, so its object may live on after use. This reference ends with the use,
    // which is what the test asks about.
    const engine::LifeRef<SceneObject> first = PlayerModelShowInfo::SkillEffect;
    ASSERT_TRUE(first) << log.All();
    EXPECT_NE(Plays(body), "stand");
    PlayerModelShowInfo::ShowSkill(1002);
    EXPECT_FALSE(first) << "it went back to the pool";
    EXPECT_TRUE(PlayerModelShowInfo::SkillEffect);
    PlayerModelShowInfo::HideModel();
    EXPECT_FALSE(PlayerModelShowInfo::SkillEffect);
    PlayerModelShowInfo::ShowPlayerModel();
    PlayerModelShowInfo::ShowSkill(1002);
    Pass(5);
    EXPECT_FALSE(PlayerModelShowInfo::SkillEffect) << "it has its time";
    EXPECT_EQ(Plays(body), "stand");
}

TEST_F(PreviewTest, AMountRearsAndStandsAgain) {
    using View = RideModelShow;
    // No mount is shown yet, so there is nothing to animate and the call must pass quietly.
    View::ShowEnterAnimation();
    View::ShowRideModel(1);
    // Shows whether the mount was replaced: it stays set through the failed load of skin 77 and
    // turns false once skin 101 takes its place.
    const engine::Ref<SceneObject> horse = View::CurModeShow->GetHorseModel();
    ASSERT_TRUE(horse);
    View::ShowEnterAnimation();
    EXPECT_EQ(Plays(horse->GetNode()), "enter001");
    View::ShowHorseActionAnimation();
    EXPECT_EQ(Plays(horse->GetNode()), "enter001") << "a tap doesn't disturb it";
    Pass(1.5f);
    EXPECT_EQ(Plays(horse->GetNode()), "stand");
    View::ShowHorseActionAnimation();
    EXPECT_EQ(Plays(horse->GetNode()), "idle");
    Pass(3.2f);
    EXPECT_EQ(Plays(horse->GetNode()), "stand");

    View::ShowRideModel(77);
    EXPECT_TRUE(log.Has("加载坐骑失败 skin:77 path:"));
    EXPECT_EQ(View::CurModeShow->GetHorseModel(), horse.Get());
    View::ShowRideModel(101);
    EXPECT_FALSE(horse);
    EXPECT_EQ(View::CurModeShow->GetHorseModel()->Name(), "WhiteHorse(Clone)");
}

TEST_F(PreviewTest, AModelMadeInAdvanceIsTakenOnce) {
    MagicKeyDrag::AddCache(999);
    EXPECT_TRUE(log.Has("The model config is null. id:999"));
    MagicKeyDrag::AddCache(gourd);
    // The prepared model waits inactive in a map that all views share. The reference tells later
    // whether a view took this very object or made its own.
    const engine::Ref<SceneObject> cached = MagicKeyDrag::CacheModel[gourd];
    ASSERT_TRUE(cached && !cached->IsActive());

    SceneObject &one = Element("one"), &two = Element("two");
    for (SceneObject* element : {&one, &two})
        element->Add<MagicKeyDrag>().modelParentPath = "UI/Prefabs/Preview/KeyRig";
    auto& view = *one.Get<MagicKeyDrag>();
    view.SetModel(gourd, 2, false);
    EXPECT_EQ(&view.modelParent->GetNode().Child(0).Owner(), cached.Get());
    EXPECT_TRUE(cached->IsActiveInTree());
    EXPECT_EQ(view.modelParent->GetNode().LocalScale(), Vec3(2));
    EXPECT_EQ(one.Get<engine::RawImage>()->texture, view.mCarmera->target);
    // The first view has taken the model out of the cache, so the second must get one of its own;
    // sharing would pull the model away from the first.
    two.Get<MagicKeyDrag>()->SetModel(gourd, 1, false);
    EXPECT_NE(&two.Get<MagicKeyDrag>()->modelParent->GetNode().Child(0).Owner(), cached.Get());

    view.SetModel(gourd, 1, false);
    EXPECT_TRUE(cached) << "it is shown already";
    // Removing destroys the model, even one that came from the cache, and switches the rig off.
    // The next SetModel has to make a new one.
    view.RemoveModel();
    EXPECT_FALSE(cached || view.CameraObj->IsActive());
    view.SetModel(gourd, 1, false);
    EXPECT_EQ(view.modelParent->GetNode().ChildCount(), 1u);
    // An id without a row still clears what was shown before, so the panel doesn't keep a model
    // that no longer fits.
    view.SetModel(999, 1, false);
    EXPECT_EQ(view.modelParent->GetNode().ChildCount(), 0u) << "it has no row";

    // The rig is a separate object that follows its element: it is switched off with it and
    // destroyed with it.
    const engine::Ref<SceneObject> rig = view.CameraObj;
    one.SetActive(false);
    EXPECT_FALSE(rig->IsActive());
    engine::DestroyNow(one);
    EXPECT_FALSE(rig);
}

TEST_F(PreviewTest, APanelHangsPiecesOnItsOwnModel) {
    auto& view = Element().Add<MagicKeyDrag>();
    view.modelParentPath = "UI/Prefabs/Preview/KeyRig";
    EXPECT_EQ(view.AddPfx("Models/Effects/Trail"), nullptr) << "there is no model yet";
    view.SetModelEx(blade, 1, {0, 1, 0}, {0, 90, 0}, false, 0, 0);
    const engine::Node& body = view.modelParent->GetNode().Child(0);
    EXPECT_EQ(body.LocalPosition(), Vec3(0, 1, 0));
    EXPECT_NEAR(Turned(body), 90, 0.01f);

    view.ShowWeapon(999, false);
    EXPECT_TRUE(log.Has("no weapon:id 999"));
    // The second weapon replaces the first: the sword is gone, and one half of the pair hangs on
    // the left hand.
    view.ShowWeapon(151, false);
    view.ShowWeapon(154, true);
    EXPECT_EQ(body.DeepFindChild("Sword(Clone)"), nullptr);
    EXPECT_EQ(body.DeepFindChild("DM_L_wuqi01")->Parent()->Name(), "DM_L_Hand");
    // SetWing takes a wing's number and SetWingModel a model's id, but both fill the same place,
    // so the later call wins.
    view.SetWing(1);
    view.SetWingModel(162);
    EXPECT_EQ(body.DeepFindChild("LeafWings(Clone)"), nullptr);
    EXPECT_NE(body.DeepFindChild("HeronWings(Clone)"), nullptr);
    view.SetOutFootPrint(181);
    EXPECT_EQ(body.DeepFindChild("Formation(Clone)")->Parent()->Name(), "E_Root");

    SceneObject* effect = view.AddPfx("Models/Effects/Trail");
    ASSERT_TRUE(effect && effect->GetNode().Parent() == &body);
    // AddPfx returns null both without a model and for an effect that is already on it, so a null
    // result alone doesn't say which it was.
    EXPECT_EQ(view.AddPfx("Models/Effects/Trail"), nullptr) << "it is there already";
    view.FootprintTrailingAddPfx("Models/Effects/Dust");
    // The trail is found as the body's last child, so nothing else may be added in between.
    const engine::Ref<SceneObject> trail = &body.Children().back()->Owner();
    EXPECT_EQ(trail->Name(), "Models/Effects/Dust");
    view.FootprintTrailingAddPfx("");
    EXPECT_FALSE(trail);
}

TEST_F(PreviewTest, EachTreasureKeepsItsPlace) {
    SceneObject& panel = Element();
    auto& view = panel.Add<SecrectTreasure>();
    view.modelParentPath = "UI/Prefabs/Preview/TreasureRig";
    // Reads the static list of parents, not the view, and gives an empty name for an empty slot.
    auto at = [](size_t slot) {
        const engine::Node& parent = SecrectTreasure::modelParentList[slot]->GetNode();
        return parent.ChildCount() ? parent.Child(0).Name() : "";
    };
    view.SetModel(gourd, 0);
    view.SetModel(fan, 1);
    // Whether a model is already shown is decided for each slot on its own; slot 1 showing the fan
    // must not stop slot 0 from getting one.
    view.SetModel(fan, 0);  // as the other slot shows it
    // There are places for slots 0 to 3 here, so 4 and -1 must change nothing.
    view.SetModel(gourd, 4);
    view.SetModel(gourd, -1);
    EXPECT_EQ(at(0) + " " + at(1) + at(2) + at(3), "MagicFan(Clone) MagicFan(Clone)");
    view.RemoveModel(0);
    EXPECT_EQ(at(0), "");
    // Removing must also forget the slot's id, or the same fan would count as shown and the slot
    // would stay empty.
    view.SetModel(fan, 0);
    EXPECT_EQ(at(0), "MagicFan(Clone)");
    engine::DestroyNow(panel);
    EXPECT_FALSE(SecrectTreasure::CameraObj);
}

TEST_F(PreviewTest, ARoleEntersWaitsAndPoses) {
    engine::Node* platform = nullptr;
    // Each object becomes the parent of the next, so `platform` ends at "modelParent". The view is
    // given no parent; its model turns up at the end of this chain, which must exist before
    // SetModel.
    for (const char* name : {"UIRoot3D", "RoleUI", "cs_juese_pingtai001", "modelParent"})
        platform = &SceneObject::Create(name, platform).GetNode();
    auto& view = SceneObject::Create("panel").Add<RoleModelShow>();
    view.SetModel("", 999, 0, 0, false, 0, 0, 1);
    EXPECT_TRUE(log.Has("CreatureDisplayId : 999"));
    view.SetModel("", blade, 154, 161, true, 0, 0, 4);
    ASSERT_EQ(platform->ChildCount(), 1u);
    engine::Node& body = platform->Child(0);
    EXPECT_EQ(body.DeepFindChild("DM_L_wuqi01")->Parent()->Name(), "DM_L_Hand");
    EXPECT_EQ(body.DeepFindChild("LeafWings(Clone)")->Parent()->Name(), "E_back");
    EXPECT_EQ(Plays(body), "enter001");
    const float length = PreviewRig::ClipsOf(&body.Owner())->State("enter001")->Length();
    // While the entrance plays, neither a drag nor a click has an effect: the angle stays 0 and
    // the clip goes on.
    view.OnDrag({5, 0});
    view.OnClick();
    EXPECT_EQ(Turned(body), 0);
    EXPECT_EQ(Plays(body), "enter001");
    Pass(length + 0.1f);
    EXPECT_EQ(Plays(body), "enter001_standby");
    view.OnDrag({5, 0});
    EXPECT_NEAR(Turned(body), -4, 0.01f);
    // Clicks go through the poses from 3 down to 1 and then start over.
    for (const char* pose : {"skill003", "skill002", "skill001", "skill003"}) {
        view.OnClick();
        // Searches instead of comparing, as the standby clip may still be blending out and add its
        // name.
        EXPECT_NE(Plays(body).find(pose), std::string::npos) << pose;
        view.OnClick();  // which changes nothing
        // The extra 0.4 leaves room for the blend back, so that only the standby clip is left.
        Pass(PreviewRig::ClipsOf(&body.Owner())->State(pose)->Length() + 0.4f);
        EXPECT_EQ(Plays(body), "enter001_standby");
    }

    auto& drag = Element().Add<RoleDrag>();
    drag.modelParentPath = "UI/Prefabs/Preview/RoleRig";
    drag.SetModel(warrior);
    ASSERT_EQ(drag.modelParent->GetNode().ChildCount(), 1u);
    const engine::Node& shown = drag.modelParent->GetNode().Child(0);
    EXPECT_EQ(Plays(shown), "standby");
    EXPECT_TRUE(drag.findAction("skill"));
    EXPECT_FALSE(drag.findAction("swim"));
    Drag(drag.Owner(), -2);
    // The turn goes against the drag as in the other views, but the amount differs: -2 gives 6
    // here, while PlayerModelDragInfo turns by 8.
    EXPECT_NEAR(Turned(shown), 6, 0.01f);
}
