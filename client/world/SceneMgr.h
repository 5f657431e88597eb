#pragma once

#include <memory>
#include <string>
#include <vector>

#include "client/core/EventMgr.h"
#include "engine/core/SceneObject.h"

namespace engine {
struct SceneLoad;
}

namespace Orvex {

/// Loads the scenes of maps and sets them up, and keeps what is special in the current one.
class SceneMgr final : public engine::Component {
public:
    using SceneObjects = std::vector<engine::Ref<engine::SceneObject>>;

    /// For the loading scene: opens the scene's bundles, loads it and raises the progress meanwhile.
    void LoadScene(const std::string& nextScene);
    void StopLoading();
    /// The map's objects, its data and the local player.
    void LoadSceneObjects(int mapID);
    /// Raises GE_LOADSCENE_FINISH once both the scene and the role's data are there.
    void LoadSceneFinish();
    void LeaveScene();
    bool IsLoading() const { return mIsLoading; }
    bool IsSceneLoaded() const { return mSceneLoaded; }
    const std::string& NextScene() const { return mNextScene; }

    // Copies: those listed may go meanwhile. All lists are emptied with the scene.

    SceneObjects ArrowBbjArray() const { return m_Arrowlist; }
    SceneObjects brokedObjArray() const { return m_brokedObjList; }
    /// Each breakable object adds itself when it starts and takes itself out when it goes.
    void AddBroked(engine::SceneObject& obj) { m_brokedObjList.push_back(&obj); }
    void RemoveBroked(engine::SceneObject& obj);

    int curOpenZoneID = 0;
    bool IsPlayerOnElevator() const { return false; }
    /// An effect at each birth point.
    void LoadBirth();
    /// Hides every mesh and every particle.
    void DisableMesh();

    // The music of the map: the source of the object "Audio1".

    void LoadAudio();
    void PlayAudio();

    void OnStart() override;

    static void Describe(engine::TypeBuilder<SceneMgr>& type);

private:
    void OnSceneLoaded(const std::string& scene);
    void OnInitDataLoad(GameEvent, EventParameter*) { LoadSceneFinish(); }
    void OnCleanupUserData(GameEvent, EventParameter*) { mSceneLoaded = false; }
    engine::Routine Load();

    bool mIsLoading = false, mSceneLoaded = false;
    std::string mNextScene;
    engine::RoutineRef m_load;
    bool m_started = false;
    SceneObjects m_Arrowlist, m_doorlist, m_brokedObjList;
};

}  // namespace Orvex
