/*
 * Moves an entity through a graph, tick by tick. All that changes is in the agent and the frame,
 * so one Machine can serve many entities. An update lets step() take at most one transition, which
 * is a leave() followed by an enter(), and then runs the update actions of whatever is active.
 */
#include "lockstep/machines/Machine.h"

static void run(const std::vector<Action>& actions, FrameBase& f, EntityRef entity) {
  for (const Action& action : actions) action(f, entity);
}

void Machine::update(FrameBase& f, Fixed deltaTime, EntityRef entity, MachineAgent& agent) const {
  // Counted before the transitions are tried: with ticks of 1, a state entered in one update
  // passes `after 2` two updates later.
  for (Fixed& seconds : agent.seconds) seconds += deltaTime;
  if (agent.states[0]) step(f, entity, agent);
  else enter(f, entity, agent, m_States[0].first);
  for (uint8_t state : agent.states)
    if (state) run(m_States.at(state).update, f, entity);
}

void Machine::step(FrameBase& f, EntityRef entity, MachineAgent& agent) const {
  for (int level = 0; level < MachineAgent::LEVELS && agent.states[size_t(level)]; level++)
    for (const Transition& transition : m_States.at(agent.states[size_t(level)]).transitions) {
      if (agent.seconds[size_t(level)] < transition.after) continue;
      // Without this, an `any` transition whose decision stays true would restart its target on
      // each update.
      if (transition.isAny && agent.states[transition.toLevel] == transition.to) continue;
      if (transition.when && !transition.when(f, entity)) continue;
      leave(f, entity, agent, level);
      agent.cause = transition.number;
      enter(f, entity, agent, transition.to);
      return;
    }
}

void Machine::leave(FrameBase& f, EntityRef entity, MachineAgent& agent, int level) const {
  // Clears this level and those inside it; states further out stay active.
  for (int inner = MachineAgent::LEVELS; inner-- > level;) {
    uint8_t& state = agent.states[size_t(inner)];
    if (state) run(m_States.at(state).exit, f, entity);
    state = 0;
  }
}

// Enters the state `to`, with the states around it that aren't active yet, and then the first state inside it.
void Machine::enter(FrameBase& f, EntityRef entity, MachineAgent& agent, uint8_t to) const {
  std::array<uint8_t, MachineAgent::LEVELS> way{};
  // For B.Deep with a first state Core, the parents give B and Deep, and the next loop adds Core.
  for (uint8_t state = to; state; state = m_States[state].parent) way[m_States[state].level] = state;
  for (uint8_t state = to; state; state = m_States[state].first) way[m_States[state].level] = state;
  for (size_t level = 0; level < way.size(); level++) {
    // States that stayed active keep their time and don't run their enter actions again.
    if (!way[level] || agent.states[level]) continue;
    agent.states[level] = way[level];
    agent.seconds[level] = 0;
    run(m_States[way[level]].enter, f, entity);
  }
}

std::string Machine::where(const MachineAgent& agent) const {
  std::string path;
  for (uint8_t state : agent.states)
    if (state) path += (path.empty() ? "" : ".") + m_States.at(state).name;
  return path;
}

std::string Machine::why(const MachineAgent& agent) const {
  return agent.cause && agent.cause <= m_Reasons.size() ? m_Reasons[agent.cause - 1u] : "it began";
}
