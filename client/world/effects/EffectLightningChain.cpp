/*
 * Strings bolts between neighbours in a list of actors and lights them one after another. Init
 * takes the bolts from the pool and fixes their times, LateStep lights and places those whose time
 * has come and reports the first lit step of a link as a hit, and DetachObject returns the bolts.
 */
#include "client/world/effects/EffectLightningChain.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/skills/DamageCells.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/core/CoreEntry.h"
#include "engine/core/World.h"
#include "engine/render/LineRenderer.h"

namespace Orvex {

using engine::Vec3;

namespace {

Vec3 Chest(const CActorObject& actor) {
    const engine::Node* socket = actor.GetChestSocket();
    return socket ? socket->Position() : actor.GetPosition();
}

}  // namespace

void EffectLightningChain::Init(LightningChainCell& cell, const std::vector<ActorRef>& list) {
    constexpr double between = 0.3, lasts = 0.75;
    DetachObject();
    m_cell = cell;
    const double now = engine::Now();
    // Written as i + 1 because size() - 1 would wrap round for an empty list. Fewer than two
    // actors make no link.
    for (size_t i = 0; i + 1 < list.size(); ++i) {
        engine::SceneObject* line = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(bolt);
        if (line) line->SetActive(false);
        // For three actors the bolts are lit from 0 to 0.75 and from 0.3 to 1.05 seconds, so they
        // overlap.
        const double start = now + between * static_cast<double>(i);
        m_links.push_back({list[i], list[i + 1], line, start, start + lasts});
    }
}

void EffectLightningChain::DetachObject() {
    auto pools = CoreEntry::gGameObjPoolMgr();
    for (const Link& link : std::exchange(m_links, {}))
        if (link.line && pools) pools->Destroy(link.line);
}

void EffectLightningChain::LateStep() {
    const double now = engine::Now();
    const engine::LifeRef<EffectLightningChain> self = this;
    for (size_t i = 0; self && i < m_links.size(); ++i) {
        const Link link = m_links[i];  // all that follows may end this
        if (now <= link.startTime) continue;
        const bool isLit = now < link.endTime && link.frist && link.last;
        // Noted in the stored link before the damage is dealt, while the copy keeps the old value:
        // the test below holds only in the first lit step.
        m_links[i].hasStruck |= isLit;
        if (link.line) link.line->SetActive(isLit);
        if (!isLit) continue;
        Place(link);
        // Strikes even if the pool gave no bolt. This may end the component or empty the links, so
        // the loop asks for both again.
        if (!link.hasStruck && m_cell) m_cell->CalculateDamage(link.last->Owner());
    }
}

void EffectLightningChain::Place(const Link& link) {
    if (!link.line) return;
    engine::Node& node = link.line->GetNode();
    const Vec3 from = Chest(*link.frist);
    node.SetParent(&GetNode());
    node.SetPosition(from);
    node.SetRotation(engine::noRotation);
    // Points are relative to the node, which stands unturned at the first chest: from (1,1,0) to
    // (4,1,0) gives (0,0,0) and (3,0,0).
    if (auto* line = link.line->Get<engine::LineRenderer>()) line->points = {Vec3(0), Chest(*link.last) - from};
}

}  // namespace Orvex
