#include "game/match/view/PickSpawn.h"

#include <algorithm>

#include "engine/core/ComponentClass.h"
#include "game/flow/events/MatchEvents.h"
#include "game/match/hub/Units.h"
#include "game/match/view/LayersAndMasks.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/Commands.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Game {

COMPONENT(PickSpawn)

void PickSpawn::Construct() {
  m_Runner->gameStarted.add(this, [this](Session& game) { begin(game); });
  m_Runner->viewUpdated.add(this, [this](const Moment& moment) { OnUpdateGame(moment); });
}

// In the first lessons the hero lands by himself: a beginner has enough to learn.
static bool landsByItself(const Frame& f) {
  return f.Config().gameType == GameType::Tutorial || f.Config().gameType == GameType::Tutorial2;
}

void PickSpawn::begin(Session& game) {
  const Moment moment(game);
  if (!moment.local.valid() || game.initialTick() > 0) return;  // after a reconnect, SimEventHandler does this instead
  const PlayerHolder& local = moment.now.Global().playerHolders[moment.local];
  if (moment.now.exists(local.character))
    return SkipSpawnPick(local.character, moment.local, local.team, local.deathSource.origin);
  const bool isLate = moment.now.Config().ToPrespawnTime(moment.now, local) <= 0;
  isLate || local.bot || landsByItself(moment.now) ? SetFinalSpawnStep(local) : Show();
}

void PickSpawn::Show() {
  m_Step = Step::Map;
  m_PlayerCamera->Reset();
  m_EventAggregator->Publish(Events::ShowSpawnPickEvent{});
}

void PickSpawn::SetFinalSpawnStep(const PlayerHolder& holder) {
  m_Step = Step::Ground;
  const Moment moment(*m_Runner->running());
  // After a long frame, the hero may be landing already. Then the HUD is shown, and wouldn't come a second time.
  if (holder.state != PlayerState::Live && !landsByItself(moment.now))
    m_EventAggregator->Publish(Events::HideSpawnPickEvent{.setPrepared = true});
  m_PlayerCamera->Reset();
  SetCameraForSpawn(holder);
  m_PlayerCamera->SetPlayerAndActivate(holder.player, isFarEnd(moment.now, holder));
}

bool PickSpawn::isFarEnd(const Frame& f, const PlayerHolder& holder) {
  return holder.spawnPosition.y > mapData(f).mapAreaDefinition.GetMiddlePoint().y;
}

void PickSpawn::SetCameraForSpawn(const PlayerHolder& holder) {
  const GameMapData& map = mapData(Moment(*m_Runner->running()).now);
  m_CameraAt = holder.spawnPosition;
  m_PlayerCamera->object().setPosition(toWorld(m_CameraAt, map.GetHeightForPosition(m_CameraAt, 100, 1)));
}

void PickSpawn::SkipSpawnPick(EntityRef character, PlayerRef player, uint8_t team, PlayerRef nextToSpectate) {
  const Moment moment(*m_Runner->running());
  m_PlayerCamera->Reset();
  m_PlayerCamera->SetPlayerAndActivate(player, isFarEnd(moment.now, moment.now.Global().playerHolders[moment.local]));
  m_PlayerCamera->ShowForPlayer(character, player, true, team, false);
  m_PlayerCamera->playerToSpectate = nextToSpectate;
  Hide();
}

void PickSpawn::OnUpdateGame(const Moment& moment) {
  if (m_Step == Step::None || !moment.local.valid()) return;
  const PlayerHolder& local = moment.now.Global().playerHolders[moment.local];
  // The camera follows a hero's view, and heroes get their views only when the verified frame contains them.
  if (moment.verified.exists(local.character) && local.state == PlayerState::Live) {
    m_PlayerCamera->SetPlayerAndActivate(moment.local, isFarEnd(moment.now, local));
    m_PlayerCamera->ShowForPlayer(local.character, moment.local, true, local.team, false);
    return Hide();
  }
  if (moment.now.Global().gameEnded) return;
  if (m_Step == Step::Map && moment.now.Config().ToPrespawnTime(moment.now, local) <= 0) SetFinalSpawnStep(local);
  if (m_Step == Step::Ground && local.state == PlayerState::NotSpawned && m_CameraAt != local.spawnPosition)
    SetCameraForSpawn(local);  // the match has moved the place
}

// ---- Fingers

// Nobody lands on a roof: a player who picks a house lands before its nearest door.
static Vec2 besideRoofs(const GameMapData& map, Vec2 place) {
  constexpr Fixed FROM_WALL = 1;
  const Building* house = map.buildingAt(place);
  if (!house) return place;
  const auto door = std::ranges::min_element(
      house->doors, {}, [place](const Building::Door& each) { return sqrDistance(each.place, place); });
  return door->place + door->outward * FROM_WALL;
}

bool PickSpawn::ProcessClick(engine::TouchPhase phase, engine::Vector2 finger, int, bool) {
  if (phase != engine::TouchPhase::Began || m_Step == Step::None || !m_Runner->running()) return false;
  const bool isLanding = m_Step == Step::Ground;
  const auto place = isLanding ? groundUnder(finger) : placeOnMap ? placeOnMap(finger) : std::nullopt;
  if (!place) return false;
  const GameMapData& map = mapData(Moment(*m_Runner->running()).now);
  const Vec2 landing = besideRoofs(map, map.mapAreaDefinition.ClamToInside(*place));
  if (map.isOpenToSky(landing)) send(landing, isLanding);
  return true;
}

std::optional<Vec2> PickSpawn::groundUnder(engine::Vector2 finger) const {
  const engine::Ray ray = m_PlayerCamera->gameCamera().rayAt(finger);
  const auto hit = ray.first(LayersAndMasks::PickMask);
  const auto place = hit.what ? std::optional(ray.from + ray.direction * hit.distance) : ray.atHeight(0);
  return place ? std::optional(toGround(*place)) : std::nullopt;
}

void PickSpawn::send(Vec2 place, bool doSpawn) {
  Session& game = *m_Runner->running();
  game.SendCommand(CommandFactories(Moment(game).now.Config()).write(SpawnCommand{place, doSpawn}));
}

}  // namespace QV::Game
