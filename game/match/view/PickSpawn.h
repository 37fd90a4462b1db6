#pragma once
// Lets the player choose where his hero comes into the match. First a map is shown, and each tap on it moves the place;
// then the camera stands over that place, and a tap on the ground lands him there. The match lands a player who does
// neither.

#include "framework/device/PlayerInput.h"
#include "framework/events/EventAggregator.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/view/PlayerCamera.h"

namespace QV::Events {
struct ShowSpawnPickEvent {};
}  // namespace QV::Events

namespace QV::Game {

class PickSpawn : public Corvane::Core::PlayerInput::InputComponent {
 public:
  PickSpawn() { m_Priority = 100; }
  NEEDS(m_PlayerCamera, m_Runner, m_EventAggregator)
  void Construct();

  void Show();  // the map
  void Hide() { m_Step = Step::None; }
  void SetFinalSpawnStep(const PlayerHolder& holder);
  void SetCameraForSpawn(const PlayerHolder& holder);
  void SkipSpawnPick(EntityRef character, PlayerRef player, uint8_t team, PlayerRef nextToSpectate);

  // Whether the player lands in the far half of the map. If so, he sees the map from that end, in modes where the
  // camera allows it.
  static bool isFarEnd(const Frame& f, const PlayerHolder& holder);

  // Returns the place of the map under a finger. Set by the window that shows the map.
  std::function<std::optional<Vec2>(engine::Vector2 finger)> placeOnMap;

  bool ProcessClick(engine::TouchPhase phase, engine::Vector2 tapPosition, int id, bool isForce) override;

 private:
  enum class Step { None, Map, Ground };
  void begin(Session& game);
  void OnUpdateGame(const Moment& moment);
  void send(Vec2 place, bool doSpawn);
  std::optional<Vec2> groundUnder(engine::Vector2 finger) const;

  engine::Ref<PlayerCamera> m_PlayerCamera;
  engine::Ref<MatchRunner> m_Runner;
  engine::Ref<Corvane::Core::EventAggregator> m_EventAggregator;
  Step m_Step = Step::None;
  Vec2 m_CameraAt;
};

}  // namespace QV::Game
