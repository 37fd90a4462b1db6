/*
 * Builds the sentence that tells a player what an assignment asks for, or how long an empty slot
 * waits for its next one. The text's id comes from the assignment's kind, the amount from its
 * target and the remaining words from its condition, whose name is looked up differently from
 * option to option.
 */
#include "framework/texts/NumberFormatting.h"
#include "game/assignments/AssignmentManager.h"
#include "game/heroes/LegendsManager.h"
#include "game/match/builders/GameModeSetting.h"

namespace QV::Meta {
using Corvane::Core::NumberFormatting;

// In the texts, {0} is the assignment's amount and {1} the name of its hero, mode or the like.
std::string AssignmentManager::GetFormatedText(const AssignmentBase& assignment) const {
  const LocalizationModule& texts = *m_Localization;
  if (assignment.isEmpty()) {
    // A time below one second, so also one already past, gets the text without a number.
    const int seconds = assignment.group.secondsTillRefresh();
    return seconds < 1 ? texts.Localize("ID_Assignment_AlmostReady")
                       : texts.LocalizeFormat("ID_Assignment_NewIn", NumberFormatting::FormatTime(seconds, texts));
  }
  const AssignmentKind& kind = *assignment.kind;
  const auto& [name, limit] = assignment.condition;
  const std::string id = std::string("ID_Assignment_") + (assignment.isOneBattle ? kind.textOfOne : kind.text);
  const std::string amount = NumberFormatting::Format(assignment.target);
  const auto text = [&](const std::string& said) { return texts.LocalizeFormat(id, amount, said); };
  // A lambda, so that the table of modes is searched just for the options Mode and Place: for
  // others the name is a hero, a class or a rarity.
  const auto modeName = [&] { return texts.Localize(GameModeSetting::named(tables(), name)->nameSimplifiedLoc()); };
  switch (kind.option) {
    case AssignmentOption::None: return text("");
    case AssignmentOption::Mode: return text(modeName());
    case AssignmentOption::Hero:
    case AssignmentOption::XpHero: return text(texts.Localize("ID_BOT_" + name));
    case AssignmentOption::Class: return text(texts.Localize("ID_Class_" + name));
    case AssignmentOption::Rarity:
      return text(texts.LocalizeFormat("ID_XRarityHeroesHl", texts.Localize("ID_Rarity_" + name)));
    case AssignmentOption::CardRarity: return text(texts.Localize("ID_Rarity_" + name));
    case AssignmentOption::Gadget:
    case AssignmentOption::Item: return text(texts.Localize("ID_Gadget_" + name));
    case AssignmentOption::Deaths: return text(NumberFormatting::Format(limit));
    case AssignmentOption::Place: {
      const std::string inMode = name.empty() ? "" : "_Mode";
      const std::string mode = name.empty() ? "" : modeName();
      // First place has a text of its own, in which {1} is the mode. Otherwise {1} is the place
      // and {2} the mode: limit 3 with a mode gives the id plus "_Mode", filled with amount, "3"
      // and the mode's name.
      if (limit == 1) return texts.LocalizeFormat("ID_Assignment_Win" + inMode, amount, mode);
      return texts.LocalizeFormat(id + inMode, amount, NumberFormatting::Format(limit), mode);
    }
  }
  return "";
}

}  // namespace QV::Meta
