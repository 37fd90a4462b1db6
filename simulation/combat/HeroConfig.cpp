/*
 * Gathers a character's components into a Hero and holds the behaviour that heroes share unless
 * they override it: counting the ability's times, losing rage and looking up perks. The configs
 * are const, so what changes in a match is written through the references in Hero. Perk lookups go
 * through rowOf(), which treats a missing row and an empty one alike.
 */
#include "simulation/combat/HeroConfig.h"

#include "simulation/model/AiComponents.h"
#include "simulation/model/BotDifficulties.h"
#include "simulation/model/WorldComponents.h"

// All four components are required because Hero refers to them directly. The generator and the
// player's entry are optional: without its own generator the character draws from the frame's.
std::optional<Hero> Hero::of(Frame& f, EntityRef character) {
  auto* live = f.get<LiveData>(character);
  auto* manager = f.get<PlayerAbilityManager>(character);
  auto* transform = f.get<Transform2D>(character);
  auto* vertical = f.get<TransformVertical>(character);
  if (!live || !manager || !transform || !vertical) return std::nullopt;
  auto* own = f.get<RandomGenerator>(character);
  return Hero{character,
              live->myOwner,
              *live,
              *manager,
              *transform,
              *vertical,
              own ? own->RNG : f.RNG(),
              f.GetPlayerOrBotDataWithCheck(live->myOwner)};
}

const RuntimePlayer& Hero::entry() const {
  static const RuntimePlayer neutral;
  return player ? *player : neutral;
}

void Hero::PlaySound(Frame& f, CommonSounds sound) const {
  f.raise(EventPlaySound{owner, sound, transform.Position, vertical.Middle()});
}

void Hero::showBooster(Frame& f, BoosterType booster) const {
  f.raise(EventTriggerBoosterEffect{owner, character, int32_t(booster), transform.Position, vertical.Middle()});
}

Fixed BotView::carefulBelow() const { return difficulty.aggresiveLiveLimit * live.maxHP; }
bool BotView::hasManyEnemies() const { return bot.multipleEnemiesNearby(); }

InterestItem HeroConfigBase::DoAbility(Frame& f, Hero& hero) const {
  f.raise(EventUsedPlayerAbility{.player = hero.owner});
  return {};
}

// The cooldown runs on while the ability lasts. StopAbility() is called from here only in the
// frame in which the remaining duration falls from above 0 to 0 or less; afterwards the early
// return keeps it from being called again.
void HeroConfigBase::UpdatePlayerAbility(Frame& f, Hero& hero) const {
  PlayerAbilityManager& manager = hero.manager;
  using enum PlayerAbility;
  bool ragesInstead = manager.HasAbility(HammerTime) || manager.HasAbility(Charge);
  if (!ragesInstead) manager.playerAbilityTimer -= f.DeltaTime();
  if (manager.playerAbilityRemainingDuration <= 0) return;
  bool countsShots = manager.HasAbility(MakeItRain) || manager.HasAbility(RocketBarrage);
  // For these two abilities the remaining duration must not shrink with time, so it isn't touched
  // here.
  if (countsShots) return;
  manager.playerAbilityRemainingDuration -= f.DeltaTime();
  if (manager.playerAbilityRemainingDuration <= 0) StopAbility(f, hero);
}

void HeroConfigBase::StartStateSwitchAbility(Frame& f, Hero& hero, DenyAimIndicators bits) {
  auto& aimHelper = f.add<AimHelper>(hero.character);
  // Only the given bits are added, so other reasons, such as hiding in a bush, stay.
  // StopStateSwitchAbility() needs the same bits to undo this.
  aimHelper.denyAim |= bits;
  aimHelper.lastMoveFrame = aimHelper.lastShootFrame = 0;
  hero.manager.playerAbilityCustomCounter = 0;
}

void HeroConfigBase::StopStateSwitchAbility(Frame& f, const Hero& hero, DenyAimIndicators bits) {
  f.add<AimHelper>(hero.character).denyAim &= ~bits;
}

// The charge is full when playerAbilityTimer has come down to 0, so losing it means raising the
// timer, at most to the whole cooldown. With a speed of 2, one second of peace beyond the passive
// ability's time costs 2 seconds of charge.
void HeroConfigBase::loseRage(const Frame& f, Hero& hero, Fixed speed) {
  PlayerAbilityManager& manager = hero.manager;
  manager.playerAbilityCustomCounter += f.DeltaTime();
  if (!hero.player || manager.playerAbilityCustomCounter <= hero.player->passiveAbilityBoost) return;
  manager.playerAbilityTimer =
      fixed::min(manager.playerAbilityTimer + f.DeltaTime() * speed, manager.playerAbilityCooldown);
}

bool HeroConfigBase::isBossTargetWithin(Frame& f, EntityRef boss, Fixed distance) {
  auto* data = f.get<HeroBoss>(boss);
  auto* place = f.get<Transform2D>(boss);
  auto* target = data ? f.get<Transform2D>(data->targetEntity) : nullptr;
  // Comparing squares spares a square root. A target exactly at `distance` doesn't count as within
  // it.
  return place && target && sqrDistance(place->Position, target->Position) < distance * distance;
}

// Null if `levelData` has no values for this perk.
static const std::vector<Fixed>* rowOf(const std::vector<std::vector<Fixed>>& levelData, Perk perk) {
  return perk.number < levelData.size() && !levelData[perk.number].empty() ? &levelData[perk.number] : nullptr;
}

Fixed HeroConfigBase::GetPerkBoostForLevel(Perk perk, int level) const {
  auto* row = rowOf(levelData, perk);
  // For a row of 5, 10, 15, level 2 gives 10, level 7 gives 15 and level 0 gives 0.
  return row ? forLevel(*row, level) : Fixed();
}

Fixed HeroConfigBase::GetMaxPerkBoost(Perk perk) const {
  auto* row = rowOf(levelData, perk);
  return row ? row->back() : Fixed();
}

Fixed HeroConfigBase::GetValueOrDefault(const HeroPerks& perks, Perk perk, Fixed otherwise) const {
  int level = perks.HavePerk(perk.number);
  // A perk that he has, but whose row is missing, also gives `otherwise`; a value of 0 in the
  // table is returned as 0.
  return level > 0 && rowOf(levelData, perk) ? GetPerkBoostForLevel(perk, level) : otherwise;
}

uint16_t HeroConfigBase::GetValueOrDefault(const HeroPerks& perks, Perk perk, int otherwise) const {
  // The conversion to Fixed picks the other overload; with a plain int this function would call
  // itself without end.
  return uint16_t(GetValueOrDefault(perks, perk, Fixed(otherwise)).floor());
}

void HeroConfigBase::SetLevelData(std::vector<Fixed> data, size_t perk) {
  // Rows may be set in any order: those skipped here stay empty and count as having no values.
  if (levelData.size() <= perk) levelData.resize(perk + 1);
  levelData[perk] = std::move(data);
}

bool HeroConfigBase::CanHeroBossAbility(Frame& f, EntityRef boss) const {
  auto* place = f.get<Transform2D>(boss);
  auto* vertical = f.get<TransformVertical>(boss);
  if (!place || !vertical) return false;
  // The boss should act once anybody else alive is within 9 units on the ground, the edge
  // included, and their height ranges overlap or touch.
  for (auto [entity, character, transform, height, live] :
       f.each<PlayerCharacter, Transform2D, TransformVertical, LiveData>())
    if (entity != boss && live.hp > 0 && sqrDistance(transform.Position, place->Position) <= 9 * 9 &&
        height.Position <= vertical->Top() && height.Top() >= vertical->Position)
      return true;
  return false;
}
