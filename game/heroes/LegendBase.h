#pragma once
// A hero as he is seen anywhere: who he is and how he looks. LegendBase alone stands for heroes of other players, of
// bots and in rewards; the player's own heroes are PlayerLegends.

#include <string>

#include "game/heroes/roster/LegendLink.h"
#include "lockstep/numbers/Fixed.h"

struct HeroKind;
struct HeroesRow;
struct SkinsRow;

namespace QV::Meta {

class LegendsManager;

ENUM(HeroClass, uint8_t, Brute, Assassin, Striker)
ENUM(Rarity, uint8_t, Common, Rare, Epic, Legendary)

class LegendBase {
 public:
  LegendBase(const LegendsManager& all, PlayerAbility ability, uint8_t skinVariant = 0)
      : m_LegendsManager(&all), m_Ability(ability), m_Skin(skinVariant) {}
  virtual ~LegendBase() = default;

  const LegendsManager& all() const { return *m_LegendsManager; }
  const HeroKind& kind() const;  // what the tables say of him, as they are now
  const HeroesRow& getConfig() const;
  const std::string& definitionName() const;
  PlayerAbility ability() const { return m_Ability; }
  std::string name() const;
  std::string heroClassName() const;
  std::string rarityName() const;
  HeroClass heroClass() const;
  Rarity rarity() const;
  int playerIconId() const;
  bool isBaseHero() const;
  bool isFTUE() const;  // new players can choose this hero at the first start
  bool isAllowedForOffers() const;
  virtual Fixed passiveBoost() const;

  // ---- Skins. Each skin has a mesh of the same name.
  virtual uint8_t selectedVariantIndex() const { return m_Skin; }
  std::string skinName() const { return GetSkinNameForVariant(selectedVariantIndex()); }
  std::string startSkinName() const;
  // The hero's mesh without a skin, if this variant doesn't exist or isn't on this device yet.
  std::string GetSkinNameForVariant(int variant) const;
  int GetSkinRarity(int variant) const;
  int GetSkinCost(int variant) const;  // shards; -1: it isn't sold
  bool IsHidden(int variant) const;    // windows leave this skin out until the player has it

  bool operator==(const LegendBase& other) const {
    return m_Ability == other.m_Ability && selectedVariantIndex() == other.selectedVariantIndex();
  }

 protected:
  const SkinsRow* skinRow(int variant) const;
  const LegendsManager* m_LegendsManager;

 private:
  PlayerAbility m_Ability;
  uint8_t m_Skin;
};

}  // namespace QV::Meta
