#include "engine/core/ComponentClass.h"
#include "game/assignments/AssignmentManager.h"
#include "game/match/hub/MatchRunner.h"

namespace QV::Game {

// Measures how far the player's hero runs in a match.
class HeroWay : public engine::Component {
 public:
  NEEDS(m_Assignments)
  void Construct(MatchRunner& runner) {
    if (m_Assignments)
      runner.viewUpdated.add(this, [this](const Moment& moment) { follow(moment.verified, moment.local); });
  }

 private:
  void follow(const Frame& frame, PlayerRef player) {
    const PlayerHolder& me = frame.Global().playerHolders[player];
    const auto* transform = frame.get<Transform2D>(me.character);
    if (!transform || me.state != PlayerState::Live) {
      m_Hero = {};
      return;
    }
    const bool isKnown = m_Hero == me.character;
    const int ticks = frame.Number - std::exchange(m_Tick, frame.Number);
    const Fixed way = distance(std::exchange(m_Position, transform->Position), transform->Position);
    m_Hero = me.character;
    if (isKnown && way <= ticks * FASTEST) m_Assignments->PlayerHeroMoved(way);
  }

  static constexpr int FASTEST = 1;  // metres in a tick; a hero who moved farther didn't run, but was moved by the game
  engine::OptionalRef<Meta::AssignmentManager> m_Assignments;
  EntityRef m_Hero;  // the hero who stood at m_Position at m_Tick; none: he wasn't alive
  Vec2 m_Position;
  int32_t m_Tick = 0;
};
COMPONENT(HeroWay)

}  // namespace QV::Game
