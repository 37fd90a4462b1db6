/*
 * Keeps a map of the running match up to date: the player's own arrow, marks for things and
 * fighters, and the rings of the shrinking zone. On each update it first settles the map's
 * orientation, scale and position, and then places everything through MapImage::pointOf and unit,
 * so this order matters. The marks are collected anew as a plain list, and m_Marks is then given
 * one object per entry. What is marked depends on the mode's data, on who is friendly to the
 * watched player, and on what is hidden from him.
 */
#include "game/gui/hud/parts/MatchMap.h"

#include "engine/core/ComponentClass.h"
#include "engine/interface/Image.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Units.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

namespace QV::Gui {

using namespace engine;

COMPONENT(MatchMap)

void MatchMap::Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &MatchMap::OnUpdateGame, 2); }

void MatchMap::OnUpdateGame(const Game::MatchView& match) {
  m_Map->show(mapData(match.frame), m_PlayerCamera->isRotated());
  // With m_Across at 0 or below, the map isn't zoomed and doesn't follow the camera.
  if (m_Across > 0) m_Map->lookAt(Game::toGround(m_PlayerCamera->position()), m_Across);
  const auto* me = match.get<Transform2D>();
  // Without a transform there is no place to show, so the arrow is switched off until there is
  // one.
  m_You->setActive(me);
  if (me) {
    m_You->rect()->setAnchoredPosition(m_Map->pointOf(me->Position));
    // pointOf already turns positions on a rotated map, but the arrow's angle needs its own half
    // turn.
    const float turn = toDegrees(Game::real(me->Rotation)) + (m_PlayerCamera->isRotated() ? 180 : 0);
    m_You->setLocalRotation(Quaternion::degrees({0, 0, turn}));
  }
  const auto all = marks(match);
  // Which object stands for which mark can change from one update to the next, so position, size,
  // colour and icon are all set each time.
  m_Marks->show(int(all.size()), [&](int i, Object& mark) {
    const Mark& what = all[size_t(i)];
    mark.rect()->setAnchoredPosition(what.at);
    mark.rect()->setSize(Vector2{1, 1} * what.size * m_MarkScale);
    mark.get<Image>()->setColor(what.color);
    Object& icon = *mark.find("Icon");
    // An object that carried a skull before may now be a plain dot, so its icon has to be switched
    // off explicitly.
    icon.setActive(!what.sprite.empty());
    if (!what.sprite.empty()) icon.get<Image>()->setSprite(what.sprite);
  });
  showZone(match);
}

std::vector<MatchMap::Mark> MatchMap::marks(const Game::MatchView& match) const {
  std::vector<Mark> all;
  markThings(match, all);
  markFallen(match, all);
  markFighters(match, all);
  return all;
}

// Marks places that teams fight for, crates that have landed, cars, and the payload that a team pushes.
void MatchMap::markThings(const Game::MatchView& match, std::vector<Mark>& all) const {
  const auto& colors = Graphic::ColorPreset::get();
  const bool areHeld = match.frame.Config().gameType == GameType::TeamDominance;
  // In other modes areHeld ends the loop before its first pass.
  for (size_t i = 0; areHeld && i < mapData(match.frame).dominancePlaces.size(); i++) {
    const Circle& place = mapData(match.frame).dominancePlaces[i];
    const Color color = m_Resources->GetPlaceColor(match, i);
    // Divided by m_MarkScale because OnUpdateGame multiplies each size by it; the disc must match
    // the ground, not the scale of the icons. Radius 5 at unit 4 and scale 0.5 gives 80 here and
    // 40 on the map, the true diameter.
    const float size = 2 * Game::real(place.radius) * m_Map->unit() / m_MarkScale;
    all.push_back({m_Map->pointOf(place.center), color.withAlpha(0.45f), size});
    all.push_back({m_Map->pointOf(place.center), color, 30, "flag"});
  }
  // A crate whose timer has just passed zero isn't marked yet: at -1 it is left out, at -2.5 it is
  // shown.
  for (auto [entity, crate, live, place] : match.frame.each<BonusCrate, LiveData, Transform2D>())
    if (live.hp > 0 && crate.toFallTimer < -2)
      all.push_back({m_Map->pointOf(place.Position), colors.gold, 30, "package-variant"});
  for (auto [entity, car, live, place] : match.frame.each<Vehicle, LiveData, Transform2D>()) {
    if (live.hp == 0) continue;
    const bool isOurs = m_PlayerCamera->IsFriendly(match, live.myOwner);
    // A friend's car is held at the edge like a friend on foot, while other cars stay at their
    // true point. A car without an owner gets the heal colour instead of a team's.
    all.push_back({isOurs ? pointOfFriend(place.Position, 28) : m_Map->pointOf(place.Position),
                   live.myOwner.valid() ? m_Resources->GetTeamPlayerColor(isOurs, match, live.myOwner) : colors.heal,
                   28, "effect-Car"});
  }
  for (auto [entity, mech, place] : match.frame.each<Payload, Transform2D>())
    all.push_back({m_Map->pointOf(place.Position), colors.yellow, 24});
}

// A hero who is coming down has no health yet, but the map already shows where he lands.
static bool isComingDown(const Frame& frame, const PlayerCharacter& hero) {
  const int sinceSpawn = frame.Number - hero.spawnFrame;
  // One second's worth of frames: at 30 updates a second, a hero with spawn frame 90 counts as
  // coming down in frames 90 to 119. A spawn frame still ahead gives a negative number and doesn't
  // count.
  return sinceSpawn >= 0 && sinceSpawn < frame.updateRate();
}

