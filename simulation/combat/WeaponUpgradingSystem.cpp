/*
 * Turns kills into weapon levels and levels into upgrades. The signals of deaths lead to
 * AddWeaponXp, which raises `level` and starts the timer for the pick. Update runs once a frame,
 * obeys the player's command and then counts that timer down; both ways end in
 * PickUpgradeAndGenerateNew, which applies an offer, raises `pickedLevel` and draws the next
 * offers. As long as `pickedLevel` is below `level`, picks are pending. Offers are drawn ahead,
 * the first ones in OnAdded, so they are ready before the level is reached.
 */
#include "simulation/combat/WeaponUpgradingSystem.h"

#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/Healing.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/combat/WeaponUpgradeDefinition.h"
#include "simulation/model/Events.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"

namespace {
const WeaponUpgradeDefinition& definition(const Frame& f) { return assetOf<WeaponUpgradeDefinition>(f); }

// Humans get the configured delay, bots a random one between 3 and 10 seconds. PickAndFillUpgrades
// fills the slots in order, so an empty first slot means that it found nothing to offer, and no
// timer starts.
void SetAutopickTimer(Frame& f, PlayerRef player, WeaponLeveling& leveling) {
  if (leveling.toPick[0] == 0) return;
  int rate = f.updateRate();
  bool isBot = bool(f.Global().playerHolders[player].bot);
  leveling.autoPickTimer = uint16_t(isBot ? f.RNG().nextInt(3 * rate, 10 * rate) : definition(f).autopickDelay * rate);
}

// Applies the booster that gives a hero more health with each level of his weapon.
void growHealth(Frame& f, PlayerRef player, EntityRef character) {
  auto* live = f.get<LiveData>(character);
  BoosterValues booster =
      assetOf<BoosterConfigs>(f).GetForPlayer(BoosterType::UpgradeHPAdd, f.GetPlayerOrBotDataWithCheck(player));
  // A hero without health left doesn't grow, so the booster can't act on a dead one.
  if (!booster || !live || live->hp == 0) return;
  Spot spot = middleOf(f, character);
  // The booster is a percentage of the present maximum, rounded down: 5 % of 130 is 6.5 and gives
  // 6.
  IncreaseMaxLives(f, character, uint16_t((booster[0] * live->maxHP / 100).floor()), spot);
  f.raise(EventTriggerBoosterEffect{player, character, int32_t(BoosterType::UpgradeHPAdd), spot.position, spot.h});
}

// In Survival, a team has the number of its human player's slot. The kills of the whole team bring experience to that
// player's weapon.
PlayerRef learner(const Frame& f, PlayerRef player) {
  // The check for a valid player must come first, as the lines below use him as an index.
  if (!player.valid() || f.Config().gameType != GameType::Survival) return player;
  int team = f.Global().playerHolders[player].team;
  // If the team's number isn't the slot of a player, nobody learns, and AddWeaponXp drops the
  // experience.
  return team < f.PlayerCount() ? PlayerRef(team) : PlayerRef();
}

// Spends experience on levels and keeps the rest for the next one. One kill may give several
// levels: with the thresholds 10, 20 and 30, 35 points at level 0 pay 10 and 20, which leaves
// level 2 with 5 points.
void AddWeaponXp(Frame& f, PlayerRef killer, int xp) {
  PlayerRef player = learner(f, killer);
  if (!player.valid()) return;
  EntityRef character = f.Global().playerHolders[player].character;
  auto* leveling = f.get<WeaponLeveling>(character);
  const std::vector<uint16_t>& xpToLevelUp = definition(f).xpToLevelUp;
  if (!leveling || leveling->level >= xpToLevelUp.size()) return;

  // An int, since the sum may exceed the 16 bits of `xp`; what is left after the levels is capped
  // before it is stored.
  int collected = leveling->xp + xp;
  int oldLevel = leveling->level;
  while (leveling->level < xpToLevelUp.size() && collected >= xpToLevelUp[leveling->level])
    collected -= xpToLevelUp[leveling->level++];
  leveling->xp = uint16_t(std::min(collected, 0xffff));

  bool isLevelUp = leveling->level > oldLevel;
  if (isLevelUp) {
    // With an older pick still pending, the offers have been on show since then, and a new kill
    // must not restart their timer.
    if (leveling->pickedLevel == oldLevel) SetAutopickTimer(f, player, *leveling);
    growHealth(f, player, character);
  }
  f.raise(EventWeaponChanged{
      .forPlayer = player, .xp = true, .isLevelUp = isLevelUp, .upgrades = false, .autopick = false, .picked = -1});
}

// Each weapon goes by the limits of its own definition. In a team one weapon may be at its limit
// while another isn't, so the result is ignored; a character without a weapon is skipped.
void AddUpgrade(Frame& f, EntityRef character, const WeaponUpgradeDefinition::UpgradeAndChance& upgrade) {
  if (auto* weapon = f.get<Weapon>(character))
    assetOf<WeaponDefinition>(f)
        .GetWeaponAttack(weapon->weaponIndex)
        .AddUpgrade(*weapon, upgrade.upgrade, upgrade.value);
}

// Uses up one pending level, by the player's choice or by the timer's. If no level is pending, for
// example because the timer was faster than the player, nothing changes. `picked` is a slot of
// `toPick`, not an upgrade.
void PickUpgradeAndGenerateNew(Frame& f, PlayerRef player, uint8_t picked, bool isAuto, WeaponLeveling& leveling) {
  PlayerHolder& holder = f.Global().playerHolders[player];
  auto* weapon = f.get<Weapon>(holder.character);
  bool isPending = leveling.pickedLevel < leveling.level;
  if (!weapon || !isPending || picked >= leveling.toPick.size()) return;

  int option = leveling.toPick[picked];
  // Options count from 1, and 0 is an empty slot. The upper bound matters because
  // DebugSetOfferedUpgradeCommand writes its value into the slot as it is.
  if (option > 0 && size_t(option) <= definition(f).possibless.size()) {
    const auto& upgrade = definition(f).possibless[size_t(option) - 1];
    AddUpgrade(f, holder.character, upgrade);
    if (f.Config().gameType == GameType::Survival)
      for (PlayerHolder& friendly : f.players())
        if (&friendly != &holder && friendly.team == holder.team) AddUpgrade(f, friendly.character, upgrade);
  }
  leveling.pickedLevel++;  // a level without any offer counts as picked, too

  // Must follow AddUpgrade: the draw compares the weapon's present levels with its limits, and
  // would otherwise offer what no longer fits.
  definition(f).PickAndFillUpgrades(f, player, leveling, *weapon,
                                    assetOf<WeaponDefinition>(f).GetWeaponAttack(weapon->weaponIndex));
  // PickAndFillUpgrades has set the timer to 0, so it can start only now, and it does so just for
  // a further pending level.
  if (leveling.pickedLevel < leveling.level) SetAutopickTimer(f, player, leveling);
  f.raise(EventWeaponChanged{
      .forPlayer = player, .xp = false, .isLevelUp = false, .upgrades = true, .autopick = isAuto, .picked = picked});
}

// Obeys at most one command in a frame; a pick goes before the debug commands.
void obeyCommand(Frame& f, PlayerRef player, WeaponLeveling& leveling) {
  if (auto* pick = f.GetPlayerCommand<PickWeaponUpgradeCommand>(player))
    PickUpgradeAndGenerateNew(f, player, pick->pickedIndex, false, leveling);
  else if (auto* gift = f.GetPlayerCommand<DebugAddXpCommand>(player)) AddWeaponXp(f, player, gift->addXp);
  else if (auto* offer = f.GetPlayerCommand<DebugSetOfferedUpgradeCommand>(player)) {
    if (offer->slotIndex >= leveling.toPick.size()) return;
    leveling.toPick[offer->slotIndex] = offer->slotValue;
    f.raise(EventWeaponChanged{
        .forPlayer = player, .xp = false, .isLevelUp = false, .upgrades = true, .autopick = false, .picked = -1});
  }
}
}  // namespace

