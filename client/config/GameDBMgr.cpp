/*
 * Loads four skill documents into hash maps and answers lookups from them. A routine opens the
 * documents in turn and hands the rows of each to its reader, which fills a local map and moves it
 * into the member at the end. Lookups before that find nothing. The compose rules are the one part
 * that changes after loading: choosing a rule by order depends on numbers that
 * SetComposeSkillOrder shifts after a use and ResetComposeSkillOrder restores.
 */
#include "client/config/GameDBMgr.h"

#include <chrono>

#include "client/config/CustomXML.h"
#include "client/config/SkillDisplayReader.h"
#include "client/config/XmlValues.h"
#include "client/core/CoreEntry.h"
#include "client/core/GameTimeMgr.h"
#include "client/core/LogMgr.h"
#include "engine/core/World.h"
#include "engine/math/Random.h"

namespace Orvex {

namespace {

// The order of the two matters: (1, 2) and (2, 1) are different keys. The cast keeps a negative
// second value out of the upper half.
int64_t Pair(int first, int second) { return (int64_t{first} << 32) | static_cast<uint32_t>(second); }

// Returns a copy of the value, or a default-made one, which is null for the shared pointers stored
// here.
template <class Map, class Key>
typename Map::mapped_type Lookup(const Map& map, const Key& key) {
    auto found = map.find(key);
    return found == map.end() ? typename Map::mapped_type() : found->second;
}

}  // namespace

void GameDBMgr::loadDatas(float timeScal) { StartRoutine(loadFiles(timeScal)); }

engine::Routine GameDBMgr::loadFiles(float timeScal) {
    LogMgr::Log(
        "------------------------------------加载XML    "
        "开始-------------------------------------------------------------------------------timeScal:{0}",
        timeScal);
    CoreEntry::gTimeMgr()->SetTimeScale(1);
    auto start = std::chrono::steady_clock::now();
    m_Instance = this;
    // Emptied up front, so after a reload a document that can't be opened leaves its map empty
    // instead of holding older rows.
    m_SkillClassDisplayDescMap.clear();
    m_composeSkillDescList.clear();
    m_changeSkillDescList.clear();
    m_skillBehitDisplayMap.clear();

    struct Document {
        const char* path;
        void (GameDBMgr::*read)(const std::string& path, const Rows&);
    };
    constexpr Document documents[] = {{"Data/skill/SkillClassDisplayDesc", &GameDBMgr::ReadSkillClassDisplay},
                                      {"Data/skill/ComposeSkillDesc", &GameDBMgr::ReadComposeSkill},
                                      {"Data/skill/ChangeSkillDesc", &GameDBMgr::ReadChangeSkill},
                                      {"Data/skill/SkillBehitDisplayDesc", &GameDBMgr::ReadSkillBehitDisplay}};
    for (const Document& document : documents) {
        CustomXML xml;
        if (xml.OpenXml(document.path, true)) {
            engine::World::Guarded(std::string(document.path) + " is damaged",
                                   [&] { (this->*document.read)(document.path, xml.ReadAll()); });
            continue;
        }
        LogMgr::Log("open xml faild! {0}", document.path);
        // Only a document that fails to open costs a frame; the others are read one after another
        // without a pause.
        co_await engine::NextFrame();
    }
    std::chrono::duration<float> taken = std::chrono::steady_clock::now() - start;
    LogMgr::Log("------------------------------------加载XML结束---------------------------------------:{0}",
                taken.count());
}

void GameDBMgr::ReadSkillClassDisplay(const std::string& path, const Rows& rows) {
    // Filled apart from the member, so an exception on the way leaves the member untouched. The
    // other readers do the same.
    decltype(m_SkillClassDisplayDescMap) skills;
    ReadEach(path, rows, "skillID", [&](const engine::XmlNode& row) {
        auto skill = Orvex::ReadSkillClassDisplay(row);
        // emplace keeps the first row of a skill; a repeated one is only logged.
        if (!skills.emplace(skill->skillID, skill).second)
            LogMgr::LogError("SkillClassDisplayDescMap ID 重复 skillID:{0}", skill->skillID);
    });
    m_SkillClassDisplayDescMap = std::move(skills);
}

void GameDBMgr::ReadComposeSkill(const std::string& path, const Rows& rows) {
    decltype(m_composeSkillDescList) rules;
    ReadEach(path, rows, "srcSkillID", [&](const engine::XmlNode& row) {
        auto rule = std::make_shared<ComposeSkillDesc>(Orvex::ReadComposeSkill(row));
        rules[Pair(rule->srcSkillID, rule->dstSkillID)].push_back(std::move(rule));
    });
    m_composeSkillDescList = std::move(rules);
}

void GameDBMgr::ReadChangeSkill(const std::string& path, const Rows& rows) {
    decltype(m_changeSkillDescList) changes;
    ReadEach(path, rows, "srcSkillID", [&](const engine::XmlNode& row) {
        ChangeSkillDesc change = Orvex::ReadChangeSkill(row);
        changes.emplace(Pair(change.srcSkillID, change.changeType), change.dstSkillID);  // the first one counts
    });
    m_changeSkillDescList = std::move(changes);
}

void GameDBMgr::ReadSkillBehitDisplay(const std::string& path, const Rows& rows) {
    decltype(m_skillBehitDisplayMap) reactions;
    ReadEach(path, rows, "weight", [&](const engine::XmlNode& row) {
        auto reaction = std::make_shared<SkillBehitDisplayDesc>(Orvex::ReadSkillBehitDisplay(row));
        int key = HashCodeForShort2(reaction->skillWeight, reaction->creatureBody, 100);
        if (!reactions.emplace(key, std::move(reaction)).second)
            LogMgr::LogError("SkillBehitDisplayDesc has the key {0} twice", key);
    });
    m_skillBehitDisplayMap = std::move(reactions);
}

std::shared_ptr<const SkillClassDisplayDesc> GameDBMgr::GetSkillClassDisplayDesc(int skillID) const {
    return Lookup(m_SkillClassDisplayDescMap, skillID);
}

std::shared_ptr<const ComposeSkillDesc> GameDBMgr::GetComposeSkillDesc(int srcSkillID, int dstSkillID) const {
    auto found = m_composeSkillDescList.find(Pair(srcSkillID, dstSkillID));
    if (found == m_composeSkillDescList.end()) return nullptr;
    const ComposeRules& rules = found->second;
    // A single rule is returned whatever its order or ratio.
    if (rules.size() == 1) return rules.front();

    std::shared_ptr<const ComposeSkillDesc> chosen;
    // The first rule in the file decides for the whole pair whether it goes by order or by ratio.
    if (rules.front()->isOrder) {
        // The highest order wins, and the earlier rule on a tie. Since best starts at 0, rules
        // with an order of 0 or less are never chosen, and the answer is null if there are no
        // others.
        for (int best = 0; auto& rule : rules) {
            if (rule->order <= best) continue;
            best = rule->order;
            chosen = rule;
        }
        return chosen;
    }
    int total = 0;
    for (auto& rule : rules) {
        // A ratio of 100 or more wins at once, without a draw; of several, the first in the file.
        if (rule->ratio > 99) return rule;
        total += std::max(rule->ratio, 0);
    }
    // Ratios 30, 0 and 70 make a total of 100. A draw of 45 isn't below 30, so 30 is taken off,
    // the zero is skipped, and 15 is below 70: the third rule is chosen.
    int drawn = engine::RandomInt(0, total);
    for (auto& rule : rules) {
        if (rule->ratio <= 0) continue;
        if (drawn < rule->ratio) return rule;
        drawn -= rule->ratio;
    }
    return nullptr;
}

void GameDBMgr::SetComposeSkillOrder(int srcSkillID, int dstSkillID, int composeSkillID) {
    auto found = m_composeSkillDescList.find(Pair(srcSkillID, dstSkillID));
    if (found == m_composeSkillDescList.end()) return;
    auto count = static_cast<int>(found->second.size());
    // The used rule falls by count - 1 and the others rise by 1. Orders 3, 2, 1 become 1, 3, 2
    // after the first is used, so the second is next, and three uses lead back to 3, 2, 1. An
    // unknown composeSkillID raises all alike, which keeps their ranking.
    for (auto& rule : found->second) rule->order += rule->composeSkillID == composeSkillID ? 1 - count : 1;
}

void GameDBMgr::ResetComposeSkillOrder(int dstSkillID) {
    // The keys lead with the source skill, so finding a target skill takes a walk over all pairs.
    // A defaultorder of 0 leaves the current order alone.
    for (auto& [pair, rules] : m_composeSkillDescList)
        for (auto& rule : rules)
            if (rule->dstSkillID == dstSkillID && rule->defaultorder != 0) rule->order = rule->defaultorder;
}

int GameDBMgr::GetChangeSkillID(int srcSkillID, int type) const {
    auto found = m_changeSkillDescList.find(Pair(srcSkillID, type));
    return found == m_changeSkillDescList.end() ? -1 : found->second;
}

// With factor 100, 2 and 5 give 205, but so do 1 and 105: keys are sure to differ only while
// value2 stays from 0 to factor - 1. Beyond 16 bits the values wrap, so 65537 counts as 1.
int GameDBMgr::HashCodeForShort2(int value1, int value2, int factor) {
    return static_cast<int16_t>(value1) * factor + static_cast<int16_t>(value2);
}

std::shared_ptr<const SkillBehitDisplayDesc> GameDBMgr::GetSkillBehitDisplayDesc(int weight, int body) const {
    // The factor must be the same 100 that ReadSkillBehitDisplay builds its keys with.
    return Lookup(m_skillBehitDisplayMap, HashCodeForShort2(weight, body, 100));
}

}  // namespace Orvex
