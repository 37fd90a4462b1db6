#pragma once
// What assignments ask for. Each kind is a line of the table in AssignmentKinds.cpp: a deed, and what its option names.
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
  TakeGadget,  // any gadget, also one that the player takes apart
  DealDamage,
  FinishBattle,
  GainXp,  // counts when the server answers; `what` is the hero's id
  // In menus, where the server counts as well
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
  Deaths,  // at most so many
  // What he uses, takes or gains
  Gadget,
  Item,  // a medkit or a kevlar vest
  XpHero,
  CardRarity,
};

struct AssignmentKind {
  const char* id;  // as the server calls it
  Deed deed;
  AssignmentOption option;
  const char* text;                 // id of its text, after "ID_Assignment_"; none: it is always for one battle
  const char* textOfOne = nullptr;  // id of its text, if it is for one battle; none: it never is

  bool isOfMenu() const { return deed > Deed::GainXp; }
  bool isOneBattle(bool isWanted) const { return !text || (isWanted && textOfOne); }
  static std::span<const AssignmentKind> all();
  static const AssignmentKind* find(std::string_view id);
};

// An option as it was read: a name, such as a mode's, and a limit.
struct AssignmentCondition {
  std::string name;
  int limit = 0;
  // None: there is no such hero, mode, class or rarity.
  static std::optional<AssignmentCondition> read(AssignmentOption kind, const std::string& option,
                                                 ConfigurationsModule& tables);
};

}  // namespace QV::Meta
