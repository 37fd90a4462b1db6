#pragma once
// What assignments ask for. Each kind is a row of the table in AssignmentKinds.cpp: a deed, and what the assignment's
// option means (a mode, a hero ...).
// Code that notices a deed reports it: `m_Assignments->Count(Deed::OpenLootbox, count)`.

#include <optional>
#include <span>
#include <string>
#include <string_view>

class ConfigurationsModule;

namespace QV::Meta {
struct AssignmentDataRaw;

enum class Deed {
  // In battles
  KillPlayer,
  KillMercenary,
  KillZombie,
  KillExplosiveZombie,
  RunMeter,
  UseAbility,
  Dash,
  UseJumppad,
  Revive,
  UseGadget,  // `what` of AssignmentManager::Count is the gadget's name
  TakeCoin,
  TakeItem,    // `what` is the item's name
  TakeGadget,  // any gadget, even one that the player takes apart because he has no room for it
  DealDamage,
  FinishBattle,
  GainXp,  // counts once the server has told the battle's experience; `what` is the hero's id
  // In menus. The server counts these deeds itself, too
  GainHeroCard,  // `what` is the rarity's name
  OpenLootbox,
  SpeedUpLootbox,
  WatchAd,
};

enum class AssignmentOption {
  None,
  // Where, or with which hero, the player does the deed
  Mode,
  Hero,
  Class,
  Rarity,
  Place,   // "3": the third place or a better one; "Plunder:3": the same, but only in that mode
  Deaths,  // the player dies at most so many times
  // What he uses, takes or gains
  Gadget,
  Item,  // a medkit or a kevlar vest
  XpHero,
  CardRarity,
};

struct AssignmentKind {
  const char* id;  // the server's name for this kind
  Deed deed;
  AssignmentOption option;
  // Its text's id, without the prefix "ID_Assignment_"; null: an assignment of this kind is always for one battle.
  const char* text;
  // The text's id if the target must be reached in one battle; null: this kind is never for one battle.
  const char* textOfOne = nullptr;

  bool isOfMenu() const { return deed > Deed::GainXp; }
  bool isOneBattle(bool isWanted) const { return !text || (isWanted && textOfOne); }
  static std::span<const AssignmentKind> all();
  static const AssignmentKind* find(std::string_view id);
};

// What an assignment's option says: "Plunder:3" has the name "Plunder" and the limit 3.
struct AssignmentCondition {
  std::string name;
  int limit = 0;
  // nullopt: there is no such hero, mode, class or rarity.
  static std::optional<AssignmentCondition> read(AssignmentOption kind, const std::string& option,
                                                 ConfigurationsModule& tables);
};

}  // namespace QV::Meta
