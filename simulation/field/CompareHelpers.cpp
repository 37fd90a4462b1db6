/*
 * Answers who may hit, aim at, side with or loot from whom by comparing the teams in the global
 * player holders, once owners without a slot are dealt with. Each question treats those owners in
 * its own way, so the functions aren't opposites of each other: two zombies are not in the same
 * team, yet can't be aimed at by one another.
 */
#include "simulation/field/CompareHelpers.h"

#include "simulation/model/Frame.h"
#include "simulation/model/InterestItem.h"
#include "simulation/model/ItemComponents.h"
#include "simulation/model/RuntimeConfig.h"

// Both refs must be valid, as they index playerHolders.
static bool sameTeam(const Frame& f, PlayerRef a, PlayerRef b) {
  return f.Global().playerHolders[a].team == f.Global().playerHolders[b].team;
}

bool CompareHelpers::IsInSameTeam(const Frame& f, PlayerRef player1, PlayerRef player2) {
  if (player1 == owner::HERO_BOSS && player2 == owner::HERO_BOSS) return true;
  return player1.valid() && player2.valid() && sameTeam(f, player1, player2);
}

bool CompareHelpers::IsShootableEnemy(const Frame& f, PlayerRef player1, PlayerRef player2) {
  if (player1 == owner::HERO_BOSS && player2 == owner::HERO_BOSS) return false;
  if (!player1.valid() || !player2.valid()) return true;
  return f.Config().canShootOtherPlayers && !sameTeam(f, player1, player2);
}

bool CompareHelpers::CanAimTarget(const Frame& f, PlayerRef sourceOwner, PlayerRef targetOwner) {
  // True if exactly one side is a player: zombies and players aim at each other, a zombie and a
  // mercenary don't.
  if (!sourceOwner.valid() || !targetOwner.valid()) return sourceOwner.valid() || targetOwner.valid();
  return f.Config().canShootOtherPlayers && !sameTeam(f, sourceOwner, targetOwner);
}

bool CompareHelpers::IsAllyOrEnviroment(const Frame& f, PlayerRef me, PlayerRef other) {
  if (!other.valid()) return true;
  return me.valid() && sameTeam(f, me, other);
}

bool CompareHelpers::IsValidItemForMe(const Frame& f, EntityRef itemEntity, const TakeableItem& item, PlayerRef me) {
  if (!me.valid()) return false;
  // One bit per slot: forPlayers 0b101 admits slots 0 and 2. ownPlayer doesn't matter for such
  // items.
  if (const MultiTakeItem* shared = f.get<MultiTakeItem>(itemEntity))
    return me.slot() < 16 && shared->forPlayers >> me.slot() & 1;
  return !item.ownPlayer.valid() || IsInSameTeam(f, item.ownPlayer, me);
}

bool CompareHelpers::InterestItemHavePriority(const Frame& f, const InterestItem& first, const InterestItem& newRef,
                                              bool activeMinigun) {
  // With the minigun running only characters count, and one without an entity can't replace
  // another character.
  if (activeMinigun)
    return newRef.type == EntityTypes::PlayerCharacter && (newRef.entity || first.type != EntityTypes::PlayerCharacter);
  // Otherwise a dead player's holder keeps the bot's interest, whatever turns up.
  if (first.type == EntityTypes::PlayerHolder &&
      f.Global().playerHolders[first.entity.index].state == PlayerState::Dead)
    return false;
  switch (newRef.type) {
    case EntityTypes::HealingPole:
    case EntityTypes::BulletShield:
    case EntityTypes::InvisibilityPole:
    case EntityTypes::TauntStationPole:
    case EntityTypes::WraithDrone: return true;
    case EntityTypes::Spiderling:
    case EntityTypes::Turret:
    case EntityTypes::Trap: return false;
    default: return first.type == EntityTypes::None;
  }
}
