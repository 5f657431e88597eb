/*
 * Compares placing 300 interface elements over points of the scene with merely converting those
 * points between the two cameras. A Crowd sets up the world, both cameras, the canvas and the
 * elements once, and both sides of the comparison then work on it. Elements and points belong
 * together by index, so the two lists must stay equally long.
 */
#include "bench/Compare.h"
#include "client/start/Program.h"
#include "client/ui/OverScene.h"
#include "client/ui/UiCamera.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Picture.h"
#include "engine/ui/Canvas.h"

using namespace engine;

namespace {

constexpr int bars = 200, labels = 100;

/// Elements of the interface over as many points of the scene, and a camera that moves on.
struct Crowd {
    World world;
    Camera *scene, *ui;
    std::vector<RectNode*> elements;
    std::vector<Vec3> points;

    Crowd() {
        Orvex::RegisterTypes();
        Picture::Current().Open({.hidden = true});
        Picture::Current().SetRasterises(false);
        scene = &SceneObject::Create("scene").Add<Camera>();
        scene->Owner().tag = "MainCamera";
        scene->GetNode().SetPosition({0, 8, -20});
        ui = &SceneObject::Create("interface").Add<Camera>();
        ui->Owner().tag = "UI";
        ui->orthographic = true;
        ui->orthographicSize = 320;
        ui->farPlane = 3000;
        auto& canvas = SceneObject::CreateElement("canvas").Add<Canvas>();
        canvas.mode = Canvas::Mode::Camera;
        canvas.camera = ui;
        for (int i = 0; i < bars + labels; ++i) {
            elements.push_back(SceneObject::CreateElement("element", &canvas.GetNode()).GetRect());
            // Rows of 20, with x from -10 to 9 and z from 0 to 14: number 45 stands at x -5 and z
            // 2.
            points.emplace_back(i % 20 - 10, 2, i / 20);
        }
        world.Frame(0.01f);
    }
    void Turn() { scene->GetNode().Turn(upAxis, 0.1f); }
};

}  // namespace

static void PlaceBarsAndLabels(benchmark::State& state) {
    Crowd crowd;
    Compare(
        state,
        [&] {
            // Both sides turn the camera, so its cost falls on each and no pass repeats the
            // positions of the last.
            crowd.Turn();
            for (size_t i = 0; i < crowd.points.size(); ++i) Orvex::PlaceOverScene(*crowd.elements[i], crowd.points[i]);
        },
        [&] {
            crowd.Turn();
            // The bare conversion, from scene to screen to interface, without moving an element.
            for (Vec3 point : crowd.points)
                benchmark::DoNotOptimize(crowd.ui->ScreenToWorld(crowd.scene->WorldToScreen(point)));
        });
}
BENCHMARK(PlaceBarsAndLabels)->UseManualTime();

BENCHMARK_MAIN();
