#include "game/match/view/ViewUpdater.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/IMatchRoom.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/Events.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Game {

COMPONENT(ViewUpdater)

// What is seen from any distance: it is large, or somebody looks for it.
static bool isFarSeen(PooledItem kind) {
  switch (kind) {
    case PooledItem::PlayerCharacter:
    case PooledItem::BonusCrate:
    case PooledItem::VehicleFirst:
    case PooledItem::PayloadMech:
    case PooledItem::IngameMortarGrenade:
    case PooledItem::WraithDrone:
    case PooledItem::HeroBoss: return true;
    default: return false;
  }
}

// The end of these things is shown only when it is verified. They keep their view until then: otherwise there would be
// nothing left to burst.
static bool staysUntilCertain(PooledItem kind) {
  switch (kind) {
    case PooledItem::IngameGrenade:
    case PooledItem::IngameMortarGrenade:
    case PooledItem::IngameMine:
    case PooledItem::IngameElectryTrap:
    case PooledItem::ExplodingPresent:
    case PooledItem::BreachMissile:
    case PooledItem::WraithDrone:
    case PooledItem::TauntStationPole:
    case PooledItem::VehicleFirst: return true;
    default: return false;
  }
}

// Whose gadget or ability has made the thing. None: nobody's, or it isn't shown before it is certain, as clouds and
// burning ground, which come after their blast.
static PlayerRef makerOf(const Frame& frame, EntityRef thing, PooledItem kind) {
  const auto whose = [&frame, thing]<class T>(PlayerRef T::*owner) {
    const T* its = frame.get<T>(thing);
    return its ? its->*owner : PlayerRef();
  };
  switch (kind) {
    case PooledItem::IngameGrenade:
    case PooledItem::ExplodingPresent:
    case PooledItem::BreachMissile: return whose(&::Grenade::myOwner);
    case PooledItem::IngameMine:
    case PooledItem::IngameElectryTrap: {
      const auto* part = frame.get<AdditionalTrap>(thing);
      const auto* trap = frame.get<::Trap>(part ? part->masterTrap : thing);
      return trap ? trap->myOwner : PlayerRef();
    }
    case PooledItem::BulletShield: return whose(&::BulletShield::owner);
    case PooledItem::AbilityShield: return whose(&ShieldSphere::owner);
    case PooledItem::RotatingAxe: return whose(&::RotatingAxe::owner);
    case PooledItem::ChainBullet: return whose(&ChainBullet::owner);
    case PooledItem::IngameTurret:
    case PooledItem::IngameRocketTurret:
    case PooledItem::Spiderling:
    case PooledItem::Drone:
    case PooledItem::WraithDrone:
    case PooledItem::PlayerClone:
    case PooledItem::HealingPole:
    case PooledItem::InvisibilityPole:
    case PooledItem::TauntStationPole: return whose(&LiveData::myOwner);
    default: return {};
  }
}

// Whether an entity has a view as soon as it is predicted. What the player himself throws or places has, because what
// he does is no guess, and so has a leaping bolt, because it is mostly gone before it is verified.
static bool comesAtOnce(const Moment& moment, EntityRef entity, PooledItem kind) {
  return kind == PooledItem::ChainBullet || (moment.local.valid() && makerOf(moment.now, entity, kind) == moment.local);
}

static bool isInRange(const Frame& frame, EntityRef entity, PooledItem kind, Vec2 focus) {
  constexpr int SEE_LIMIT = 50;  // units
  const auto* transform = isFarSeen(kind) ? nullptr : frame.get<Transform2D>(entity);
  if (!transform) return true;
  const Vec2 way = transform->Position - focus;
  return way.x * way.x + way.y * way.y <= Fixed(SEE_LIMIT * SEE_LIMIT);
}

void ViewUpdater::Constructor(MatchRunner& runner) {
  runner.gameStarted.add(this, [this](Session& session) { hear(session); });
  runner.viewUpdated.add(this, [this](const Moment& moment) { OnGameUpdated(moment); });
  runner.gameDestroyed.add(this, [this](Session&) { OnGameDestroyed(); });
}

void ViewUpdater::hear(Session& session) {
  m_Killed = session.events.Subscribe<EventKilled>([this](const EventKilled& death, int32_t) {
    if (auto* view = GetByEntityRef(death.toKill)) view->KillNow(death.hitPosition, death.killDirection);
  });
  m_Spawned =
      session.events.Subscribe<EventPlayerSpawnFinished>([this](const EventPlayerSpawnFinished& spawn, int32_t) {
        if (auto* view = GetByEntityRef(spawn.character)) view->RespawnedNow();
      });
  hearGestures(session);
}

