/*
 * Holds the role's magic keys, their god pieces and their reroll results, and picks the key skill
 * to cast in a fight. Server events fill the three containers, and the getters search them and
 * give null or 0 when nothing fits. The automatic cast goes from OnAutoUse through
 * GetUseMagicKeySkillID to the SkillCastMgr, while OnUse only shows an effect. Models, names,
 * scales and skill IDs come from script config through the cached Lua functions.
 */
#include "client/features/player/MagicKeyDataMgr.h"

#include <algorithm>

#include "client/actors/entity/CActorObject.h"
#include "client/actors/skills/SkillCastMgr.h"
#include "client/actors/skills/SkillEffectShow.h"
#include "client/config/BagType.h"
#include "client/config/SkillRows.h"
#include "client/features/items/BagDataLua.h"
#include "client/net/game/Hear.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

// Uses find, since operator[] would leave a null entry behind for an unknown guid, and First would
// then dereference it.
template <class Map>
typename Map::mapped_type At(const Map& map, int64_t guid) {
    auto found = map.find(guid);
    return found == map.end() ? nullptr : found->second;
}

// Goes through the map in the order of the guids, so among several matches the lowest guid wins.
// The map must not hold null pointers.
template <class Map, class Test>
typename Map::mapped_type First(const Map& map, Test test) {
    auto found = std::ranges::find_if(map, [&](auto& pair) { return test(*pair.second); });
    return found == map.end() ? nullptr : found->second;
}

}  // namespace

void MagicKeyDataMgr::ResisterMsg() {
    Hear<&MagicKeyDataMgr::OnKeys>(GE_SC_UPDATEMAGICKEYINFO, this);
    Hear<&MagicKeyDataMgr::OnGodInfos>(GE_SC_RETURNMAGICKEYGODINFOS, this);
    Hear<&MagicKeyDataMgr::OnWashInfo>(GE_SC_MagicKeyWashInfo, this);
    Hear<&MagicKeyDataMgr::OnAutoUse>(GE_AutoUseMagicKeySkill, this);
    Hear<&MagicKeyDataMgr::OnUse>(GE_UseMagicKeySkill, this);
}

void MagicKeyDataMgr::OnKeys(const MsgData_sUpdateMagicKeyInfo& keys) {
    for (const MsgData_sMagickeyinfo& key : keys.items)
        mMagicKeyInfo[key.guid] =
            std::make_shared<cMagickeyinfo>(cMagickeyinfo{key, GetMagickeySkillID(key.magickeyID)});
}

void MagicKeyDataMgr::OnGodInfos(const MsgData_sReturnMagicKeyGodInfos& pieces) {
    for (const cGodInfosList& piece : pieces.items) mGodInfosList[piece.guid] = std::make_shared<cGodInfosList>(piece);
}

// There is one record for each MagicKeyMakeOrder. A new one goes to the end, so the front one,
// which GetWashMaker returns, stays the first that arrived.
void MagicKeyDataMgr::OnWashInfo(const MsgData_sMagicKeyWashInfo& washes) {
    for (const WashMaker& wash : washes.items) {
        auto held = std::ranges::find_if(
            mWashMaker, [&](auto& known) { return known->MagicKeyMakeOrder == wash.MagicKeyMakeOrder; });
        if (held == mWashMaker.end())
            mWashMaker.push_back(std::make_shared<WashMaker>(wash));
        else
            **held = wash;
    }
}

int MagicKeyDataMgr::GetUseMagicKeySkillID() const {
    SkillCastMgr* book = ModuleMgr::MM().GSkillCastMgr.Get();
    if (!book) return 0;
    // With best at -1, a skill of priority 0 can still be chosen, but one of a negative priority
    // can't.
    int chosen = 0, best = -1;
    // Hits ask often: the scripts' bag comes last.
    for (auto& [guid, key] : mMagicKeyInfo) {
        // A skill that is cooling down is treated like one without a row, which also saves looking
        // the row up.
        const SkillRow* skill = book->InCDCoolState(key->activeSkillID) ? nullptr : SkillRow::Find(key->activeSkillID);
        // Only a higher priority replaces the choice, so on a tie the lower guid stays: priorities
        // 2, 5, 5 give the second key. It also spares the bag lookup for keys that couldn't win.
        if (!skill || skill->priority <= best) continue;
        const auto item = BagDataLua::Instance().GetItemInfoByUID(guid);
        // The handlers here add and replace keys but don't erase them, so being in mMagicKeyInfo
        // doesn't prove that the key lies in its bag.
        if (!item || item.Get<int>("Bag") != TIEM_BAG_TYPE_MAGICKEY) continue;
        // Set only after the bag check, or a key outside the bag would shut out weaker ones that
        // are in it.
        best = skill->priority;
        chosen = key->activeSkillID;
    }
    return chosen;
}

void MagicKeyDataMgr::OnAutoUse() {
    // A result above 0 also means that the SkillCastMgr exists, because GetUseMagicKeySkillID
    // returns 0 without it.
    if (int skill = GetUseMagicKeySkillID(); skill > 0) ModuleMgr::MM().GSkillCastMgr->CastSkill(skill);
}

