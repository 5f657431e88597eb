/*
 * Turns typed orders such as "wolf monster 12 30 40" into the records that a server sends to its
 * clients. The first word names an actor, the second says what it does, and the rest are numbers.
 * Obey finds the method for the second word in a table; that method reads the numbers, updates the
 * actor kept under the name and sends the record. AddOrders passes one Director to the GM commands
 * and to AddChat, so both act on the same actors. An actor has to enter before it obeys anything
 * else, except "me", the player of the link.
 */
#include <algorithm>
#include <cmath>
#include <iostream>
#include <map>
#include <memory>
#include <sstream>

#include "client/actors/entity/AttrTypes.h"
#include "client/actors/spawn/EntityType.h"
#include "client/net/records/Combat.h"
#include "client/net/records/Login.h"
#include "client/net/records/Scene.h"
#include "demo/Features.h"
#include "demo/GameServer.h"
#include "demo/Unpack.h"

namespace demo {

using namespace Orvex;

namespace {

constexpr int fullHP = 100;

// Many records carry places as whole thousandths: 12.3456 becomes 12346. Rounding keeps a product
// such as 289.99999 from ending one too low. The result fits int32_t up to about 2.1 million units
// either way.
int32_t Thousandths(double value) { return static_cast<int32_t>(std::lround(value * 1000)); }

/// Those who obey one game master.
class Stage {
public:
    Stage(GameServer& server, int64_t firstID) : m_server(server), m_nextID(firstID) {}

    // The name is looked up with [], so its first mention makes an actor with id 0. The handler
    // gets the stream behind the first two words and reads its numbers from there, in the order
    // given in the table.
    void Obey(GameLink& link, const std::string& order) {
        std::istringstream words(order);
        std::string who, what;
        words >> who >> what;
        Actor& actor = m_actors[who];
        // The player's id and place are taken from the link again for each order, so they follow
        // link.view; only its HP is kept here.
        if (who == "me") actor = {link.role, EnEntType_Player, link.view.x, link.view.z, actor.hp};
        auto call = orders.find(what);
        // An id of 0 means not there, and such a name can only enter. The same check refuses an
        // unknown order before call is dereferenced.
        if (call == orders.end() || (!actor.id && what != "monster" && what != "player" && what != "pet"))
            std::cerr << "Nobody can obey: " << order << '\n';
        else
            (this->*call->second)(link, actor, words);
    }

private:
    struct Actor {
        int64_t id = 0;
        int8_t kind = 0;
        double x = 0, z = 0;
        int hp = fullHP;
    };
    using Words = std::istringstream;

    static const std::map<std::string, void (Stage::*)(GameLink&, Actor&, Words&)> orders;

    // The default counts when a number is missing or can't be read. The stream then stays failed,
    // so the later numbers fall back too: "wolf hit 1001 25" gives damage 25, then kind 1 and
    // flags 0. To set a later number, write those before it.
    template <class T>
    static T Next(Words& words, T otherwise = 0) {
        T value;
        return words >> value ? value : otherwise;
    }

    /// Its attacker: whoever else is there. The client shows its own player's hits without the server, so that one is
    /// taken last.
    int64_t Rival(const Actor& actor) const {
        // The actor's own id marks that nobody was found yet, and is the answer when nobody else
        // is there. The map runs by name and a later name replaces an earlier one: among ape, me
        // and wolf, ape's rival is first me, then wolf; wolf's is ape, as me is passed over once
        // another is found.
        int64_t rival = actor.id;
        for (auto& [name, other] : m_actors)
            if (other.id && other.id != actor.id && (rival == actor.id || name != "me")) rival = other.id;
        return rival;
    }
    void Send(int16_t id, const MsgData& record) { m_server.Send(id, record); }