void WeaponUpgradingSystem::Update(Frame& f) {
  if (f.Global().gameEnded) return;
  for (int slot = 0; slot < f.PlayerCount(); slot++) {
    auto* leveling = f.get<WeaponLeveling>(f.Global().playerHolders[slot].character);
    if (!leveling) continue;
    // The command comes before the timer: a pick in the timer's last frame resets it, so the
    // system doesn't pick a second time for the same level.
    obeyCommand(f, slot, *leveling);
    // 0 means that no timer runs, so the pick happens just in the frame in which the count drops
    // from 1 to 0. It takes the first slot.
    if (leveling->autoPickTimer > 0 && --leveling->autoPickTimer == 0)
      PickUpgradeAndGenerateNew(f, slot, 0, true, *leveling);
  }
}

void WeaponUpgradingSystem::OnZombieDie(Frame& f, EntityRef, Zombie*, Vec2, Place, int, PlayerRef source) {
  AddWeaponXp(f, source, definition(f).zombieXp);
}

void WeaponUpgradingSystem::OnNPCDie(Frame& f, EntityRef, Vec2, Place, int, PlayerRef source) {
  AddWeaponXp(f, source, definition(f).npcXp);
}

// Where assists count, all who hurt the dead character share the experience by the damage that they did.
void WeaponUpgradingSystem::OnPlayerCharacterDie(Frame& f, EntityRef entity, LiveData* liveData, Vec2, Place, int,
                                                 PlayerRef source) {
  auto* assisting = f.get<AssitingToKill>(entity);
  if (!assisting) return AddWeaponXp(f, source, definition(f).playerXp);

  // The shares are relative to this sum, so a sum of 0 must end here, before the division.
  int sum = 0;
  for (const AssistKillData& assist : f.list(assisting->assists)) sum += assist.value;
  if (sum == 0) return;
  for (const AssistKillData& assist : f.list(assisting->assists)) {
    // Rounded down: for 30 points and 300 damage, 100 damage earns 10 points and 9 damage earns
    // none. A share of 0 is skipped, which also saves its event.
    if (int share = assist.value * definition(f).playerXp / sum) AddWeaponXp(f, assist.who, share);
    // The killer gets his share of the experience, but no assist.
    if (assist.who == source) continue;
    ModeSpecificPlayerData& score = f.Global().playerHolders[assist.who].modeData;
    const int assists = score.assists() + 1;
    score.setAssists(uint16_t(assists));
    // Reading the number back shows whether the data of this mode has taken it. The event is
    // raised in either case.
    if (score.assists() != assists) f.logError("Can not set assist for mode {0}", score.Field());
    f.raise(EventAssisted{.who = assist.who, .killed = liveData->myOwner});
  }
}

// Weapon and LiveData must be on the entity before WeaponLeveling is added; otherwise there is
// only an error in the log and no first offers.
void WeaponUpgradingSystem::OnAdded(Frame& f, EntityRef entity, WeaponLeveling* leveling) {
  auto* weapon = f.get<Weapon>(entity);
  auto* live = f.get<LiveData>(entity);
  if (!weapon || !live) return f.logError("Leveling added to entity {0} without weapon!!!", entity);
  definition(f).PickAndFillUpgrades(f, live->myOwner, *leveling, *weapon,
                                    assetOf<WeaponDefinition>(f).GetWeaponAttack(weapon->weaponIndex));
}