void MagicKeyDataMgr::OnUse(const EventParameter& use) {
    // An event whose object isn't an actor is ignored.
    if (auto* actor = use.objParameter.As<CActorObject*>()) SkillEffectShow::CreateMagicKey(*actor, use.intParameter);
}

std::shared_ptr<cMagickeyinfo> MagicKeyDataMgr::GetMagicKeyInfo(int64_t guid) const { return At(mMagicKeyInfo, guid); }
std::shared_ptr<cGodInfosList> MagicKeyDataMgr::GetGodInfosList(int64_t guid) const { return At(mGodInfosList, guid); }
std::shared_ptr<cGodInfosList> MagicKeyDataMgr::GetGodInfoListById(int id) const {
    return First(mGodInfosList, [id](auto& piece) { return piece.id == id; });
}
std::shared_ptr<cGodInfosList> MagicKeyDataMgr::GetGodInfoListByMagicKey(int64_t magicGuid) const {
    return First(mGodInfosList, [magicGuid](auto& piece) { return piece.magicGuid == magicGuid; });
}
std::shared_ptr<WashMaker> MagicKeyDataMgr::GetWashMaker() const {
    return mWashMaker.empty() ? nullptr : mWashMaker.front();
}

int MagicKeyDataMgr::GetGodInfoListNumById(int id) const {
    // Counts pieces, not kinds: two pieces with the same id but different guids give 2.
    return static_cast<int>(std::ranges::count_if(mGodInfosList, [id](auto& piece) { return piece.second->id == id; }));
}

// The bag names the worn key by its UID, and the record is then found by that guid. It is null
// until OnKeys has brought that key, and both getters below then give 0.
std::shared_ptr<cMagickeyinfo> MagicKeyDataMgr::Master() const {
    return GetMagicKeyInfo(BagDataLua::Instance().GetItemInfo(TIEM_BAG_TYPE_MAGICKEY, 0).Get<int64_t>("UID"));
}
int MagicKeyDataMgr::GetMasterMagicKey() const {
    auto key = Master();
    return key ? key->told.magickeyID : 0;
}
int MagicKeyDataMgr::GetMasterMagicKeyStar() const {
    auto key = Master();
    return key ? key->told.starCount : 0;
}

int MagicKeyDataMgr::GetMagickeyModelByStar(int id, int star) {
    // Stars 1 to 10 give "model1", 11 to 20 "model2": for star 20, 19 / 10 is 1, plus 1 is 2. Star
    // 0 also gives "model1", since -1 / 10 truncates to 0. The 64 bits keep the subtraction from
    // overflowing at the lowest int.
    return Row(id).Get<int>("model" + std::to_string((int64_t{star} - 1) / 10 + 1));
}
float MagicKeyDataMgr::GetMagickeyModelScale(int id) {
    const ConfigRow row = Row(id);
    // Without a row the model keeps its natural size; a scale of 0 would make it vanish.
    return row ? row.Get<float>("scale") : 1;
}

void MagicKeyDataMgr::Describe(engine::TypeBuilder<MagicKeyDataMgr>& type) {
    type.Property<&MagicKeyDataMgr::Instance>()
        .Property<&MagicKeyDataMgr::Power>()
        .Property<&MagicKeyDataMgr::mMagicKeyInfo>()
        .Property<&MagicKeyDataMgr::mGodInfosList>()
        .Property<&MagicKeyDataMgr::mWashMaker>()
        .Method<&MagicKeyDataMgr::GetMagicKeyInfo>()
        .Method<&MagicKeyDataMgr::GetGodInfosList>()
        .Method<&MagicKeyDataMgr::GetGodInfoListById>()
        .Method<&MagicKeyDataMgr::GetGodInfoListByMagicKey>()
        .Method<&MagicKeyDataMgr::GetWashMaker>()
        .Method<&MagicKeyDataMgr::GetGodInfoListNumById>()
        .Method<&MagicKeyDataMgr::GetMasterMagicKey>()
        .Method<&MagicKeyDataMgr::GetMasterMagicKeyStar>()
        .Method<&MagicKeyDataMgr::GetUseMagicKeySkillID>()
        .Method<&MagicKeyDataMgr::GetMagickeySkillID>()
        .Method<&MagicKeyDataMgr::GetMagickeyModel>()
        .Method<&MagicKeyDataMgr::GetMagickeyModelByStar>()
        .Method<&MagicKeyDataMgr::GetMagickeyModelScale>()
        .Method<engine::Overload<int>(&MagicKeyDataMgr::GetMagickeyName)>()
        .Method<engine::Overload<int, int>(&MagicKeyDataMgr::GetMagickeyName)>();
}

void cMagickeyinfo::Describe(engine::TypeBuilder<cMagickeyinfo>& type) {
    type.Property<&cMagickeyinfo::activeSkillID>();
    type.Info().base = &engine::TypeOf<MsgData_sMagickeyinfo>();
    // The record is a member, not a C++ base class, so the type system needs this step from the
    // key to its told part before scripts can read the record's fields on the key.
    type.Info().toBase = [](void* self) -> void* { return &static_cast<cMagickeyinfo*>(self)->told; };
}

}  // namespace Orvex