// The move that a hero makes with an ability; none: the ability itself shows what he does.
static const char* gestureOf(PlayerAbility ability) {
  switch (ability) {
    case PlayerAbility::Jump: return "jump";
    case PlayerAbility::Grenades:
    case PlayerAbility::Spiderlings:
    case PlayerAbility::Drone:
    case PlayerAbility::ShieldSphere:
    case PlayerAbility::RotatingAxe:
    case PlayerAbility::RocketTurret:
    case PlayerAbility::PoisonCloud:
    case PlayerAbility::TauntStation: return "throwGrenade";
    default: return nullptr;
  }
}

void ViewUpdater::hearGestures(Session& session) {
  auto show = [this](EntityRef who, const char* trigger) {
    if (auto* view = GetByEntityRef(who)) view->gesture(trigger);
  };
  auto heroOf = [&session](PlayerRef player) {
    return player.valid() ? Moment(session).now.Global().playerHolders[player].character : EntityRef();
  };
  m_Gestures.clear();
  m_Gestures.push_back(session.events.Subscribe<EventGreadeThrown>(
      [show](const EventGreadeThrown& thrown, int32_t) { show(thrown.entity, "throwGrenade"); }));
  m_Gestures.push_back(session.events.Subscribe<EventJumppadUsed>(
      [show](const EventJumppadUsed& jump, int32_t) { show(jump.character, "jump"); }));
  m_Gestures.push_back(
      session.events.Subscribe<EventUseGadgetEvent>([show, heroOf](const EventUseGadgetEvent& use, int32_t) {
        const bool isForHimself = use.gadget == GadgetType::Medkit || use.gadget == GadgetType::Kevlar;
        if (!isForHimself) show(heroOf(use.player), "throwGrenade");
      }));
  m_Gestures.push_back(
      session.events.Subscribe<EventUsedPlayerAbility>([=, &session](const EventUsedPlayerAbility& use, int32_t) {
        const auto* ability = Moment(session).now.get<PlayerAbilityManager>(heroOf(use.player));
        if (const char* gesture = ability ? gestureOf(ability->playerAbility) : nullptr)
          show(heroOf(use.player), gesture);
      }));
}

SimObjectPooled* ViewUpdater::GetByEntityRef(EntityRef entity) const {
  auto found = m_ActivePrefabs.find(entity);
  return found == m_ActivePrefabs.end() ? nullptr : found->second.view.get();
}

engine::Vector3 ViewUpdater::middleOf(const Moment& moment, EntityRef entity) const {
  const auto& height = moment.now.need<TransformVertical>(entity);
  const SimObjectPooled* view = GetByEntityRef(entity);
  const engine::Vector3 foot =
      view ? view->GetPosition() : toWorld(moment.now.need<Transform2D>(entity).Position, height.Position);
  return foot + engine::Vector3::up() * real(height.Middle() - height.Position);
}

void ViewUpdater::OnGameUpdated(const Moment& moment) {
  updateDiePositions(moment);
  prepareAll(moment);
  const auto isThere = [&moment](const auto& entry) {
    return entry.second.isActive && entry.second.view && moment.now.exists(entry.first);
  };
  for (auto& entry : m_ActivePrefabs)
    if (isThere(entry)) entry.second.view->UpdateItem(moment);
  for (auto& entry : m_ActivePrefabs)
    if (isThere(entry)) entry.second.view->UpdateRays(moment);
  followCamera(moment);
  m_SimGuiUpdater->GameTick(MatchView(moment, m_PlayerCamera->showedFor, m_PlayerCamera->showedForLocal));
  freeGone();
}

// Things are shown around this place: where the player is, or what he steers from afar.
Vec2 ViewUpdater::focusOf(const Moment& moment) const {
  const EntityRef shown = m_PlayerCamera->showedFor;
  const auto* ability = moment.now.get<PlayerAbilityManager>(shown);
  const auto* steered = ability ? moment.now.get<Transform2D>(ability->controlledEntity) : nullptr;
  const auto* transform = steered ? steered : moment.now.get<Transform2D>(shown);
  return transform ? transform->Position : toGround(m_PlayerCamera->position());
}

void ViewUpdater::updateDiePositions(const Moment& moment) {
  for (const PlayerHolder& holder : moment.now.players()) {
    auto& marker = m_ActiveDiePositions[holder.player];
    if (holder.state == PlayerState::Dead && holder.modeData.CanRevive(moment.now)) {
      if (!marker) {
        marker = m_Pool->Rent<DiePosition>();
        if (!marker) continue;
        marker->SpawnForHolder(holder, moment);
      }
      marker->UpdateForHolder(holder, moment);
    } else if (marker) {
      marker->Free();
      marker = nullptr;
    }
  }
}

