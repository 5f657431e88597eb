#pragma once

#include <functional>
#include <optional>
#include <string>

#include "client/config/ConfigRow.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/SceneObject.h"
#include "engine/pool/LifeRef.h"
#include "engine/render/Camera.h"

namespace Orvex {

/// The little scene in which a panel's models stand: a copy of a template that has nodes for them and a camera, which
/// draws into a texture. Rigs stand in one place. So each template keeps its camera and its models apart from all
/// others, by a node of its own between the root and them.
class PreviewRig {
public:
    // Null when there is no such template.

    /// Far below the world.
    static engine::SceneObject* MakeBelowWorld(const std::string& path);
    /// Under the interface's 3D root.
    static engine::SceneObject* MakeForPanels(const std::string& path);

    /// The element's raw image shows what the camera draws; nothing without either.
    static void ShowPicture(const engine::SceneObject& element, const engine::Camera* camera);
    /// Tells the component what fingers do with the element, as long as it lives. The end of a drag is no tap.
    static void HearFingers(engine::Component& component, engine::SceneObject& element,
                            std::function<void(engine::Vec2 delta)> drag, std::function<void()> tap = {});
    /// How far a drag turns a model: by one step, however long it is. 0 for one that leads neither left nor right.
    static engine::Vec3 TurnOf(engine::Vec2 drag, float step);
    /// About the node's own axes; nothing without one.
    static void Turn(engine::Node* node, engine::Vec3 degrees);

    /// Where its row wants the models of that id to stand.
    static void PlaceByRow(engine::Node& node, const ConfigRow& row);
    /// Null when nothing below the model can play clips.
    static engine::ClipPlayer* ClipsOf(const engine::SceneObject* model);
    /// At once: the camera would draw the old and the new one together.
    static void Remove(engine::Ref<engine::SceneObject>& piece);
};

/// The weapons in the hands of a model; null where a hand is empty.
struct PreviewWeapons {
    static constexpr int jobWithPair = 4;

    /// Of a pair the halves are taken out, and the rest goes. What has no hand to lie in goes, too.
    static PreviewWeapons Take(engine::SceneObject& weapon, bool isPair, engine::Node* rightHand,
                               engine::Node* leftHand);
    /// By the weapon's id. None, with a line in the log, when a hand that it needs or the weapon is missing.
    static std::optional<PreviewWeapons> Load(engine::SceneObject& model, int id, bool isPair, bool ui);

    engine::SceneObject *right = nullptr, *left = nullptr;
};

/// A skill that a model shows. `effect` is that of the last one, whose place the next takes.
struct PreviewSkill {
    /// With its clip, after which the model stands. Nothing when the skill has no row for that.
    static void Show(engine::LifeRef<engine::SceneObject>& effect, engine::SceneObject& model, int id, int transferLv);
    /// `action` is a row of t_skillaction.
    static void AddEffect(engine::LifeRef<engine::SceneObject>& effect, engine::SceneObject& model, int skillId,
                          const ConfigRow& action, int transferLv);
};

}  // namespace Orvex
