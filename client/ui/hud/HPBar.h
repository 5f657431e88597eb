#pragma once

#include <string>
#include <vector>

#include "client/core/ActorType.h"
#include "engine/core/SceneObject.h"
#include "engine/core/WorldValue.h"
#include "engine/pool/LifeRef.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace Orvex {

class CActorObject;
class COtherPlayer;

/// What floats over an actor's head: health with a trail of what was lost, the name, and for players their guild, their
/// title or buffs, a flag and a speech bubble. HPBarManager makes it and tells it of changes.
class HPBar : public engine::Component {
public:
    // Set by the template; what it lacks isn't shown.

    engine::Ref<engine::Image> ValueImage, MoveImage;  // health, and the trail behind it
    engine::Ref<engine::Text> NameText, MateNameText;
    engine::Ref<engine::Image> ImageHeroTitle, FlagImage;
    engine::Ref<engine::RectNode> BuffRT;
    std::vector<engine::Ref<engine::Image>> BuffImages;  // the first one is the killer's
    engine::Ref<engine::RectNode> DialogRT;
    engine::Ref<engine::Text> DialogText;
    float AniTime = 0.2f, AniBaseTime = 0.3f;  // seconds in which the trail catches up: for all health, and at least
    engine::Ref<engine::RectNode> NameRT;      // the plate of the name; hidden while another's lies there
    engine::Ref<engine::Text> LordText;        // the rest is for scripts
    engine::Ref<engine::Image> PkLogo;

    ActorType BarType = AT_NONE;  // the kind that it was made for
    bool IsFriend = false;

    /// Begins to show that actor. `value` is its health from 0 to 1, `num` the layers of a boss's; with `ani` what was
    /// lost since the last value leaves a trail.
    virtual void Init(engine::SceneObject* owner, float value, int num, bool ani);
    virtual void SetValue(float v, bool ani);
    virtual void SetPetLevel(const CActorObject& actor);
    /// What its health stands in; null without one.
    engine::RectNode* HealthFrame() const;
    /// Follows that child of the owner, or the owner itself.
    void SetBindNode(engine::SceneObject* owner, const std::string& name);
    void ChangeFaction(int iCamp);
    void ChangeMateName(const std::string& name);
    /// Names and colours of a player anew.
    void UpdateGuild();
    void ChangeKiller(bool bShow, const std::string& icon);
    /// No name hides it.
    void ChangeFlag(const std::string& flag);
    void ChangeHeroTitle(const std::string& strIcon, const std::string& effectPath);
    void ShowDialog(const std::string& dialogText, int time);

    void OnCreated() override;
    void FrameStep() override;
    void FollowStep() override { UpdatePosition(); }
    static void Describe(engine::TypeBuilder<HPBar>& type);

    // Colours of names.
    inline static engine::WorldValue<std::string> NormalRgb{"35E40C"}, YellowRgb{"35E40C"}, GreenRgb{"00DE15"},
        GreyRgb{"ABABAB"}, RedRgb{"F91515"}, BlueRgb{"32CFF1"}, MonsterColor{"E62800FF"}, FriendColor{"28E600FF"};

protected:
    virtual void UpdateHPShow();
    virtual void UpdatePosition();
    /// Null once its life is over.
    CActorObject* Actor() const;

    float m_CurValue = 0, m_MoveValue = 0;  // health, and where the trail ends
    float m_AniSpeed = 0;                   // of the trail, a second

private:
    void InitPKStatus(int status);
    void InitPKStatus(const COtherPlayer& player);
    void SetNameTextValue(const std::string& rgb);
    void SetHpImageType(bool isPk);
    void ShowName(const CActorObject& actor);
    void ShowTitleOf(const CActorObject& actor);
    void ShowBuffs();

    engine::LifeRef<engine::SceneObject> m_owner;
    engine::LifeRef<engine::Node> BindNode;
    engine::Ref<engine::SceneObject> TitleEffect;
    std::string TitleEffectPath;
    engine::Ref<engine::Text> m_GuildName;
    std::string lordName, playerName, mateName;
    int playerLvl = 1;
    bool self = false;                         // the local player's
    bool showTitle = false, showBuff = false;  // as the map allows
    double buffTime = 0;                       // of the last look at the buffs
    double DialogEndTime = 0;
    bool DialogTimeOut = true;
};

}  // namespace Orvex
