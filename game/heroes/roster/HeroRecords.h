#pragma once
// What the game server knows of a player's heroes.

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <vector>

struct HeroSkinDataRaw {
  bool unlocked = false;
  bool showed = false;  // the player has seen that the skin is unlocked
};

struct BattlePlayed {
  int32_t totalBattles = 0;
  int32_t seasonBattles = 0;
};
template <class Each> void fields(BattlePlayed& r, Each each) {
  each("bt", r.totalBattles);
  each("bs", r.seasonBattles);
}

struct HeroWeaponDataRaw {
  std::string selected;
  std::set<std::string> owned;
  std::map<std::string, BattlePlayed> battleData;

  void AddPlayerdBattle();
  int32_t GetTotalBattles() const;
};

// Which nodes of the upgrade path are unlocked. Nodes beyond the ends of the lists aren't.
struct HeroPathDataRaw {
  using Row = std::array<bool, 3>;
  std::vector<std::vector<Row>> levels;

  // Levels count from 1, the rows of a level from 0. inRowIndex: 0 for the main node, 1 for the left, 2 for the right.
  bool IsPurchased(int level, int row, int inRowIndex) const;
  void Purchase(int level, int row, int inRowIndex);
};

struct HeroDataRaw {
  std::map<int32_t, HeroSkinDataRaw> skins;  // by variant; 0 is the hero himself
  int32_t selected = 0;                      // variant of the skin that the hero wears; below 0 counts as 0
  int32_t level = 0;                         // 0: not owned yet
  int32_t cards = 0;
  std::string selectedTrail;
  std::string selectedDropPad;
  int32_t levelShown = 0;
  HeroPathDataRaw heroPath;
  HeroWeaponDataRaw weapons;
  int32_t battlesFromLevelUp = 0;

  void AddPlayerBattle() {
    battlesFromLevelUp++;
    weapons.AddPlayerdBattle();
  }
  uint8_t selectedVariantIndex() const { return uint8_t(std::max(selected, 0)); }
};

struct HeroesDataRaw {
  std::map<std::string, HeroDataRaw> heroes;
  std::string selected;
  std::string startHero;  // empty: none was picked yet

  static HeroesDataRaw fromJson(std::string_view text);  // throws when it is malformed
  std::string ToJson() const;
};
