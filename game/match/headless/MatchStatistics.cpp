/*
 * Keeps figures for each slot: hear() counts what events tell, look() adds what only shows from
 * tick to tick, such as standing still. Hits between players are also noted by victim and
 * attacker, so that a kill can tell how long the fight before it took.
 */
#include "game/match/headless/MatchStatistics.h"

#include "lockstep/physics/Transforms.h"
#include "simulation/model/Events.h"
#include "simulation/model/LiveComponents.h"

static constexpr int FIGHT_ENDS_AFTER = 60 * 5;  // ticks without a hit

// Adds up the figures of several matches. Most are sums, but the longest stay is the longer of the
// two, since stays in different matches don't join.
PlayerStatistics& PlayerStatistics::operator+=(const PlayerStatistics& other) {
  for (int PlayerStatistics::*sum :
       {&PlayerStatistics::kills, &PlayerStatistics::assists, &PlayerStatistics::deaths,
        &PlayerStatistics::deathsByZone, &PlayerStatistics::deathsByNpcs, &PlayerStatistics::bullets,
        &PlayerStatistics::hits, &PlayerStatistics::damage, &PlayerStatistics::abilities, &PlayerStatistics::gadgets,
        &PlayerStatistics::items, &PlayerStatistics::dashes, &PlayerStatistics::revives, &PlayerStatistics::aliveTicks,
        &PlayerStatistics::standingTicks})
    this->*sum += other.*sum;
  longestStay = std::max(longestStay, other.longestStay);
  return *this;
}

void MatchStatistics::hear(Frame& f, const RaisedEvent& event) {
  auto count = [this](PlayerRef player, int PlayerStatistics::*what) {
    // Origins can be the zone or an NPC, which have no slot; without this check they would index
    // outside the array.
    if (isPlayer(player)) players[size_t(player.slot())].*what += 1;
  };
  if (event.id == EventFireBullet::KIND.id) count(event.as<EventFireBullet>().player, &PlayerStatistics::bullets);
  if (event.id == EventUsedPlayerAbility::KIND.id)
    count(event.as<EventUsedPlayerAbility>().player, &PlayerStatistics::abilities);
  if (event.id == EventUseGadgetEvent::KIND.id)
    count(event.as<EventUseGadgetEvent>().player, &PlayerStatistics::gadgets);
  if (event.id == EventItemTaken::KIND.id) count(event.as<EventItemTaken>().byPlayer, &PlayerStatistics::items);
  if (event.id == EventAssisted::KIND.id) count(event.as<EventAssisted>().who, &PlayerStatistics::assists);
  if (event.id == EventDashUsed::KIND.id) count(event.as<EventDashUsed>().player, &PlayerStatistics::dashes);
  if (event.id == EventPlayerSpawnFinished::KIND.id) {
    const auto& spawned = event.as<EventPlayerSpawnFinished>();
    if (spawned.aliveBy != spawned.player) count(spawned.aliveBy, &PlayerStatistics::revives);
  }
  if (event.id == EventBulletHit::KIND.id && event.as<EventBulletHit>().hittedPlayer)
    count(event.as<EventBulletHit>().bulletOwner, &PlayerStatistics::hits);

  if (event.id == EventDamageDealed::KIND.id) {
    const auto& dealt = event.as<EventDamageDealed>();
    PlayerRef from = dealt.damageData.origin, to = dealt.hitted;
    // The entity hit must be the hero himself; damage to other things that count as a player's is
    // left out.
    if (!isPlayer(from) || !isPlayer(to) || from == to || !f.has<PlayerCharacter>(dealt.hittedEntity)) return;
    players[size_t(from.slot())].damage += dealt.damage;
    int &first = m_FirstHit[size_t(to.slot())][size_t(from.slot())],
        &last = m_LastHit[size_t(to.slot())][size_t(from.slot())];
    // A pause of more than 300 ticks begins a new fight. Hits in frames 1000, 1200 and 1600 leave
    // 1600 as the first, so a kill in 1700 notes a fight of 100 ticks.
    if (!first || f.Number - last > FIGHT_ENDS_AFTER) first = f.Number;
    last = f.Number;
  }
  if (event.id == EventKilled::KIND.id) {
    const auto& killed = event.as<EventKilled>();
    if (killed.killedType != EntityTypes::PlayerCharacter || killed.killedEntityData < 0 ||
        killed.killedEntityData >= MAX_PLAYERS)
      return;
    auto victim = size_t(killed.killedEntityData);
    PlayerRef killer = killed.damageData.origin;
    players[victim].deaths++;
    if (killer == PlayerRef(owner::OFF_AREA)) players[victim].deathsByZone++;
    else if (!isPlayer(killer)) players[victim].deathsByNpcs++;
    else if (size_t(killer.slot()) != victim) {
      count(killer, &PlayerStatistics::kills);
      // 0 means that this killer never hit the victim in this life, so there is no fight to
      // measure.
      if (int first = m_FirstHit[victim][size_t(killer.slot())]) fights.push_back(f.Number - first);
    }
    // The next life starts without old fights. The last hits may stay, as a first hit of 0 begins
    // a new fight anyway.
    m_FirstHit[victim] = {};
  }
}

void MatchStatistics::look(Frame& f) {
  for (int slot = 0; slot < MAX_PLAYERS; slot++) {
    const PlayerHolder& holder = f.Global().playerHolders[slot];
    const auto* transform = f.get<Transform2D>(holder.character);
    PlayerStatistics& player = players[size_t(slot)];
    if (holder.state != PlayerState::Live || !transform) {
      // Death ends a stay, so time before and after it isn't joined.
      player.m_Stay = 0;
      continue;
    }
    player.aliveTicks++;
    // Has to come before m_Last is overwritten, or each tick would count as standing.
    player.standingTicks += transform->Position == player.m_Last;
    player.m_Last = transform->Position;
    // Measured from where the stay began, not from the last tick. Pacing to and fro within a
    // distance of 1 is still a stay, while slow walking ends it once he is further away.
    if (sqrDistance(transform->Position, player.m_StayedAt) > 1) {
      player.m_StayedAt = transform->Position;
      player.m_Stay = 0;
    }
    player.longestStay = std::max(player.longestStay, ++player.m_Stay);
  }
}
