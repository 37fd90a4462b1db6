/*
 * Turns the server's words for an assignment into something that the client can check.
 * AssignmentKind::find looks up the id in a constant table, whose row gives the deed to count, the
 * meaning of the option and the text ids. That row's option then tells AssignmentCondition::read
 * how to parse the option string into a name and a limit. AssignmentManager later compares these
 * with the battle and the hero. Unknown input comes back as null or nullopt, so callers must check
 * both results.
 */
#include "game/assignments/AssignmentKinds.h"

#include <algorithm>
#include <charconv>

#include "framework/content/ConfigurationsModule.h"
#include "framework/content/tables/HeroTables.h"
#include "game/heroes/LegendBase.h"
#include "game/match/builders/GameModeSetting.h"

namespace QV::Meta {

using enum Deed;
using Option = AssignmentOption;

// Columns: server id, deed, option, text id, text id for one battle. Several rows share a deed, so
// one reported kill can advance several assignments. A null fourth column makes the kind always
// one-battle: "Do_Jump_One" is so whatever the server's flag says, while "Revive", without a fifth
// column, can't be.
static constexpr AssignmentKind KINDS[] = {
    {"Kill_Player", KillPlayer, Option::None, "KillPlayers"},
    {"Kill_Player_Mode", KillPlayer, Option::Mode, "KillPlayers_Mode", "KillPlayers_OneMode"},
    {"Kill_Player_Hero", KillPlayer, Option::Hero, "KillPlayers_Hero"},
    {"Kill_Player_Class", KillPlayer, Option::Class, "KillPlayers_Class"},
    {"Kill_Player_Rarity", KillPlayer, Option::Rarity, "KillPlayers_Rarity"},

    {"Kill_NPC", KillMercenary, Option::None, "KillSimpleNPC"},
    {"Kill_NPC_Mode", KillMercenary, Option::Mode, "KillSimpleNPC_Mode", "KillSimpleNPC_OneMode"},
    {"Kill_NPC_Hero", KillMercenary, Option::Hero, "KillSimpleNPC_Hero"},
    {"Kill_NPC_Class", KillMercenary, Option::Class, "KillSimpleNPC_Class"},
    {"Kill_NPC_Rarity", KillMercenary, Option::Rarity, "KillSimpleNPC_Rarity"},

    {"Kill_Zombie", KillZombie, Option::None, "KillZombie0"},
    {"Kill_Zombie_Mode", KillZombie, Option::Mode, "KillZombie0_Mode", "KillZombie0_OneMode"},
    {"Kill_Zombie_Hero", KillZombie, Option::Hero, "KillZombie0_Hero"},
    {"Kill_Zombie_Class", KillZombie, Option::Class, "KillZombie0_Class"},
    {"Kill_Zombie_Rarity", KillZombie, Option::Rarity, "KillZombie0_Rarity"},

    {"Kill_ExplosiveZombie", KillExplosiveZombie, Option::None, "KillZombie1"},
    {"Kill_ExplosiveZombie_Mode", KillExplosiveZombie, Option::Mode, "KillZombie1_Mode", "KillZombie1_OneMode"},
    {"Kill_ExplosiveZombie_Hero", KillExplosiveZombie, Option::Hero, "KillZombie1_Hero"},
    {"Kill_ExplosiveZombie_Class", KillExplosiveZombie, Option::Class, "KillZombie1_Class"},
    {"Kill_ExplosiveZombie_Rarity", KillExplosiveZombie, Option::Rarity, "KillZombie1_Rarity"},

    {"Run_Meters", RunMeter, Option::None, "RunMeters"},
    {"Run_Meters_Mode", RunMeter, Option::Mode, "RunMeters_Mode", "RunMeters_OneMode"},
    {"Run_Meters_Hero", RunMeter, Option::Hero, "RunMeters_Hero"},
    {"Run_Meters_Class", RunMeter, Option::Class, "RunMeters_Class"},
    {"Run_Meters_Rarity", RunMeter, Option::Rarity, "RunMeters_Rarity"},

    {"Use_Ability", UseAbility, Option::None, "UseHeroAbility"},
    {"Use_Ability_Mode", UseAbility, Option::Mode, "UseHeroAbilityMode", "UseHeroAbilityBattle"},
    {"Dash", Dash, Option::None, "DoDash"},
    {"Dash_Mode", Dash, Option::Mode, "DoDashMode", "DoDashBattle"},
    {"Do_Jump", UseJumppad, Option::None, "UseJumppad"},
    {"Do_Jump_One", UseJumppad, Option::None, nullptr, "UseJumppadBattle"},
    {"Revive", Revive, Option::None, "Revive"},
    {"Use_Gadget", UseGadget, Option::Gadget, "UseGadget"},

    {"Collect_Coin", TakeCoin, Option::None, "CollectItem_Coin"},
    {"Collect_Coin_Mode", TakeCoin, Option::Mode, "CollectItem_Coin_Mode", "CollectItem_Coin_OneMode"},
    {"Collect_Item", TakeItem, Option::Item, "CollectItem"},
    {"Take_Gadget_Hero", TakeGadget, Option::Hero, "CollectGadget_Hero"},
    {"Take_Gadget_Class", TakeGadget, Option::Class, "CollectGadget_Class"},
    {"Take_Gadget_Rarity", TakeGadget, Option::Rarity, "CollectGadget_Rarity"},

    {"Hero_Damage", DealDamage, Option::Hero, "HeroDealDamage"},
    {"Hero_Damage_One", DealDamage, Option::Hero, nullptr, "HeroDealDamageBattle"},
    {"Hero_Class_Damage", DealDamage, Option::Class, "HeroClassDealDamage"},
    {"Hero_Rarity_Damage", DealDamage, Option::Rarity, "HeroRarityDealDamage"},

    {"Play_Battle_Any", FinishBattle, Option::None, "PlayBattles"},
    {"Play_Battle_Mode", FinishBattle, Option::Mode, "PlayMode"},
    {"Play_Battle_Hero", FinishBattle, Option::Hero, "PlayBattles_Hero"},
    {"Play_Battle_Class", FinishBattle, Option::Class, "PlayBattles_Class"},
    {"Play_Battle_Rarity", FinishBattle, Option::Rarity, "PlayBattles_Rarity"},
    {"Place_Better", FinishBattle, Option::Place, "PlaceBetter"},
    {"Plunder_Less_Deaths", FinishBattle, Option::Deaths, "PlunderDontDie"},

    {"Gain_Xp_Hero", GainXp, Option::XpHero, "GainXpWithLegend"},
    {"Gain_Hero_Card_Rarity", GainHeroCard, Option::CardRarity, "GainHeroCard"},
    {"Lootbox_Open", OpenLootbox, Option::None, "OpenLootbox"},
    {"Lootbox_Speedup", SpeedUpLootbox, Option::None, "CrateSpeedup"},
    {"Watch_Ad", WatchAd, Option::None, "WatchedAds"},
};

std::span<const AssignmentKind> AssignmentKind::all() { return KINDS; }
// Compares the whole id, case included, and takes the first match, so ids must stay unique. The
// result points into the constant table and stays valid for the whole run.
const AssignmentKind* AssignmentKind::find(std::string_view id) {
  const auto kind = std::ranges::find(KINDS, id, &AssignmentKind::id);
  return kind == std::end(KINDS) ? nullptr : &*kind;
}

static std::optional<int> number(std::string_view text) {
  int value = 0;
  const char* end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, value);
  // from_chars also succeeds when it stops early, so the end is compared too: "3" gives 3, but
  // "3a", an empty text or a number too large for int gives nullopt. "-3" is read as -3.
  return error == std::errc() && stop == end ? std::optional(value) : std::nullopt;
}

