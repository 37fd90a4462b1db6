#pragma once
#include <set>

#include "framework/device/PlayerInput.h"
#include "framework/device/SoundsManager.h"
#include "game/flow/events/Announcements.h"
#include "game/match/control/MatchRecords.h"
#include "game/match/hub/IMatchControl.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/input/LocalInput.h"
#include "game/match/view/HudCamera.h"
#include "game/match/view/PickSpawn.h"

namespace QV::Events {

// The match is over for the player, though others may go on: the server must hear of it. Its reply completes the
// result.
struct BattleEndedForMe {
  BattleEndForMeEvent result;
};
struct KilledMe {
  std::optional<Meta::LegendLink> by;  // none: the killer wasn't a hero
};

}  // namespace QV::Events

namespace QV::Game {

// Tells the rest of the program what happens in the simulation: who dies, how rounds and the match end. It also turns
// the player's controls on while his hero lives, and off when he is dead.
class SimEventHandler : public engine::Component {
 public:
  NEEDS(m_Resources, m_PlayerCamera, m_HudCamera, m_PickSpawn, m_Input, m_EventAggregator, m_SoundManager, m_Control,
        m_GameFlow)
  void Constructor(MatchRunner& runner);
  FIELDS(m_NearEndSound, m_BattleStartedMusic)

 private:
  void hearAll(Session& game);
  template <class Event> void hear(void (SimEventHandler::*handler)(const Event&));
  template <class T> void publish(const T& event) { m_EventAggregator->Publish(event); }
  void play(std::string_view sound) const;
  MatchRecords recordsOf(const Moment& moment) const { return {moment, *m_Resources, m_GameFlow}; }
  void SetInputs(bool state);
  void pickSpawn(const PlayerHolder& holder);
  void loseSeat();
  void resume();  // for a player who comes back into a match that goes on
  void resumeBetweenRounds(const Moment& moment, const PlayerHolder& local);
  void resumeDead(const Moment& moment, const PlayerHolder& local);

  void OnPlayerStartSpawn(const EventPlayerCharacterSpawned& event);
  void OnEventPlayerFullySpawned(const EventPlayerSpawnFinished& event);
  void OnSomethingKilled(const EventKilled& event);
  void OnPlayerKilled(const EventKilled& event);
  void announceWhoIsLeft(const Events::DieEventData& death);
  void OnAssisted(const EventAssisted& event);
  void OnTeamEliminated(const EventTeamEliminated& event) { m_TeamsOut.insert(event.teamId); }
  void tellMatesOut(const Moment& moment, const PlayerHolder& last);
  void OnDamageDealed(const EventDamageDealed& event);
  void OnItemTaken(const EventItemTaken& event);
  void OnRespawnAllowed(const EventRespawnAllowed& event);
  void OnPassTimeToGameEnd(const EventRemainToGameEnd& event);
  void OnEventAmbushWarning(const EventAmbushWarning&);
  void OnCoinInGridNear(const EventCoinsInGridNear&) { publish(Events::CoinsInGridSoonEvent()); }

  void OnRoundEnd(const EventRoundEnd& event);
  void OnRoudCleaned(const EventRoudCleaned&) { SetInputs(false); }
  void OnStartNewRound(const EventStartNewRound& event);
  void OnSoloGameEnd(const EventGameEnd& event) { endSolo(event.winner, event.cameraLookPoint, event.cameraLookH); }
  void endSolo(PlayerRef winner, Vec2 place, Fixed h);
  void OnTeamGameEnd(const EventTeamGameEnd& event);
  void endForMe(const PlayerHolder& holder, int place, std::string_view tune = "LoseSound", int inTeamPosition = 0);
  std::pair<Vec2, Fixed> winnerOf(const Events::TeamEndGameDataBase& sides) const;  // where the winner stands, or fell
  void GameEnded(std::shared_ptr<const Events::GameEndEventData> data, Vec2 place, Fixed h);

  engine::OptionalRef<Corvane::Core::SoundEntryBase> m_NearEndSound, m_BattleStartedMusic;
  engine::Ref<GameResourceManager> m_Resources;
  engine::Ref<PlayerCamera> m_PlayerCamera;
  engine::Ref<HudCamera> m_HudCamera;
  engine::Ref<PickSpawn> m_PickSpawn;
  engine::Ref<LocalInput> m_Input;
  engine::Ref<Corvane::Core::EventAggregator> m_EventAggregator;
  engine::OptionalRef<Corvane::Core::SoundsManager> m_SoundManager;
  engine::OptionalRef<IMatchControl> m_Control;
  engine::OptionalRef<IGameFlow> m_GameFlow;

  Session* m_Game = nullptr;  // null while no match runs
  std::vector<EventSubscription> m_SimEvents;
  // When the event that is being handled happened, in seconds since the match began. -1 in resume(), which tells of
  // what happened before the player came back.
  int m_EventSecond = 0;
  std::set<int> m_TeamsOut;      // whose last standing member has fallen: the event of his death comes next
  bool m_HasEndedForMe = false;  // the player's result was reported, which happens once for each battle
};

}  // namespace QV::Game
