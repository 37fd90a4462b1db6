#pragma once
// Zombies and mercenaries.

#include "framework/content/config/ConfigurationBase.h"

struct BaseNpcRow {
  COLUMN(std::string, Id);
  COLUMN(std::string, ItemChancePrefix);  // together with the mode's ItemChanceSuffix, the name of a row in ItemSpawns
  COLUMN(uint8_t, Level);
  COLUMN(uint16_t, HP);
  COLUMN(uint16_t, Kevlar);
  // Four distances: at which it notices quiet players; at which it notices loud ones; beyond which it gives up a
  // target; within which it looks for no other target.
  COLUMN(Fixeds<4>, DetectRadius);
  COLUMN(int32_t, PlunderDropCoins);
};

// Three kinds of mercenaries. All rows of a sheet are of one kind, and several sheets may have the same kind. Npcs.json
// names the sheets.
struct GrenadeMercenaryRow : BaseNpcRow {
  COLUMN(Two, KeepDistance);  // least and greatest distance from its target, in hundredths of its range
  COLUMN(Fixed, MoveSpeed);
  COLUMN(Fixed, ThrowDistance);
  COLUMN(Fixed, ExplodeRadius);
  COLUMN(Fixed, FuseTime);
  COLUMN(Two, ThrowTime);  // seconds for a throw, seconds between two throws
  COLUMN(uint16_t, Damage);
};
struct GrenadeMercenary : ConfigurationTable<GrenadeMercenaryRow> {};

struct MortarMercenaryRow : BaseNpcRow {
  COLUMN(Two, KeepDistance);  // least and greatest distance from its target, in hundredths of its range
  COLUMN(Fixed, MoveSpeed);
  COLUMN(Two, LaunchMinMaxDistance);
  COLUMN(Fixed, ExplodeRadius);
  COLUMN(Fixed, FlySpeed);  // despite its name, not a speed: seconds until the shell explodes
  COLUMN(Two, LaunchTime);  // seconds for a launch, seconds between two launches
  COLUMN(uint16_t, Damage);
  COLUMN(uint16_t, ExplodeDieDamage);
  COLUMN(Fixed, ExplodeDieRadius);
  COLUMN(Fixed, RandomAimRadiusMultiplier);
};
struct MortarMercenary : ConfigurationTable<MortarMercenaryRow> {};

struct ShootingMercenaryRow : BaseNpcRow {
  COLUMN(Two, KeepDistance);  // least and greatest distance from its target, in hundredths of its range
  COLUMN(std::string, Weapon);
};
struct ShootingMercenary : ConfigurationTable<ShootingMercenaryRow> {};

// A zombie's name says more: one with "boss" is a boss, one that begins with "fire" or "toxic" burns or poisons.
struct ZombiesRow : BaseNpcRow {
  // What happens when the zombie dies: a kind of damage with its numbers, as in Explosion:[damage, radius, duration].
  // The duration may be left out.
  COLUMN(std::string, Explosive);
  COLUMN(std::string, Weapon);
};
struct Zombies : ConfigurationTable<ZombiesRow> {};

struct AmbushZombiesRow {
  COLUMN(int32_t, Difficulty);
  COLUMN(int32_t, Ambush);  // the wave, from 1
  COLUMN(std::string, Tags);
  COLUMN(JsonText, Zombies);  // JSON: {"Green": 2} means two Green zombies for each living player
};
struct AmbushZombies : ConfigurationTable<AmbushZombiesRow> {};
