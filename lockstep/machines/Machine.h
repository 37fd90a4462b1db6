#pragma once
// A behaviour graph: states within states, at most four levels deep. On each level one state is active, and its actions
// run. Which states are active for an entity is kept in its MachineAgent.
//
// An update tries the transitions of the active states, outermost first. The first whose decision says yes is taken,
// and no other is asked: decisions may draw random numbers and write state. Then all active states act, outermost
// first.
//
// Graphs are written as text, a state within another one being indented:
//
//   Free                                  # the first state of each level is the one to start in
//     any 50 -> Flee if IsHurt            # from every state of this level whose rank is below 50
//     Walk
//       enter ResetTimer(to 0.5)
//       do PickTarget, Move(speed 0.6)
//       exit Stop
//       -> Fight if SeesEnemy and not IsHurt
//       -> Walk after 8                   # after 8 seconds in Walk, Walk begins anew
//     Flee rank 50
//       ...
//   Serve
//     ...
//
// A transition leads to a state with the same parent as the one that it leaves, or to a state inside of such a state:
// from Serve to Free.Flee, for example.

#include <memory>

#include "lockstep/machines/Leaves.h"
#include "lockstep/machines/MachineAgent.h"
#include "lockstep/state/Assets.h"

class Machine final : public Asset {
 public:
  // Lines that can't be read are left out and reported in `mistakes`, such as "zombieai:12: there is no action Jmup".
  static std::unique_ptr<Machine> read(const std::string& name, std::string_view text, const Leaves& leaves,
                                       std::vector<std::string>& mistakes);

  std::string text;  // the text that the graph was read from

  void update(FrameBase& f, Fixed deltaTime, EntityRef entity, MachineAgent& agent) const;

  std::string where(const MachineAgent& agent) const;  // "Free.Walk"
  std::string why(const MachineAgent& agent) const;    // the transition taken last: "Fight -> Reload if IsOutOfAmmo"
  std::string picture() const;                         // the graph in the language of Graphviz

 private:
  friend class GraphReader;
  struct Transition {
    uint8_t to, toLevel;
    uint16_t number;  // its place among the transitions of the text, from 1
    bool isAny;       // written with `any`: not taken while its target is active
    Fixed after;
    Decision when;  // none: the transition is always taken
  };
  struct State {
    std::string name;
    uint8_t parent = 0, level = 0;
    uint8_t first = 0;  // the first of its inner states; 0: it has none
    int32_t rank = 0;
    std::vector<Action> enter, update, exit;
    std::vector<Transition> transitions;  // in the order in which they are tried
    std::vector<std::string> lines;       // as written in the text, without the transitions
  };

  void step(FrameBase& f, EntityRef entity, MachineAgent& agent) const;
  void enter(FrameBase& f, EntityRef entity, MachineAgent& agent, uint8_t to) const;
  void leave(FrameBase& f, EntityRef entity, MachineAgent& agent, int level) const;

  std::vector<State> m_States;         // the first one stands for the graph itself
  std::vector<std::string> m_Reasons;  // texts of the transitions, for why(); that of number n is at index n - 1
};
