#pragma once
#include "framework/texts/LocalizationModule.h"
#include "game/liveevents/EventRecords.h"

namespace QV::Meta {

class LegendsManager;

// How a way to earn points reads, and what stands for it: a hero or an NPC, else a sign.
struct TowRuleLook {
  std::string text;  // empty: it is none that this program knows
  std::string mesh, sprite;
  bool highlightGain = false;  // whoever does it needs a certain look

  static TowRuleLook of(const TowRule& rule, const LegendsManager& heroes,
                        const Corvane::Core::LocalizationModule& texts);
};

}  // namespace QV::Meta
