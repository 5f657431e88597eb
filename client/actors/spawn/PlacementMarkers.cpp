/*
 * Shows placement data as markers in a scene. RefreshData ties a marker to its entry, sets place,
 * turn and area, and then shows either a point's number or a preview model under modelPrefab.
 * EnemyLoad copies modelPrefab for the members of the group and SetEnemyPos spreads those copies,
 * so they belong in that order, after the preview is in place. Marker and entry refer to each
 * other through info and itemObj.
 */
#include "client/actors/spawn/PlacementMarkers.h"

#include <algorithm>

#include "client/config/ConfigDataMgr.h"
#include "client/core/LogMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/Tree.h"
#include "engine/math/Random.h"
#include "engine/resource/Resources.h"

namespace Orvex {

using engine::SceneObject;
using engine::Vec3;

// The names stand in the order of MonsterType, so a new type needs its name at the same position.
// 4 gives "Portal"; 0, negative numbers and those from 9 up give an empty text.
std::string MonsterExcelData::GetMonterTypeStrName(int tt) {
    constexpr const char* names[] = {"",     "Monster", "NPC", "Thing to collect", "Portal", "Special", "Birth place",
                                     "Area", "Point"};
    return tt > 0 && tt < static_cast<int>(std::size(names)) ? names[tt] : "";
}

void MonsterMapArea::SetArea(int index, Vec3 pointOne, Vec3 pointTwo) {
    // For (0, 0, 0) and (10, 0, 4) the middle is (5, 0, 2), to which upAxis is then added.
    points[index] = (pointOne + pointTwo) * 0.5f + engine::upAxis;
}
void MonsterMapArea::SetArea(int index, Vec3 pot) {
    std::vector<Vec3>& corners = points2[index];
    // Compares exactly and with the whole list: a corner that differs by a hair counts as new,
    // while a return to the first corner adds nothing.
    if (!std::ranges::count(corners, pot)) corners.push_back(pot);
}
void MonsterMapArea::CleadLastPoint(int index) {
    // Uses find instead of [], so that an unknown index leaves no empty list behind.
    auto found = points2.find(index);
    if (found != points2.end() && !found->second.empty()) found->second.pop_back();
}
void MonsterMapArea::ClearList(int index) {
    auto found = points2.find(index);
    // The index stays in the map, with an empty list.
    if (found != points2.end()) found->second.clear();
}

void MonsterItem::RefreshData(MonsterInfoPtr entry, const std::function<void()>&, std::vector<MonsterExcelData> data) {
    cfgData = std::move(data);
    // Sets info, which the lines below read, so it has to come before them. The entry mustn't be
    // null.
    SetV(std::move(entry));
    GetNode().SetPosition(info->ve3);
    GetNode().SetEuler({0, info->eulerAnglesY, 0});
    const bool isPoint = info->enumType == MonsterType::point;
    if (pointObj) pointObj->SetActive(isPoint);
    // A point gets no preview model; its index is shown as text instead.
    if (!isPoint) return CreatModel();
    if (pointText) pointText->text = std::to_string(info->index);
}

void MonsterItem::SetV(MonsterInfoPtr entry) {
    info = std::move(entry);
    obj = info->itemObj = Owner();
    if (!area) return;
    // r is a radius, while the scale covers the full width: r = 3 gives 6 by 6, with no height.
    area->GetNode().SetLocalScale({2 * info->r, 0, 2 * info->r});
    area->SetActive(info->bShowArea);
}

std::string MonsterItem::PreviewPath() const {
    // A birth place uses a fixed effect, so its modelId is not looked up.
    if (info->enumType == MonsterType::birth) return "Effect/scence/cs_zc_02/cs_zc_03chuansongmen";
    ConfigRow row = ConfigDataMgr::Instance().Common().GetModelConfig(info->modelId);
    if (!row) LogMgr::LogError("MonsterItem.CreatModel model config id:{0} can't find", info->modelId);
    return row.Get<std::string>("skl");
}

void MonsterItem::CreatModel() {
    if (!modelPrefab) return;
    // Old previews go before the new one is loaded, so a failed load leaves the marker empty. The
    // list of children is copied first, since destroying them changes it.
    for (engine::Node* child : std::vector(modelPrefab->GetNode().Children())) engine::DestroyNow(child->Owner());
    const std::string path = PreviewPath();
    if (path.empty()) return;
    auto original = engine::Resources::Current().Load<engine::Template>(path);
    if (!original) return LogMgr::LogError("MonsterItem.CreatModel modelSkl:{0} can't load", path);
    engine::Node& model = engine::Instantiate(original->Root(), &modelPrefab->GetNode()).GetNode();
    // Puts the preview at modelPrefab's own place and turn, whatever offset the template's root
    // has.
    model.SetLocalPosition(Vec3(0));
    model.SetLocalRotation(engine::noRotation);
}

void MonsterItem::EnemyLoad() {
    if (!modelPrefab || !parentTranObj) return;
    // A negative count is taken as 0, which keeps the cast to an unsigned type from turning it
    // into a huge number.
    const auto count = static_cast<size_t>(std::max(info->count, 0));
    while (childModels.size() < count) {
        // Copies modelPrefab with the preview it holds at this moment; copies made earlier are not
        // made anew.
        SceneObject& copy = engine::Instantiate(*modelPrefab, &parentTranObj->GetNode());
        copy.GetNode().SetLocalPosition(Vec3(0));
        copy.SetName(std::to_string(childModels.size()));
        childModels.push_back(copy);
    }
    // Surplus copies are hidden and dropped from the list, the latest first. Their references can
    // be empty, hence the check.
    while (childModels.size() > count) {
        if (childModels.back()) childModels.back()->SetActive(false);
        childModels.pop_back();
    }
}

void MonsterItem::SetEnemyPos() {
    constexpr int attempts = 100;
    // Rounds the range to whole numbers: middle 10.2 and r 3 give 7 and 13. With r = 0 both ends
    // meet and the random draw is skipped.
    auto near = [this](float middle) {
        const int from = engine::RoundToInt(middle - info->r), to = engine::RoundToInt(middle + info->r);
        return static_cast<float>(from < to ? engine::RandomInt(from, to) : from);
    };
    // A small area can have fewer whole places than the group has members, and with r = 0 there is
    // just one; the limit of 100 draws then ends the search. Places from an earlier call are kept,
    // and just the missing ones are drawn.
    for (int i = 0; i < attempts && allPos.size() < childModels.size(); ++i) {
        // The two axes are drawn independently, so the copies fill a square around the entry, not
        // a circle, at the entry's height.
        const Vec3 place(near(info->ve3.x), info->ve3.y, near(info->ve3.z));
        if (!std::ranges::count(allPos, place)) allPos.push_back(place);
    }
    // Copies beyond the number of places found stay where they are.
    for (size_t i = 0; i < std::min(allPos.size(), childModels.size()); ++i)
        if (childModels[i]) childModels[i]->GetNode().SetPosition(allPos[i]);
}

void MonsterItem::Describe(engine::TypeBuilder<MonsterItem>& type) {
    type.Field<&MonsterItem::area>()
        .Field<&MonsterItem::parentTranObj>()
        .Field<&MonsterItem::pointObj>()
        .Field<&MonsterItem::pointText>()
        .Field<&MonsterItem::pointDraw>()
        .Field<&MonsterItem::modelPrefab>()
        .Method<&MonsterItem::ChangeModelShow>()
        .Method<&MonsterItem::EnemyLoad>()
        .Method<&MonsterItem::SetEnemyPos>();
}

}  // namespace Orvex