// Marks friends, the boss, and the player with most coins. Other enemies have to be found: they are marked only if a
// friend might shoot them, or if they took the player's coins.
void MatchMap::markFighters(const Game::MatchView& match, std::vector<Mark>& all) const {
  const auto& colors = Graphic::ColorPreset::get();
  for (auto [entity, boss, live, place] : match.frame.each<HeroBoss, LiveData, Transform2D>())
    if (live.hp > 0 && !m_PlayerCamera->isHidden(match, entity))
      all.push_back({m_Map->pointOf(place.Position), colors.enemy, 34, "skull"});
  const auto* plunder = match.frame.Global().modeSpecific.get<PlunderSpecificData>();
  for (auto [entity, hero, live, place] : match.frame.each<PlayerCharacter, LiveData, Transform2D>()) {
    // The watched hero is skipped because m_You already stands for him.
    if (entity == match.shown || (live.hp == 0 && !isComingDown(match.frame, hero))) continue;
    const bool isOurs = m_PlayerCamera->IsFriendly(match, live.myOwner);
    // Outside of plunder the pointer is null, so nobody wears the crown and the test for the
    // player's killer is skipped as well.
    const bool isRichest = plunder && plunder->leaderboard[0] == live.myOwner;
    // Tested before the mount and before friend or enemy: the leader has his crown even in a car,
    // and it stays at his true point instead of being held at the edge.
    if (isRichest) all.push_back({m_Map->pointOf(place.Position), colors.gold, 32, "leader-crown"});
    else if (match.frame.exists(hero.mount)) continue;  // his car has a mark of its own
    else if (isOurs || isInReach(match, entity) || (plunder && isKiller(match, live.myOwner)))
      all.push_back({isOurs ? pointOfFriend(place.Position, 15) : m_Map->pointOf(place.Position),
                     m_Resources->GetTeamPlayerColor(isOurs, match, live.myOwner), 15});
  }
}

// A friend beyond the map's edge has his mark at the edge: nothing else tells where he is.
Vector2 MatchMap::pointOfFriend(Vec2 place, float size) const {
  const Object& sheet = m_Map->object();
  // The sheet slides under its parent, so the window's middle, seen from the sheet, is the negated
  // position. With the sheet at -150, a window 300 wide and a mark of 15 at scale 1, x is kept
  // between 7.5 and 292.5, and the mark stays wholly inside.
  const Vector2 point = m_Map->pointOf(place), middle = -sheet.rect()->anchoredPosition(),
                most = (sheet.parent()->rect()->size() - Vector2{1, 1} * size * m_MarkScale) / 2;
  return {std::clamp(point.x, middle.x - most.x, middle.x + most.x),
          std::clamp(point.y, middle.y - most.y, middle.y + most.y)};
}

// Whether this enemy beat the player, and so carries his coins.
bool MatchMap::isKiller(const Game::MatchView& match, PlayerRef other) const {
  const PlayerRef shown = m_PlayerCamera->GetLookingSafe(match);
  // The reference has to be checked before it is used as an index: there may be nobody to look at.
  return shown.valid() && match.frame.Global().playerHolders[shown].deathSource.origin == other;
}

// Marks fallen friends who can still be revived.
void MatchMap::markFallen(const Game::MatchView& match, std::vector<Mark>& all) const {
  // The place comes from the holder's record of the death, so this doesn't depend on the fallen
  // hero's entity.
  for (const PlayerHolder& holder : match.frame.players())
    if (holder.state == PlayerState::Dead && holder.modeData.CanRevive(match.frame) &&
        m_PlayerCamera->IsFriendly(match, holder.player))
      all.push_back({m_Map->pointOf(holder.diePosition), Graphic::ColorPreset::get().heal, 30, "map-revive"});
}

bool MatchMap::isInReach(const Game::MatchView& match, EntityRef enemy) const {
  // Without teams there are no mates to shoot, and a hidden enemy must not be given away by the
  // map.
  if (!match.frame.Config().IsTeamGame() || m_PlayerCamera->isHidden(match, enemy)) return false;
  // One range serves for all mates, whatever each of them holds, with a tenth added: a maximum of
  // 20 marks enemies nearer than 22. Only the distance is measured here, not whether a wall stands
  // between.
  const Fixed range = Game::fixedFrom(1.1f * m_Resources->rangeMaxFromAllWeapons());
  // The enemy must have a transform; markFighters takes its entities from a loop that requires
  // one.
  const Vec2 place = match.frame.get<Transform2D>(enemy)->Position;
  for (const PlayerHolder& mate : match.frame.players()) {
    // A mate may have no character in the world at the moment, and then the pointer is null.
    const auto* its = match.frame.get<Transform2D>(mate.character);
    if (its && mate.state == PlayerState::Live && m_PlayerCamera->IsFriendly(match, mate.player) &&
        (its->Position - place).length() < range)
      return true;
  }
  return false;
}

void MatchMap::showZone(const Game::MatchView& match) {
  const auto* circle = match.frame.Global().mapData.data.get<ReducingData>();
  // Matches without a shrinking area have no such data, and both rings are switched off.
  m_Zone->object().setActive(circle);
  m_NextZone->object().setActive(circle);
  if (!circle) return;
  auto lay = [&](Rect& ring, Vec2 center, Fixed radius) {
    ring.setAnchoredPosition(m_Map->pointOf(center));
    // The size is the diameter in the drawing: radius 30 at unit 4 gives a ring 240 wide.
    ring.setSize(Vector2{2, 2} * Game::real(radius) * m_Map->unit());
  };
  lay(*m_Zone, circle->usedCenter, circle->radius);
  // A next radius below zero is laid as zero, so the ring never gets a negative size.
  lay(*m_NextZone, circle->nextCenter, fixed::max(circle->nextSafeRadius, 0));
}

}  // namespace QV::Gui
