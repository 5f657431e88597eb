/*
 * Fills and animates the bar over an actor: its name, guild, title, buffs, speech and health. Init
 * binds the owner and copies what the name is made of, and the map's row then decides whether
 * titles or buffs may show. Names of players are coloured by their standing towards the player,
 * which UpdateGuild works out again whenever it is called. SetValue sets the health at once and
 * leaves a second image behind, which FrameStep lets catch up. FrameStep also renews the buff
 * icons and closes the speech when its time is over.
 */
#include "client/ui/hud/HPBar.h"

#include <algorithm>

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPetObject.h"
#include "client/actors/states/Buff.h"
#include "client/assets/bundle/AtlasManager.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/CommonTools.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/RoleMgr.h"
#include "client/features/player/TitleMgr.h"
#include "client/features/social/GuildData.h"
#include "client/features/social/TeamData.h"
#include "client/ui/OverScene.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"
#include "engine/text/Format.h"

namespace Orvex {

using engine::Format;

namespace {

// 13 lies between these numbers but is not a camp.
bool IsCamp(int faction) { return faction == 11 || faction == 12 || (faction >= 14 && faction <= 16); }

/// A name that its owner chose, as it was typed: an empty pair of tags behind each "<" keeps it from beginning one.
std::string AsTyped(std::string name) {
    constexpr std::string_view broken = "<<size=1></size>";
    // The search goes on behind the inserted piece, which itself contains "<" and would otherwise
    // be found forever. "a<b" becomes "a<<size=1></size>b", and the search resumes at the b.
    for (size_t at = name.find('<'); at != std::string::npos; at = name.find('<', at + broken.size()))
        name.replace(at, 1, broken);
    return name;
}

engine::AssetPtr<engine::Sprite> SpriteOf(const std::string& path) { return AtlasManager::Instance().GetSprite(path); }

// An empty name hides the image and leaves its sprite as it was.
void Show(const engine::Ref<engine::Image>& image, const std::string& sprite) {
    if (!image) return;
    image->Owner().SetActive(!sprite.empty());
    if (!sprite.empty()) image->sprite = SpriteOf(sprite);
}

}  // namespace

CActorObject* HPBar::Actor() const { return m_owner ? m_owner->Get<CActorObject>() : nullptr; }

void HPBar::OnCreated() {
    if (engine::Node* guild = GetNode().FindChild("Layout/GuildName")) m_GuildName = guild->Owner().Get<engine::Text>();
}

// The fields copied from the attributes must be set before ShowName, which builds its line from
// them. The health is set even for an owner that has no attributes.
void HPBar::Init(engine::SceneObject* owner, float value, int, bool ani) {
    if (!owner) return;
    SetBindNode(owner, "E_top");
    SetValue(value, ani);
    CActorObject* actor = Actor();
    if (!actor || !actor->m_BaseAttr) return;

    const BaseAttr& attr = *actor->m_BaseAttr;
    self = actor->IsLocalPlayer();
    lordName = TitleMgr::Instance().GetCurLordText(attr.mLordId, true);
    playerName = attr.mName;
    playerLvl = attr.Level();
    mateName = attr.MateName();

    const MapRow* map = actor->IsPlayer() ? MapMgr::Instance().Map() : nullptr;
    // The map's showTitle works in reverse: 0 allows titles, anything else forbids them. Buffs
    // need it to be other than 0, so the two never show together. For actors that are not players
    // both are off.
    showTitle = map && map->showTitle == 0;
    showBuff = map && map->showTitle != 0 && map->showBuff == 1 && BuffRT;
    buffTime = 0;
    if (BuffRT) BuffRT->Owner().SetActive(showBuff);
    // A bar can be given a new owner, so icons, title and speech of the last one are hidden first.
    for (auto& image : BuffImages) Show(image, "");
    Show(FlagImage, "");
    if (ImageHeroTitle) ImageHeroTitle->Owner().SetActive(false);
    if (DialogRT) DialogRT->Owner().SetActive(false);
    DialogTimeOut = true;

    ShowName(*actor);
    if (!actor->IsPlayer()) return;
    // Must come after showTitle is set and the title image hidden, since ChangeHeroTitle relies on
    // the first and shows the second again.
    ShowTitleOf(*actor);
    Raise(GE_CC_HP_INIT, EventParameter::Get(actor->serverID));
}

// The parent of the fill image, so that hiding it takes the whole gauge away and not just its
// filling.
engine::RectNode* HPBar::HealthFrame() const {
    engine::Node* frame = ValueImage ? ValueImage->GetNode().Parent() : nullptr;
    return frame ? frame->AsRect() : nullptr;
}

void HPBar::ShowName(const CActorObject& actor) {
    if (actor.IsPlayer()) {
        // The player's own bar shows no health here. The name is then written by UpdateGuild, as
        // its colour depends on the player's standing.
        if (engine::RectNode* health = HealthFrame()) health->Owner().SetActive(!self);
        return UpdateGuild();
    }
    if (actor.m_ActorType == AT_PET) return SetPetLevel(actor);
    if (!NameText) return;
    constexpr int withColor = 1409, withLevel = 1410;
    const std::string& color = IsFriend ? FriendColor : MonsterColor;
    // Names of monsters and NPCs go in unchanged; those of the remaining kinds pass through
    // AsTyped.
    if (actor.m_ActorType == AT_MONSTER || actor.m_ActorType == AT_BOSS)
        NameText->text = Format(LocalizeDocument::GetDoc(withColor), playerName, playerLvl, color);
    else if (actor.m_ActorType == AT_NPC)
        NameText->text = playerName;
    else
        NameText->text = Format(LocalizeDocument::GetDoc(withLevel), AsTyped(playerName), playerLvl);
}

// For the player the scripts know which title is worn; the attribute serves for others, and for
// the player when no scripts run. A title of 0 or without a row leaves the image hidden.
void HPBar::ShowTitleOf(const CActorObject& actor) {
    int title = actor.m_BaseAttr->HeroTitle;
    if (auto* scripts = self ? engine::lua::Environment::Current() : nullptr)
        title = scripts->Find("ModelManager.HeroTitleModel.IDWear").As<int>();
    const ConfigRow row = title ? LuaDataConfig::Instance().GetRowData("t_title", title) : ConfigRow();
    if (row) ChangeHeroTitle(row.Get<std::string>("icon"), row.Get<std::string>("effect"));
}

void HPBar::SetPetLevel(const CActorObject& actor) {
    auto* pet = dynamic_cast<const CPetObject*>(&actor);
    if (!pet || !NameText) return;
    const ConfigRow row = pet->PetConfig();
    const auto name = row.Get<std::string>("name");
    if (!pet->m_MasterActor) {
        NameText->text = name;
        return;
    }
    constexpr int ofMaster = 1413;
    static engine::lua::LuaFunction<std::string(int id, int starLevel, std::string master)> describe(
        "ModelManager.HeroModel.GetHeroDesc");
    const std::string master = AsTyped(pet->m_MasterActor->m_BaseAttr->mName);
    NameText->text = describe(row.Get<int>("id"), pet->m_starlevel, master);
    // The scripts describe the pet by its id, stars and master. If they return nothing, a plain
    // text with both names stands in.
    if (NameText->text.empty()) NameText->text = Format(LocalizeDocument::GetDoc(ofMaster), name, master);
}

// Writes name and guild together, so each change of colour also refreshes the guild. Nothing
// happens before Init has set a name.
void HPBar::SetNameTextValue(const std::string& rgb) {
    if (playerName.empty() || !NameText) return;
    constexpr int own = 1412, ownOnCrossMap = 1411, others = 1409;
    const std::string name = AsTyped(playerName);
    std::string line, guild;
    if (self) {
        guild = GuildData::Instance().GuildName;
        // On a map shared by servers the player's line also carries the server's id.
        line = MapMgr::Instance().IsCrossMap()
                   ? Format(LocalizeDocument::GetDoc(ownOnCrossMap), rgb, RoleMgr::Instance().ServerId, name)
                   : Format(LocalizeDocument::GetDoc(own), rgb, name);
    } else {
        const CActorObject* actor = Actor();
        if (actor && actor->m_BaseAttr) guild = actor->m_BaseAttr->mGuildName;
        // Some processions count as players, and have no level.
        line = playerLvl < 1 ? Format(LocalizeDocument::GetDoc(own), rgb, name)
                             : Format(LocalizeDocument::GetDoc(others), name, playerLvl, rgb);
    }
    NameText->text = lordName + " " + line;
    if (m_GuildName) m_GuildName->text = guild.empty() ? "" : "[" + AsTyped(guild) + "]";
    if (MateNameText) MateNameText->text.clear();
}

void HPBar::SetHpImageType(bool isPk) {
    if (ValueImage) ValueImage->sprite = SpriteOf(isPk ? "NewHp:NewCommonHP_Red" : "NewHp:NewCommonHP_Green");
}

void HPBar::InitPKStatus(int status) {
    // Every state other than red and gray gives yellow. Only the name changes, not the health
    // image.
    SetNameTextValue(status == PK_STATE_RED ? RedRgb : status == PK_STATE_GRAY ? GreyRgb : YellowRgb);
}

// The rules run from strongest to weakest and the first that fits decides both the colour of the
// name and that of the gauge.
void HPBar::InitPKStatus(const COtherPlayer& player) {
    auto show = [this](const std::string& rgb, bool isPk) {
        SetNameTextValue(rgb);
        SetHpImageType(isPk);
    };
    constexpr int guildWar = 25;
    PlayerData& role = PlayerData::Instance();
    const int state = player.PKStatus(), faction = role.Attr().Faction;
    const bool isOfTeam = TeamData::Instance().IsInTeam(player.serverID);
    const bool isOfGuild = GuildData::Instance().IsInGuild(player.serverID);
    const MapRow* map = MapMgr::Instance().Map();

    // If both belong to a camp, camps alone decide: a team mate of another camp is still red.
    if (IsCamp(faction) && IsCamp(player.mFaction))
        return faction == player.mFaction ? show(YellowRgb, false) : show(RedRgb, true);
    // On this kind of map and in guild mode, everyone outside the guild is red, whatever their own
    // state.
    if (role.CurPKMode == PK_MODE_GUILD && !isOfGuild && map && map->type == guildWar) return show(RedRgb, true);
    if (state == PK_STATE_RED) return show(RedRgb, true);
    if (role.IsCanAttack(player))
        return show(role.CurPKMode == PK_MODE_EVIL && state == PK_STATE_GRAY ? GreyRgb : RedRgb, true);
    const bool isGray = state == PK_STATE_GRAY;
    // These cannot be attacked. The gray state outweighs the team for the name but not for the
    // gauge: a gray team mate has a grey name and a green gauge.
    show(isGray ? GreyRgb : isOfTeam ? GreenRgb : NormalRgb, isGray && !isOfTeam && !isOfGuild);
}

void HPBar::UpdateGuild() {
    if (self) return InitPKStatus(PlayerData::Instance().CurPKState);
    // An actor that is not a COtherPlayer keeps the name it has.
    if (auto* player = dynamic_cast<COtherPlayer*>(Actor())) InitPKStatus(*player);
}

void HPBar::ChangeMateName(const std::string& name) {
    mateName = name;
    UpdateGuild();
}

void HPBar::ChangeFaction(int iCamp) {
    // Only the other player's change is handled here; a new camp of the player's own does not
    // recolour this bar.
    if (self || !IsCamp(iCamp)) return;
    const bool isOwn = PlayerData::Instance().Attr().Faction == iCamp;
    SetNameTextValue(isOwn ? YellowRgb : RedRgb);
    SetHpImageType(!isOwn);
}

void HPBar::ChangeKiller(bool bShow, const std::string& icon) {
    // The first image is kept for this icon; ShowBuffs fills those from the second on.
    if (showBuff && !BuffImages.empty()) Show(BuffImages[0], bShow ? icon : "");
}

void HPBar::ChangeFlag(const std::string& flag) {
    // The flag shows only where titles do not.
    if (!showTitle) Show(FlagImage, flag);
}

void HPBar::ChangeHeroTitle(const std::string& strIcon, const std::string& effectPath) {
    if (!ImageHeroTitle || !showTitle) return;
    Show(ImageHeroTitle, strIcon);
    if (strIcon.empty()) return;
    ImageHeroTitle->SetNativeSize();
    // The effect must be gone at once, because the next line takes a remaining one as a sign that
    // the right effect is already there. Calling again with the same path therefore keeps the
    // running effect, and an empty path removes it.
    if (TitleEffect && effectPath != TitleEffectPath) engine::DestroyNow(*TitleEffect);
    if (TitleEffect || effectPath.empty()) return;
    TitleEffect = CommonTools::AddSubChild(&ImageHeroTitle->Owner(), effectPath);
    TitleEffectPath = effectPath;
}

void HPBar::ShowDialog(const std::string& dialogText, int time) {
    if (!DialogRT || !DialogText) return;
    DialogText->text = dialogText;
    DialogRT->Owner().SetActive(true);
    // A second call replaces the text and starts the time afresh.
    DialogEndTime = engine::Now() + time;
    DialogTimeOut = false;
}

void HPBar::SetBindNode(engine::SceneObject* owner, const std::string& name) {
    if (!owner) return;
    m_owner = owner;
    engine::Node* child = owner->GetNode().FindChild(name);
    if (!child) LogMgr::LogWarning("{0} has no child {1}. Use self instead.", owner->Name(), name);
    // Without the named child the bar hangs at the owner's own node, so BindNode is always set for
    // a valid owner.
    BindNode = child ? child : &owner->GetNode();
    UpdatePosition();
}

void HPBar::UpdatePosition() {
    if (BindNode) PlaceOverScene(GetNode(), BindNode->Position());
}

void HPBar::SetValue(float v, bool ani) {
    m_CurValue = std::clamp(v, 0.0f, 1.0f);
    if (ValueImage) ValueImage->fillAmount = m_CurValue;
    const float lost = m_MoveValue - m_CurValue;
    if (ani && lost >= 0) {
        // The time to catch up is lost * AniTime + AniBaseTime, so larger losses take longer. With
        // 0.5 lost, an AniTime of 1 and an AniBaseTime of 0.5, that is 1 second at a speed of 0.5.
        // A further hit on the way computes it anew from where the second image stands.
        m_AniSpeed = lost / (lost * AniTime + AniBaseTime);
        return;
    }
    // Health that rises above the second image, or a change without animation, moves both images
    // at once.
    m_MoveValue = m_CurValue;
    if (MoveImage) MoveImage->fillAmount = m_CurValue;
}

void HPBar::UpdateHPShow() {
    if (m_CurValue >= m_MoveValue) return;
    // Stops at the current health, so a long frame cannot carry it below.
    m_MoveValue = std::max(m_MoveValue - m_AniSpeed * engine::World::Current().time.delta, m_CurValue);
    if (MoveImage) MoveImage->fillAmount = m_MoveValue;
}

void HPBar::ShowBuffs() {
    constexpr double every = 0.5;
    const CActorObject* actor = Actor();
    // Looking through the buffs twice a second is enough for icons. Init sets buffTime to 0 so
    // that a new owner need not wait out the last one's interval.
    if (!showBuff || !actor || engine::Now() - buffTime < every) return;
    buffTime = engine::Now();
    size_t next = 1;
    for (const BuffPtr& buff : actor->buffList) {
        const BuffRow* row = buff->desc();
        // Only harmful buffs with an icon are taken, in the order of the list, until the images
        // run out: five images show at most four.
        if (next < BuffImages.size() && row && row->showIcon && row->buff_type == EBBT_NEGATIVE)
            Show(BuffImages[next++], row->icon);
    }
    // Images beyond the last buff are hidden, which also removes the icons of buffs that have
    // ended.
    for (; next < BuffImages.size(); ++next) Show(BuffImages[next], "");
}

void HPBar::FrameStep() {
    UpdateHPShow();
    ShowBuffs();
    // DialogTimeOut is false only after ShowDialog, which has checked DialogRT, so it can be used
    // below without another test.
    if (DialogTimeOut || engine::Now() < DialogEndTime) return;
    DialogTimeOut = true;
    DialogRT->Owner().SetActive(false);
}

// The two forms of InitPKStatus are told apart by their argument types, as the name alone is
// ambiguous.
void HPBar::Describe(engine::TypeBuilder<HPBar>& type) {
    type.Field<&HPBar::ValueImage>()
        .Field<&HPBar::MoveImage>()
        .Field<&HPBar::NameText>()
        .Field<&HPBar::MateNameText>()
        .Field<&HPBar::ImageHeroTitle>()
        .Field<&HPBar::FlagImage>()
        .Field<&HPBar::BuffRT>()
        .Field<&HPBar::BuffImages>()
        .Field<&HPBar::DialogRT>()
        .Field<&HPBar::DialogText>()
        .Field<&HPBar::AniTime>()
        .Field<&HPBar::AniBaseTime>()
        .Field<&HPBar::NameRT>()
        .Field<&HPBar::LordText>()
        .Field<&HPBar::PkLogo>()
        .Property<&HPBar::BarType>()
        .Property<&HPBar::IsFriend>()
        .Property<&HPBar::m_owner>("Owner")
        .Property<&HPBar::BindNode>()
        .Property<&HPBar::GetNode>("SelfRT")
        .Property<&HPBar::TitleEffect>()
        .Property<&HPBar::TitleEffectPath>()
        .Property<&HPBar::DialogEndTime>()
        .Property<&HPBar::DialogTimeOut>()
        .Property<&HPBar::NormalRgb>()
        .Property<&HPBar::YellowRgb>()
        .Property<&HPBar::GreenRgb>()
        .Property<&HPBar::GreyRgb>()
        .Property<&HPBar::RedRgb>()
        .Property<&HPBar::BlueRgb>()
        .Property<&HPBar::MonsterColor>()
        .Property<&HPBar::FriendColor>()
        .Method<&HPBar::Init>()
        .Method<&HPBar::SetBindNode>()
        .Method<&HPBar::SetValue>()
        .Method<&HPBar::SetPetLevel>()
        .Method<engine::Overload<int>(&HPBar::InitPKStatus)>()
        .Method<engine::Overload<const COtherPlayer&>(&HPBar::InitPKStatus)>()
        .Method<&HPBar::ChangeHeroTitle>()
        .Method<&HPBar::ChangeFaction>()
        .Method<&HPBar::ChangeMateName>()
        .Method<&HPBar::UpdateGuild>()
        .Method<&HPBar::ChangeKiller>()
        .Method<&HPBar::ChangeFlag>()
        .Method<&HPBar::ShowDialog>();
}

}  // namespace Orvex