    // The common end of EnterMonster and EnterPlayer. They must read their own number first,
    // because the next two in the stream are taken as the place, by default the player's. Each
    // entry gets a new id, even under a name used before.
    template <class Record>
    void Enter(GameLink& link, Actor& actor, Words& words, Record record) {
        record.Mapid = link.view.instance;
        record.Guid = actor.id = m_nextID++;
        record.ObjType = static_cast<uint8_t>(actor.kind);
        record.PosX = Thousandths(actor.x = Next(words, link.view.x));
        record.PosY = Thousandths(actor.z = Next(words, link.view.z));
        record.CurHp = record.MaxHp = actor.hp = fullHP;
        Send(NetMsgDef::S_OBJENTERSCENE, record);
    }
    void EnterMonster(GameLink& link, Actor& actor, Words& words) {
        MsgData_sSceneObjectEnterMonster record;
        actor.kind = EnEntType_Monster;
        record.ConfigID = Next<int>(words);
        record.Speed = 4000;
        record.Faction = 2;
        Enter(link, actor, words, record);
    }
    void EnterPlayer(GameLink& link, Actor& actor, Words& words) {
        MsgData_sSceneObjectEnterHuman record;
        actor.kind = EnEntType_Player;
        record.Prof = Next<int>(words);
        std::copy_n("Ren", 3, record.RoleName.begin());
        record.Speed = 4000;
        record.Level = 1;
        record.Faction = 1;
        Enter(link, actor, words, record);
    }
    /// Of the player.
    void EnterPet(GameLink& link, Actor& actor, Words& words) {
        // The same steps as in Enter, but with an owner, the role whose link gave the order, and
        // without setting HP in the record.
        MsgData_sSceneObjectEnterPet record;
        actor.kind = EnEntType_Pet;
        record.Mapid = link.view.instance;
        record.Guid = actor.id = m_nextID++;
        record.ObjType = static_cast<uint8_t>(actor.kind);
        record.ConfigID = Next<int>(words);
        record.PosX = Thousandths(actor.x = Next(words, link.view.x));
        record.PosY = Thousandths(actor.z = Next(words, link.view.z));
        record.Owner = link.role;
        record.Speed = 4000;
        record.Job = 1;
        Send(NetMsgDef::S_OBJENTERSCENE, record);
    }
    void Leave(GameLink&, Actor& actor, Words&) {
        // The record needs the id and kind, so the actor is cleared only after sending. Its name,
        // unless it is "me", then obeys nothing until it enters again.
        MsgData_sSceneObjectLeaveNotify leave;
        leave.ObjectID = static_cast<uint64_t>(actor.id);
        leave.ObjectType = actor.kind;
        Send(NetMsgDef::S_OBJLEAVESCENE, leave);
        actor = {};
    }

    // The place goes into the record as it is, not in thousandths. Numbers left out mean 0 here,
    // not the present place.
    void Place(GameLink& link, Actor& actor, Words& words) {
        MsgData_sChangePos place;
        place.RoleID = actor.id;
        place.PosX = actor.x = Next<double>(words);
        place.PosY = actor.z = Next<double>(words);
        // Obey fills "me" from link.view, so without this the player's next order would start from
        // the old place.
        if (actor.id == link.role) link.view.x = actor.x, link.view.z = actor.z;
        Send(NetMsgDef::S_CHANGE_POS, place);
    }
    void Walk(GameLink&, Actor& actor, Words& words) {
        // Read into locals first, because S_OTHERMOVETO also needs the place where the walk
        // starts, which is still in actor.
        auto toX = Next<double>(words), toZ = Next<double>(words);
        if (actor.kind == EnEntType_Monster) {
            MsgData_sMonsterMoveTo move;
            move.RoleID = actor.id;
            move.DestX = Thousandths(toX);
            move.DestY = Thousandths(toZ);
            Send(NetMsgDef::S_MONSTERMOVETO, move);
        } else {
            MsgData_sOtherMoveTo move;
            move.RoleID = actor.id;
            move.ObjType = actor.kind;
            move.SrcX = Thousandths(actor.x);
            move.SrcY = Thousandths(actor.z);
            move.DestX = Thousandths(toX);
            move.DestY = Thousandths(toZ);
            Send(NetMsgDef::S_OTHERMOVETO, move);
        }
        // The walk counts as finished at once: a later stop without numbers halts anyone but "me"
        // at its end, not halfway.
        actor.x = toX;
        actor.z = toZ;
    }
    void Stop(GameLink&, Actor& actor, Words& words) {
        MsgData_sOtherMoveStop stop;
        stop.RoleID = actor.id;
        stop.ObjType = actor.kind;
        stop.StopX = Thousandths(actor.x = Next(words, actor.x));
        stop.StopY = Thousandths(actor.z = Next(words, actor.z));
        // In thousandths of a radian, while Turn passes on plain radians.
        stop.Dir = Thousandths(Next<double>(words));
        Send(NetMsgDef::S_OTHERMOVESTOP, stop);
    }
    void Turn(GameLink&, Actor& actor, Words& words) {
        MsgData_sOtherChangeDir turn;
        turn.GUID = actor.id;
        turn.ObjType = actor.kind;
        turn.Dir = Next<double>(words);
        Send(NetMsgDef::S_OTHERCHANGEDIR, turn);
    }