void ViewUpdater::prepareAll(const Moment& moment) {
  for (auto& [entity, shown] : m_ActivePrefabs) shown.isActive = false;
  findAgain(moment);
  const Vec2 focus = focusOf(moment);
  for (auto [entity, asset] : moment.verified.each<PooledAsset>())
    prepareCertain(moment, entity, asset.poolIndex, focus);
  for (auto [entity, asset] : moment.now.each<PooledAsset>())
    if (!moment.verified.exists(entity) && comesAtOnce(moment, entity, asset.poolIndex) &&
        isInRange(moment.now, entity, asset.poolIndex, focus) && !m_PlayerCamera->isCovered(moment, entity))
      prepareItem(moment, entity, asset.poolIndex);
}

// Whenever the match is guessed anew, a thing that isn't certain yet may get another number, and its old number may go
// to somebody else's thing. So its view is found again by kind, maker and nearest place. The view of a thing that is
// gone waits for freeGone(). Things in closed houses are found, too: otherwise the view of a grenade that flies into
// one would wait at the door, as if it had burst there.
void ViewUpdater::findAgain(const Moment& moment) {
  const bool isAnew = std::exchange(m_LastVerified, moment.verified.Number) != moment.verified.Number;
  std::erase_if(m_ActivePrefabs, [&](auto& entry) {
    const bool isLoose = entry.second.isGuess && (isAnew || !moment.now.exists(entry.first));
    if (isLoose && entry.second.view) m_Loose.push_back(entry.second);
    return isLoose;
  });
  if (m_Loose.empty()) return;
  for (auto [entity, asset] : moment.now.each<PooledAsset>()) {
    Shown* found = m_ActivePrefabs.contains(entity) ? nullptr : looseOf(moment, entity, asset.poolIndex);
    if (!found) continue;
    found->view->entityRef = entity;
    found->isGuess = !moment.verified.exists(entity);
    m_ActivePrefabs.emplace(entity, std::exchange(*found, {}));
  }
}

// What showed the thing before the match was guessed anew. Null: the thing wasn't there yet, or had no view.
ViewUpdater::Shown* ViewUpdater::looseOf(const Moment& moment, EntityRef entity, PooledItem kind) {
  constexpr float SAME_PLACE = 2;  // units: corrected guesses move things less than this
  const PlayerRef maker = makerOf(moment.now, entity, kind);
  Shown* best = nullptr;
  float nearest = SAME_PLACE;
  for (Shown& loose : m_Loose) {
    if (!loose.view || loose.view->myId != kind || loose.maker != maker) continue;
    const auto stray = loose.view->strayFrom(moment, entity);
    if (!stray || *stray >= nearest) continue;
    best = &loose;
    nearest = *stray;
  }
  return best;
}

void ViewUpdater::prepareCertain(const Moment& moment, EntityRef entity, PooledItem kind, Vec2 focus) {
  if (!moment.now.exists(entity)) {
    if (staysUntilCertain(kind)) keep(entity);
    return;
  }
  if (!isInRange(moment.verified, entity, kind, focus)) return;
  // Until a crate is about to fall, its entity has no real place, so isCovered() tells nothing about it.
  if (kind == PooledItem::BonusCrate || !m_PlayerCamera->isCovered(moment, entity)) prepareItem(moment, entity, kind);
  else if (wasOpenLately(moment, entity)) keep(entity);
}

void ViewUpdater::keep(EntityRef entity) {
  auto known = m_ActivePrefabs.find(entity);
  if (known != m_ActivePrefabs.end()) known->second.isActive = true;
}

// Whether a house has covered the entity for less than a quarter of a second. Such an entity keeps its view:
// otherwise an enemy in a doorway would flicker with each corrected prediction.
bool ViewUpdater::wasOpenLately(const Moment& moment, EntityRef entity) const {
  const auto known = m_ActivePrefabs.find(entity);
  return known != m_ActivePrefabs.end() && moment.now.Number != moment.verified.Number &&
         moment.now.Number < known->second.openTick + moment.now.updateRate() / 4;
}

void ViewUpdater::prepareItem(const Moment& moment, EntityRef entity, PooledItem kind) {
  auto known = m_ActivePrefabs.find(entity);
  if (known != m_ActivePrefabs.end()) {
    if (known->second.view && known->second.view->myId == kind) {
      known->second.isActive = true;
      known->second.openTick = moment.now.Number;
      return;
    }
    if (known->second.view) known->second.view->Free();
    m_ActivePrefabs.erase(known);
  }
  auto* view = m_Pool->Rent<SimObjectPooled>(nameOf(kind));
  if (!view) return;
  view->entityRef = entity;
  view->myId = kind;
  m_ActivePrefabs.emplace(entity, Shown{.view = view,
                                        .isActive = true,
                                        .openTick = moment.now.Number,
                                        .isGuess = !moment.verified.exists(entity),
                                        .maker = makerOf(moment.now, entity, kind)});
  view->Spawn(moment);
}

