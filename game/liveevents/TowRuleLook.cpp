/*
 * Turns a rule for earning points into a localized sentence and a picture. The rule's type picks
 * the sentence, and ruleData names an NPC, a hero or a skin to put into it. The helpers that
 * return a name also set the mesh in the shared look as a side effect, so building the text
 * completes the picture too.
 */
#include "game/liveevents/TowRuleLook.h"

#include "engine/core/Log.h"
#include "framework/presets/ColorPreset.h"
#include "framework/presets/GamePresets.h"
#include "framework/texts/NumberFormatting.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Meta {

namespace {
// Holds references to the arguments of TowRuleLook::of() and must not outlive that call.
struct Teller {
  const TowRule& rule;
  const LegendsManager& heroes;
  const LocalizationModule& texts;
  TowRuleLook look;

  // The NPC that the rule names, such as "Zombie-Green" or "Mercenary-Sniper"
  std::string GetNpcName() {
    // Splits at the last dash: "Mercenary-Sniper" gives kind "Mercenary" and which "Sniper", hence
    // the mesh "Merc_Sniper". The caller has made sure that there is a dash.
    const size_t dash = rule.ruleData.rfind('-');
    const std::string kind = rule.ruleData.substr(0, dash), which = rule.ruleData.substr(dash + 1);
    if (kind == "Mercenary") {
      look.mesh = "Merc_" + which;
      return texts.Localize("ID_NPC_MERCENARY_" + which);
    }
    // An unknown kind is logged, but still gets the zombie mesh and text below.
    if (kind != "Zombie") engine::logError("#ToW# there is no NPC " + rule.ruleData);
    look.mesh = "Zombie_" + which;
    return texts.LocalizeFormat("ID_NPC_X_COLOR_Zombie", texts.Localize("ID_" + which));
  }

  // The skin that the rule names, such as "Zoe.1", in the colour of its rarity
  std::string skinName() {
    // "Zoe.1" gives hero "Zoe" and skin 1. Without a dot the whole text is the hero's name and the
    // skin is 0, which stands for the hero himself: his own name and rarity are used then.
    const size_t dot = rule.ruleData.find('.');
    const PlayerLegend* hero = heroes.GetPlayerLegend(rule.ruleData.substr(0, dot));
    const int skin = dot == std::string::npos ? 0 : std::atoi(rule.ruleData.c_str() + dot + 1);
    // For an unknown hero the raw text is shown, without colour or mesh.
    if (!hero) return rule.ruleData;
    look.mesh = hero->GetSkinNameForVariant(skin);
    // The clamp keeps a skin's rarity from 0 to 3 before it is cast to Rarity to look up the
    // colour.
    const int rarity = skin > 0 ? std::clamp(hero->GetSkinRarity(skin), 0, 3) : int(hero->rarity());
    const std::string name =
        skin > 0 ? texts.Localize("ID_HeroSkin" + hero->definitionName() + std::to_string(skin)) : hero->name();
    return Graphic::ColorPreset::ColorText(name,
                                           DataPresets::preset<DataPresets::RarityPreset>(Rarity(rarity)).textColor);
  }

  std::string experience() {
    const std::string amount = NumberFormatting::Format(rule.dataNumber);
    // A dot means that the rule asks for a certain skin, which also picks the other sentence
    // below.
    look.highlightGain = rule.ruleData.find('.') != std::string::npos;
    return texts.LocalizeFormat(look.highlightGain ? "ID_TOW_RULE_GainXpWithXSkin" : "ID_TOW_RULE_GainXpWithXHero",
                                amount, skinName());
  }

  std::string sentence() {
    using enum TowRule::TowRuleType;
    switch (rule.ruleType) {
      case Empty: return "";
      case KillWhat:
        // A dash marks an NPC, which has a mesh. Other targets get the skull sprite, and one other
        // than "Player" has no text.
        if (rule.ruleData.find('-') != std::string::npos)
          return texts.LocalizeFormat("ID_TOW_RULE_EliminateX", GetNpcName());
        look.sprite = "skull";
        return rule.ruleData == "Player" ? texts.Localize("ID_TOW_RULE_EliminatePlayer") : "";
      case KillZombieWith: return texts.LocalizeFormat("ID_TOW_RULE_EliminateZombieUsingXSkin", skinName());
      case KillMercenaryWith: return texts.LocalizeFormat("ID_TOW_RULE_EliminateMercenaryUsingXSkin", skinName());
      case KillPlayerWith: return texts.LocalizeFormat("ID_TOW_RULE_EliminatePlayerUsingXSkin", skinName());
      case CollectWhat: look.sprite = "coin"; return texts.Localize("ID_TOW_RULE_CollectCoin");
      case CollectCoinWit: return texts.LocalizeFormat("ID_TOW_RULE_CollectCoinUsingXSkin", skinName());
      case GainXp: return experience();
    }
    // Reached for a type that no case handles, such as a new one from the server. Unlike Empty, it
    // is logged.
    engine::logError("#ToW# there is no rule of type " + std::to_string(int(rule.ruleType)));
    return "";
  }
};
}  // namespace

TowRuleLook TowRuleLook::of(const TowRule& rule, const LegendsManager& heroes, const LocalizationModule& texts) {
  Teller teller{rule, heroes, texts, {}};
  // sentence() has to run before look is returned, as it also fills in the mesh, the sprite and
  // highlightGain.
  std::string text = teller.sentence();
  teller.look.text = std::move(text);
  return teller.look;
}

}  // namespace QV::Meta