// A condition with the name and the number of an enumeration's member; none if no member has that number.
template <class Enum> static std::optional<AssignmentCondition> member(std::optional<int> value) {
  // The range is checked before the cast, so a number from the server can't become a member that
  // doesn't exist. A missing number passes through as nullopt, which lets callers hand in the
  // result of number() directly.
  if (!value || *value < 0 || *value >= memberCount<Enum>()) return std::nullopt;
  return AssignmentCondition{std::string(nameOf(Enum(*value))), *value};
}

std::optional<AssignmentCondition> AssignmentCondition::read(AssignmentOption kind, const std::string& option,
                                                             ConfigurationsModule& tables) {
  // The lookup only proves that the mode or hero exists. The condition keeps the option string
  // itself as its name, and the limit stays 0.
  const auto isIn = [&](const auto& found) {
    return found ? std::optional(AssignmentCondition{option}) : std::nullopt;
  };
  switch (kind) {
    case Option::None: return AssignmentCondition{};
    case Option::Mode: return isIn(GameModeSetting::named(tables, option));
    case Option::Hero:
    case Option::XpHero: return isIn(tables.need<Heroes>().GetRow(option));
    case Option::Class: {
      // The option may be a class's name or its number; the name is tried first. Either way the
      // condition gets both, and isMet compares the number.
      const auto heroClass = named<HeroClass>(option);
      return member<HeroClass>(heroClass ? int(*heroClass) : number(option));
    }
    // A rarity comes as a number only. For CardRarity the name that member() adds is what matters,
    // since GainHeroCard is reported with the rarity's name.
    case Option::Rarity:
    case Option::CardRarity: return member<Rarity>(number(option));
    case Option::Gadget: return AssignmentCondition{option};
    // Every option but "Kevlar" means a medkit, even an empty one.
    case Option::Item: return AssignmentCondition{option == "Kevlar" ? "Kevlar" : "Medkit"};
    // An option that isn't a number allows 3 deaths.
    case Option::Deaths: return AssignmentCondition{"", number(option).value_or(3)};
    case Option::Place: {
      const size_t colon = option.find(':');
      // "3" gives no name and the limit 3; "Plunder:3" gives "Plunder" and 3; "Plunder:" gives
      // "Plunder" and the default limit 2.
      const bool hasMode = colon != option.npos && colon > 0;
      const int limit = number(hasMode ? option.substr(colon + 1) : option).value_or(2);
      if (!hasMode) return AssignmentCondition{"", limit};
      // The mode's part goes through the Mode case, so an unknown mode makes the whole condition
      // nullopt. That case leaves the limit at 0, hence it is set afterwards.
      auto mode = read(Option::Mode, option.substr(0, colon), tables);
      if (mode) mode->limit = limit;
      return mode;
    }
  }
  return std::nullopt;
}

}  // namespace QV::Meta
