#pragma once
// The zombies and mercenaries of a match: their kinds and looks (content/Definitions/Npcs.json), their values from the
// tables, when which of them come, and what they drop.

#include "game/heroes/roster/WeaponCatalogue.h"
#include "simulation/combat/NpcDefinitions.h"

class GameModeSetting;

struct NpcKind {
  std::string name;  // of a zombie its row in the table, of a mercenary the sheet and the row: Assaulter-Base
  std::string skinName;
  std::string ItemChancePrefix;
  bool isBoss = false;
  std::string weapon;  // of a zombie
  int level = 0;       // of a mercenary
};

class NpcsAssetCreator {
 public:
  NpcsAssetCreator(ConfigurationsModule& tables, const WeaponCatalogue& weapons, const std::string& definitions,
                   const GameModeSetting& mode);

  std::unique_ptr<NpcDefinitions> npcDefinitions;  // null once the match has taken them
  std::vector<NpcKind> zombies, mercenaries;       // by skin index
  std::vector<std::string> neededSkins;

  // Which kinds the match can have; it decides which battle effects suit it.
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
