#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/ui/Text.h"

/// What the map editor shows a map's placement data with. The game itself uses none of it.
namespace Orvex {

enum class MonsterType : int { none, monster, npc, collection, portal, specail, birth, area, point };

/// An entry of the placement data: a group of monsters, an NPC, a point of a way ...
struct MonsterInfo {
    int mapId = 0, id = 0, modelId = 0, editorType = 0;
    MonsterType enumType = MonsterType::none;
    std::string name;
    int count = 0, wave_index = 0, index = 0;
    std::vector<int> pointRalations;
    int pointLastAddIndex = 0, pointLastRemoveIndex = 0;
    engine::Vec3 ve3{0};     // where it stands
    float eulerAnglesY = 0;  // in degrees
    float r = 0;             // of its area
    int interval_time = 0, refresh_index = 0;
    bool bShowArea = false;
    engine::Ref<engine::SceneObject> itemObj;  // that shows it
};
using MonsterInfoPtr = std::shared_ptr<MonsterInfo>;

/// A row of the editor's list of monsters.
struct MonsterExcelData {
    int id = 0;
    std::string name;
    int type = 0, editorType = 0;
    std::string modelPath;
    int modelId = 0;

    /// What the editor calls a MonsterType; nothing for `none`.
    static std::string GetMonterTypeStrName(int tt);
};

/// Points that belong to the object that it sits on.
class PointMapArea final : public engine::Component {
public:
    void SetArea(int index, engine::Vec3 pot) { points[index] = pot; }
    void ClearAll() { points.clear(); }

    std::map<int, engine::Vec3> points;
};

/// Outlines of areas.
class MonsterMapArea final : public engine::Component {
public:
    using Vec3 = engine::Vec3;

    /// A point over the middle of the two.
    void SetArea(int index, Vec3 pointOne, Vec3 pointTwo);
    /// One more corner, each once.
    void SetArea(int index, Vec3 pot);
    void CleadLastPoint(int index);
    void ClearList(int index);

    std::map<int, Vec3> points;
    std::map<int, std::vector<Vec3>> points2;  // corners
};

/// Stands for one entry, with its place, its area and how it looks.
class MonsterItem final : public engine::Component {
public:
    void RefreshData(MonsterInfoPtr entry, const std::function<void()>& callback, std::vector<MonsterExcelData> data);
    void SetV(MonsterInfoPtr entry);
    void CreatModel();
    void ChangeModelShow() { CreatModel(); }
    void DrawRalationLine() {}
    /// As many copies as the group has members.
    void EnemyLoad();
    /// Scatters them over the area, on whole coordinates and each on its own.
    void SetEnemyPos();

    MonsterInfoPtr info;
    std::vector<MonsterExcelData> cfgData;
    engine::Ref<engine::SceneObject> obj;
    std::vector<engine::Ref<engine::SceneObject>> childModels;
    std::vector<engine::Vec3> allPos;

    // Parts of the marker.

    engine::Ref<engine::SceneObject> area, parentTranObj, pointObj, modelPrefab;
    engine::Ref<engine::Text> pointText;
    engine::Ref<PointMapArea> pointDraw;

    static void Describe(engine::TypeBuilder<MonsterItem>& type);

private:
    std::string PreviewPath() const;
};

/// Without a behaviour: scenes carry it.
class MonsterLoad final : public engine::Component {};

}  // namespace Orvex