// The camera hangs on the view of the hero whom it shows, or of what he steers.
void ViewUpdater::followCamera(const Moment& moment) {
  auto active = [this](EntityRef entity) -> SimObjectPooled* {
    auto found = m_ActivePrefabs.find(entity);
    return found != m_ActivePrefabs.end() && found->second.isActive ? found->second.view.get() : nullptr;
  };
  const EntityRef shown = m_PlayerCamera->showedFor;
  if (SimObjectPooled* view = active(shown)) {
    const auto* ability = moment.now.get<PlayerAbilityManager>(shown);
    SimObjectPooled* steered = ability ? active(ability->controlledEntity) : nullptr;
    m_PlayerCamera->SetParent(steered ? &steered->object() : &view->object());
  } else {
    m_PlayerCamera->SetParent(nullptr);
    // A player who reconnects while he is dead has no `shown` hero, but needs somebody to watch.
    const bool isDead =
        moment.local.valid() && moment.now.Global().playerHolders[moment.local].state == PlayerState::Dead;
    if (shown || isDead) chooseNext(moment);
  }
}

// Chooses whom to watch: in teams a mate, else playerToSpectate, else anybody. The living come first.
void ViewUpdater::chooseNext(const Moment& moment) {
  const bool isTeamMode = moment.now.Config().IsTeamGame();
  EntityRef mate, mateWaiting, other, otherWaiting;
  for (auto [entity, hero] : moment.now.each<::PlayerCharacter>()) {
    if (entity == m_PlayerCamera->showedFor) continue;
    const auto* live = moment.now.get<LiveData>(entity);
    if (!live) continue;
    const bool isAlive = live->hp > 0 && hero.spawnFrame <= moment.now.Number;
    const bool isMate = isTeamMode && CompareHelpers::IsInSameTeam(moment.now, moment.local, live->myOwner);
    auto offer = [entity](EntityRef& place) { place = place ? place : entity; };
    if (isMate) offer(isAlive ? mate : mateWaiting);
    offer(isAlive ? other : otherWaiting);
  }
  if (mate || mateWaiting) return showOwner(moment, mate ? mate : mateWaiting, false);
  const PlayerRef named = m_PlayerCamera->playerToSpectate;
  const EntityRef wished = named.valid() ? moment.now.Global().playerHolders[named].character : EntityRef();
  if (moment.now.exists(wished)) return showOwner(moment, wished, true);
  if (other || otherWaiting) showOwner(moment, other ? other : otherWaiting, true);
}

void ViewUpdater::showOwner(const Moment& moment, EntityRef character, bool canEnemyIndicators) {
  const auto* live = moment.now.get<LiveData>(character);
  const PlayerRef player = live ? live->myOwner : PlayerRef();
  const uint8_t team = player.valid() ? moment.now.Global().playerHolders[player].team : NO_TEAM;
  m_PlayerCamera->ShowForPlayer(character, player, player == moment.local, team, canEnemyIndicators);
}

void ViewUpdater::freeGone() {
  std::erase_if(m_Loose, [this](Shown& shown) {
    // Its last tick isn't certain yet, and so neither is its blast.
    if (shown.view && staysUntilCertain(shown.view->myId) && m_LastVerified <= shown.openTick) return false;
    if (shown.view) shown.view->Free();
    return true;
  });
  std::erase_if(m_ActivePrefabs, [](auto& entry) {
    if (entry.second.isActive) return false;
    if (entry.second.view) entry.second.view->Free();
    return true;
  });
}

void ViewUpdater::FreeAll() {
  if (m_PlayerCamera) m_PlayerCamera->SetParent(nullptr);  // it would be switched off with the view that it hangs on
  for (auto& [entity, shown] : m_ActivePrefabs)
    if (shown.view) shown.view->Free();
  m_ActivePrefabs.clear();
  for (Shown& shown : m_Loose)
    if (shown.view) shown.view->Free();
  m_Loose.clear();
  for (auto& marker : m_ActiveDiePositions) {
    if (marker) marker->Free();
    marker = nullptr;
  }
}

void ViewUpdater::OnGameDestroyed() {
  engine::logInfo("View updater: the game was destroyed");
  if (m_GameFlow && m_GameFlow->keepInGameAfterDisconnect()) {
    for (auto& [entity, shown] : m_ActivePrefabs)
      if (shown.view) shown.view->AfterGameEndUpdate();
  } else {
    FreeAll();
  }
  // A player who is still in a room leaves it first, and that leads him to the menu; else the game ends here.
  if (m_Room && m_Room->DisconnectIfConnected()) return engine::logInfo("Leaving the room of the match");
  if (m_GameFlow) m_GameFlow->EndGame();
}

}  // namespace QV::Game