    void TellHP(const Actor& actor) {
        MsgData_sRoleAttrInfoNotify change;
        change.RoleID = actor.id;
        change.ObjectType = actor.kind;
        for (auto [type, value] : {std::pair{EStatType::eaMaxHp, fullHP}, {EStatType::eaHp, actor.hp}}) {
            MsgData_sClientAttr& attr = change.AttrList.emplace_back();
            attr.AttrType = static_cast<int8_t>(type);
            attr.AttrValue = value;
        }
        change.AttrCount = static_cast<uint32_t>(change.AttrList.size());
        Send(NetMsgDef::S_ROLEATTRINFO, change);
    }
    // The effect is sent before the HP that follows from it. HP stays between 0 and fullHP: 30
    // damage takes 100 to 70, 90 more takes it to 0, and negative damage heals. Reaching 0 sends
    // no death; that takes a kill order.
    void Hit(GameLink&, Actor& actor, Words& words) {
        MsgData_sCastEffect effect;
        effect.CasterID = Rival(actor);
        effect.TargetID = actor.id;
        effect.SkillID = effect.EffectID = Next(words, 1001);
        effect.Damage = Next(words, 10);
        effect.DamagaType = Next(words, 1);
        effect.Flags = Next(words, 0);
        Send(NetMsgDef::S_CASTEFFECT, effect);
        actor.hp = std::clamp(actor.hp - static_cast<int>(effect.Damage), 0, fullHP);
        TellHP(actor);
    }
    // Only begins the skill: nobody loses HP until a hit order. PosX and PosY are the player's
    // place, CasterPosX and CasterPosY the actor's.
    void Cast(GameLink& link, Actor& actor, Words& words) {
        MsgData_sCastBegan cast;
        cast.CasterID = actor.id;
        cast.SkillID = Next(words, 1001);
        cast.TargetID = Rival(actor);
        cast.PosX = Thousandths(link.view.x);
        cast.PosY = Thousandths(link.view.z);
        cast.CasterPosX = Thousandths(actor.x);
        cast.CasterPosY = Thousandths(actor.z);
        Send(NetMsgDef::S_CASTBEGIN, cast);
    }
    void Push(GameLink&, Actor& actor, Words& words) {
        MsgData_sKnockBack push;
        push.CasterID = Rival(actor);
        push.TargetID = actor.id;
        push.MotionSpeed = 10;
        push.MotionTime = 300;
        push.PosX = actor.x = Next(words, actor.x);
        push.PosY = actor.z = Next(words, actor.z);
        Send(NetMsgDef::S_KNOCKBACK, push);
    }
    void Kill(GameLink&, Actor& actor, Words&) {
        MsgData_sObjDeadInfo death;
        death.ID = actor.id;
        death.ObjectType = actor.kind;
        death.KillerID = Rival(actor);
        death.KillerSkillID = 1001;
        actor.hp = 0;
        Send(NetMsgDef::S_OBJDEAD, death);
    }
    void Revive(GameLink&, Actor& actor, Words&) {
        MsgData_sRevive revival;
        revival.RoleID = actor.id;
        revival.PosX = actor.x;
        revival.PosY = actor.z;
        Send(NetMsgDef::S_REVIVE, revival);
        actor.hp = fullHP;
        TellHP(actor);
    }

    void Earn(GameLink& link, Actor&, Words& words) {
        // Read in a statement of its own, because C++ doesn't fix the order in which arguments are
        // evaluated and exp comes before gold in the order.
        const auto exp = Next<double>(words);
        link.Earn(exp, Next<double>(words));
    }

    void Rest(GameLink&, Actor& actor, Words&) {
        actor.hp = fullHP;
        TellHP(actor);
    }

