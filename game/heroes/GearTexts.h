#pragma once
// What is written about a piece of gear, and what it gives to a certain hero.

#include "game/gear/WeaponAttachmentsManager.h"
#include "game/heroes/PlayerLegend.h"

namespace QV::Meta {

std::string gearIcon(const AttachmentRaw& piece);
std::string gearName(const Corvane::Core::LocalizationModule& texts, const AttachmentRaw& piece);  // with its quality
std::string gearSkillText(const Corvane::Core::LocalizationModule& texts,
                          const WeaponAttachmentsManager::PieceSkill& skill);

struct GearStat {
  const char *icon, *text;
  engine::Color color;
  int points;
};
std::vector<GearStat> gearStats(const PlayerLegend& hero, const WeaponAttachmentsManager& gear,
                                const AttachmentRaw& piece, int usedLevel);

// One line about what a piece gains when it is merged.
struct GearGain {
  std::string text;
  bool isSkill = false;  // one that the piece didn't have before
};
std::vector<GearGain> gearGains(const Corvane::Core::LocalizationModule& texts, const PlayerLegend& hero,
                                const WeaponAttachmentsManager& gear, const AttachmentRaw& piece);

}  // namespace QV::Meta
