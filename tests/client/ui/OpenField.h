/*
 * Lays out a walkable battlefield with a camera for tests, and notes which game events are raised
 * while they run. FieldLayers stands first among the bases of OpenField, so the layer names are
 * set before Battlefield is built and reset after it is gone. Recorder listens through the
 * client's event manager and hands its notes over when a test asks.
 */
#pragma once

#include <vector>

#include "client/ui/input/GamePadMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneDataMgr.h"
#include "engine/render/Camera.h"
#include "tests/client/actors/Fighters.h"

/// Notes which of the given events were raised, each with its first number.
class Recorder final : public engine::Component {
public:
    struct Note {
        Orvex::GameEvent event;
        int number;
        bool operator==(const Note&) const = default;
    };

    static Recorder& Of(std::initializer_list<Orvex::GameEvent> events) {
        auto& recorder = engine::SceneObject::Create("recorder").Add<Recorder>();
        for (Orvex::GameEvent event : events)
            Orvex::CoreEntry::gEventMgr()->AddListener(event, Orvex::EventFunction::Of<&Recorder::Hear>(&recorder),
                                                       false);
        return recorder;
    }
    /// Since the last question.
    std::vector<Note> Take() { return std::exchange(m_notes, {}); }
    // Counting goes through Take and so empties the notes: a second call right after gives 0.
    int Count() { return static_cast<int>(Take().size()); }

private:
    void Hear(Orvex::GameEvent event, Orvex::EventParameter* parameter) {
        // An event without a parameter is noted with 0, just like one whose first number is 0.
        m_notes.push_back({event, parameter ? parameter->intParameter : 0});
    }
    std::vector<Note> m_notes;
};

/// Before the managers are made.
struct FieldLayers {
    FieldLayers() {
        engine::NameLayers({"Default", "ignore", "ground", "tree", "UI", "outui", "monster", "npc", "collect"});
    }
    ~FieldLayers() { engine::NameLayers({"Default"}); }
};

/// The battlefield as a map that the player can walk in, and a camera.
class OpenField : FieldLayers, public Battlefield {
public:
    OpenField() {
        Orvex::MapMgr::Instance().EnterMapId = 1001;
        Orvex::SceneDataMgr::Instance().LoadSceneData(1001);
        Orvex::Grid& grid = Orvex::Grid::Instance();
        grid.Init(80, 80, 1);
        // Takes i apart into two coordinates: i = 85 is At(5, 1).
        for (int i = 0; i < 80 * 80; ++i) grid.At(i % 80, i / 80)->canWalk = true;
        Orvex::PlayerData::Instance().Attr().SetSpeed(5);
        player->EnterState({.state = Orvex::AS_STAND});
        eye.tag = "MainCamera";
        camera = eye.Add<engine::Camera>();
        Orvex::CoreEntry::gJoystickMgr()->IsShow = true;
    }

    engine::SceneObject& eye = engine::SceneObject::Create("eye");
    engine::Ref<engine::Camera> camera;
};
