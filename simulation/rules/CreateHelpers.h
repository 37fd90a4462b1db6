#pragma once
// The entities that stand for players: their characters, and the bots that drive some of them.
//
// A new character has no hit points and no body: it lands SPAWN_FRAMES later, and until then nothing can touch it.

#include "lockstep/numbers/Vec2.h"
#include "lockstep/state/Refs.h"

class Frame;
class HeroConfigBase;
struct PlayerHolder;
struct RuntimePlayer;

namespace CreateHelpers {
inline constexpr int SPAWN_FRAMES = 60;

EntityRef CreateCharacter(Frame& f, PlayerHolder& holder, Vec2 position, const RuntimePlayer& player);
void AddBodyAndColliderToCharacter(Frame& f, EntityRef entity);
void ResetOnStartSpawn(Frame& f, PlayerHolder& holder, Vec2 position);  // its character starts another life
void ClearCharacterAfterRound(Frame& f, EntityRef entity);              // it survived, and waits for the next round

// The bot joins the first team with a free place, unless its entry names a team.
EntityRef CreateAndInitBot(Frame& f, PlayerHolder& holder);

void FixSpawnAreaForTeam(Frame& f, PlayerHolder& holder);
void InitPlayersForRound(Frame& f);

// The next three prepare the characters of players and the hero boss alike. The first returns the maximum of health, or
// of kevlar, with what boosters add.
int boostedMaximum(const Frame& f, const RuntimePlayer& player, bool kevlar, int base);
void AddBoosterAndPerkComponents(Frame& f, EntityRef entity, const RuntimePlayer& player, const HeroConfigBase& hero,
                                 int maxHp, int damageBoost);
void AddStartUpgrades(Frame& f, EntityRef entity, const RuntimePlayer& player);  // and fills the magazine
// Whether the entity hurts enemies by running into them: then its collider reports when a collision begins.
bool HurtsByRunning(const Frame& f, EntityRef entity);
}  // namespace CreateHelpers
