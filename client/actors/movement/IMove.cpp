/*
 * Switches the navigation agent on or off, if there is one, and returns it.
 */
#include "client/actors/movement/IMove.h"

#include "engine/navigation/Navigation.h"

namespace Orvex {

void IMove::SetAgentEnable(bool bAgent) {
    if (m_agent) m_agent->SetEnabled(bAgent);
}
engine::NavMeshAgent* IMove::GetNavMeshAgent() const { return m_agent.Get(); }
}  // namespace Orvex
