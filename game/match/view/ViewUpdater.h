#pragma once
// Sees to it in each frame that every entity of the match that is near enough to be seen has a view.
//
// The verified frame says which entities have a view, so that nothing appears that was predicted wrongly. The predicted
// frame says what the views show, and whether their entities are still there. There are two exceptions: things that
// burst keep their view until their blast is verified, and what the player himself throws or places gets a view as soon
// as it is predicted, as do things that would be gone before they are verified.

#include <unordered_map>

#include "game/match/hub/MatchRunner.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/view/DiePosition.h"
#include "game/match/view/SimObjectPooled.h"

namespace QV {
class IGameFlow;
class IMatchRoom;
}  // namespace QV

namespace QV::Game {

class ViewUpdater : public engine::Component {
 public:
  NEEDS(m_Pool, m_PlayerCamera, m_SimGuiUpdater, m_GameFlow, m_Room)
  void Constructor(MatchRunner& runner);

  SimObjectPooled* GetByEntityRef(EntityRef entity) const;  // none: it isn't seen
  // Where the entity's middle is seen or, if it has no view, where it is.
  engine::Vector3 middleOf(const Moment& moment, EntityRef entity) const;
  void FreeAll();
  int viewCount() const { return int(m_ActivePrefabs.size()); }

 private:
  struct Shown;
  void hear(Session& session);  // who died, and who is back
  void hearGestures(Session& session);
  void OnGameUpdated(const Moment& moment);
  void OnGameDestroyed();
  Vec2 focusOf(const Moment& moment) const;
  void updateDiePositions(const Moment& moment);
  void prepareAll(const Moment& moment);
  void findAgain(const Moment& moment);
  Shown* looseOf(const Moment& moment, EntityRef entity, PooledItem kind);
  void prepareCertain(const Moment& moment, EntityRef entity, PooledItem kind, Vec2 focus);
  void keep(EntityRef entity);
  bool wasOpenLately(const Moment& moment, EntityRef entity) const;
  void prepareItem(const Moment& moment, EntityRef entity, PooledItem kind);
  void followCamera(const Moment& moment);
  void chooseNext(const Moment& moment);
  void showOwner(const Moment& moment, EntityRef character, bool canEnemyIndicators);
  void freeGone();

  engine::Ref<GamePool> m_Pool;
  engine::Ref<PlayerCamera> m_PlayerCamera;
  engine::Ref<SimGuiUpdater> m_SimGuiUpdater;
  engine::OptionalRef<IGameFlow> m_GameFlow;
  engine::OptionalRef<IMatchRoom> m_Room;

  struct Shown {
    engine::Ref<SimObjectPooled> view;
    bool isActive;         // the entity was found in this frame
    int32_t openTick = 0;  // the last tick in which no house covered it
    bool isGuess = false;  // the entity wasn't verified yet when it got this number
    PlayerRef maker = {};  // who threw or placed it, if anybody
  };
  struct Hash {
    size_t operator()(EntityRef entity) const { return size_t(entity.index); }
  };
  std::unordered_map<EntityRef, Shown, Hash> m_ActivePrefabs;
  std::vector<Shown> m_Loose;  // views of guessed things that aren't found again yet, or are gone
  int32_t m_LastVerified = 0;  // the verified tick of the last frame
  Slots<engine::Ref<DiePosition>> m_ActiveDiePositions;  // none: the player isn't dead, or nobody can revive him
  EventSubscription m_Killed, m_Spawned;
  std::vector<EventSubscription> m_Gestures;
};

}  // namespace QV::Game