    /// An actor has one buff of each kind at a time.
    static int64_t BuffOf(const Actor& actor, int kind) { return actor.id * 1000 + kind; }
    // The instance id is worked out, not stored: kind 7 on actor 60001 is 60001007. Prolong and
    // Free get the same id from the same kind, so no list of buffs is needed. Kinds from 1000 up
    // would run into the next actor's ids.
    void Buff(GameLink&, Actor& actor, Words& words) {
        MsgData_sAddBuffer buff;
        buff.TargetID = actor.id;
        buff.CasterID = Rival(actor);
        buff.BufferTemplateID = Next<int>(words);
        buff.BufferInstanceID = BuffOf(actor, buff.BufferTemplateID);
        buff.Life = Next<int>(words);
        Send(NetMsgDef::S_ADDBUFF, buff);
    }
    void Prolong(GameLink&, Actor& actor, Words& words) {
        MsgData_sUpdateBuffer buff;
        buff.BufferInstanceID = BuffOf(actor, Next<int>(words));
        buff.Life = Next<int>(words);
        buff.Count = 1;
        Send(NetMsgDef::S_UPDATEBUFF, buff);
    }
    void Free(GameLink&, Actor& actor, Words& words) {
        MsgData_sDelBuffer buff;
        buff.TargetID = actor.id;
        buff.BufferTemplateID = Next<int>(words);
        buff.BufferInstanceID = BuffOf(actor, buff.BufferTemplateID);
        Send(NetMsgDef::S_DELBUFF, buff);
    }
    void Look(GameLink&, Actor& actor, Words& words) {
        MsgData_sPlayerShowChanged change;
        change.RoleID = actor.id;
        change.Type = Next<int>(words);
        change.Value = Next<int>(words);
        Send(NetMsgDef::S_PLAYER_SHOW_CHANGED, change);
    }
    void Morph(GameLink&, Actor& actor, Words& words) {
        MsgData_sChangeBegin change;
        change.ID = actor.id;
        change.ChangeID = Next<uint32_t>(words, 1);
        change.ChangeTime = Next(words, 10000);
        Send(NetMsgDef::S_CHANGEBEGIN, change);
    }
    void Unmorph(GameLink&, Actor& actor, Words&) {
        MsgData_sChangeEnd change;
        change.ID = actor.id;
        Send(NetMsgDef::S_CHANGEEND, change);
    }

    void Give(GameLink& link, Actor&, Words& words) {
        const int item = Next<int>(words);
        m_server.Give(link, item, Next(words, 1));
    }

    void Mute(GameLink& link, Actor&, Words&) { link.isMute = true; }
    void Cut(GameLink& link, Actor&, Words& words) {
        // A missing number, 0 and one too large for int16_t all come out as 0, and so cut the link
        // now.
        if (auto id = Next<int16_t>(words))
            m_server.Misbehave({.cutAt = id});
        else
            link.Cut();
    }

    // Only referred to, so the server has to outlive the stage.
    GameServer& m_server;
    std::map<std::string, Actor> m_actors;
    int64_t m_nextID;
};

// Numbers in brackets can be left out. Places are world units, times milliseconds, directions radians.
const std::map<std::string, void (Stage::*)(GameLink&, Stage::Actor&, Stage::Words&)> Stage::orders = {
    {"monster", &Stage::EnterMonster},  // row [x z]
    {"player", &Stage::EnterPlayer},    // job [x z]
    {"pet", &Stage::EnterPet},          // row [x z]
    {"leave", &Stage::Leave},
    {"place", &Stage::Place},      // x z: is there at once
    {"walk", &Stage::Walk},        // x z
    {"stop", &Stage::Stop},        // [x z direction]
    {"turn", &Stage::Turn},        // direction
    {"cast", &Stage::Cast},        // [skill]: at whoever else is there
    {"hit", &Stage::Hit},          // [skill damage kind flags]: the flags as in FlyTextManager.h
    {"push", &Stage::Push},        // x z
    {"kill", &Stage::Kill},        //
    {"revive", &Stage::Revive},    //
    {"rest", &Stage::Rest},        // has its full HP again
    {"earn", &Stage::Earn},        // exp [gold]: for the player
    {"buff", &Stage::Buff},        // row time
    {"prolong", &Stage::Prolong},  // row time
    {"free", &Stage::Free},        // row
    {"look", &Stage::Look},        // what value: a player's, by the types in ShowChanges.cpp
    {"morph", &Stage::Morph},      // [row time]
    {"unmorph", &Stage::Unmorph},
    {"give", &Stage::Give},  // item [count]: into the own bag
    {"mute", &Stage::Mute},  // the player's client hears nothing more until its next link, but is heard
    {"cut", &Stage::Cut},    // [id]: the link ends now, or at the next request of that id
};

}  // namespace

// The shared_ptr lets copies of the Director command the same actors and draw ids from one
// counter. A second call makes a separate Stage, which needs its own range of ids.
Director MakeDirector(GameServer& server, int64_t firstID) {
    return [stage = std::make_shared<Stage>(server, firstID)](GameLink& link, const std::string& order) {
        stage->Obey(link, order);
    };
}

void AddOrders(GameServer& server) {
    const Director direct = MakeDirector(server, 60001);
    server.On(NetMsgDef::C_GMCOMMAND, [direct](GameLink& link, const Request& request) {
        auto command = Unpacked<MsgData_GMCommand>(request);
        direct(link, {command.command.begin(), command.command.end()});
    });
    AddChat(server, direct);
}

}  // namespace demo
