#pragma once

#include "engine/core/Component.h"
#include "engine/render/Mesh.h"

namespace Orvex {

/// Shows a rectangle of the ground in one colour, as the places where monsters appear do.
class RectangleZone final : public engine::Component {
public:
    using Vec3 = engine::Vec3;

    void SetZonePoint(Vec3 minP, Vec3 maxP);
    void Show() { SetShowState(true); }
    void Hide() { SetShowState(false); }
    void SetShowState(bool show);
    bool IsShown() const { return bShowState; }

    Vec3 minPoint{0}, maxPoint{1};
    engine::Color rectangleColor{0, 1, 0, 1};

    void OnStart() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<RectangleZone>& type);

private:
    void BuildMesh();

    bool bShowState = true;
    engine::AssetPtr<engine::Mesh> trigZoneMesh;
};

}  // namespace Orvex
