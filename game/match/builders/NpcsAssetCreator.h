#pragma once
// The zombies and mercenaries of a match: their kinds and looks (content/Definitions/Npcs.json), their values from the
// tables, which of them come at what time, and what they drop.

#include "game/heroes/roster/WeaponCatalogue.h"
#include "simulation/combat/NpcDefinitions.h"

class GameModeSetting;

struct NpcKind {
  std::string name;  // a zombie's row in its table; a mercenary's sheet and row: Assaulter-Base
  std::string skinName;
  std::string ItemChancePrefix;
  bool isBoss = false;
  std::string weapon;  // what a zombie hits with, for analytics; empty for mercenaries
  int level = 0;       // a mercenary's, for analytics; 0 for zombies
};

class NpcsAssetCreator {
 public:
  NpcsAssetCreator(ConfigurationsModule& tables, const WeaponCatalogue& weapons, const std::string& definitions,
                   const GameModeSetting& mode);

  std::unique_ptr<NpcDefinitions> npcDefinitions;  // null once the match has taken them
  std::vector<NpcKind> zombies, mercenaries;       // by skin index
  std::vector<std::string> neededSkins;

  // Which kinds of NPCs the match can have. Only battle effects that suit them are chosen.
  bool haveMercs = false, haveZombies = false, haveMortars = false, haveZombieBosses = false, haveFireZombie = false,
       haveToxicZombie = false;

  static constexpr uint8_t NO_SKIN = 255;
  uint8_t GetAndRegisterZombieSkin(std::string_view zombieName);
  int GetBaseZombieIndex(int zombieIndex) const;  // of a boss: the usual zombie of its kind; else zombieIndex itself

 private:
  void addMercenary(ConfigurationsModule& tables, const WeaponCatalogue& weapons, const std::string& sheet,
                    bool isMortar, const std::string& variant, const std::string& skin);
  void addZombie(ConfigurationsModule& tables, const WeaponCatalogue& weapons, const std::string& name,
                 const std::string& skin);
  void readSpawnData(std::string_view text, const std::string& place);
  void needSkin(const std::string& skin);
};
