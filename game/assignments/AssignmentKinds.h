#pragma once
// What assignments ask for. Each kind is a line of the table in AssignmentKinds.cpp: a deed, and what its option names.
// Whoever sees a deed tells it: `m_Assignments->Count(Deed::OpenLootbox, count)`.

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
  UseGadget,  // which one
  TakeCoin,
  TakeItem,    // which one
  TakeGadget,  // any, also to take it apart
  DealDamage,
  FinishBattle,
  GainXp,  // by the server's answer: which hero
  // In menus, where the server counts as well
  GainHeroCard,  // of which rarity
  OpenLootbox,
  SpeedUpLootbox,
  WatchAd,
};

enum class AssignmentOption {
  None,
  // Where or as whom the player does it
  Mode,
  Hero,
  Class,
  Rarity,
  Place,   // "3": the third or a better one, "Plunder:3": in that mode
  Deaths,  // at most so many
  // Which one it is that he uses, takes or gains
  Gadget,
  Item,  // a medkit or a kevlar vest
  XpHero,
  CardRarity,
};

struct AssignmentKind {
  const char* id;  // as the server calls it
  Deed deed;
  AssignmentOption option;
  const char* text;                 // after "ID_Assignment_"; none: it is always for one battle
  const char* textOfOne = nullptr;  // the same in one battle; none: it is never for one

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
