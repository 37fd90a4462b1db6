#pragma once
#include "framework/texts/LocalizationModule.h"
#include "game/liveevents/EventRecords.h"

namespace QV::Meta {

class LegendsManager;

// How a rule for earning points is shown: its text, and the mesh of a hero or an NPC, else a sprite.
struct TowRuleLook {
  std::string text;  // empty: this program doesn't know the rule
  std::string mesh, sprite;
  bool highlightGain = false;  // for rules that count only experience with a certain skin: their points are coloured

  static TowRuleLook of(const TowRule& rule, const LegendsManager& heroes,
                        const Corvane::Core::LocalizationModule& texts);
};

}  // namespace QV::Meta
