#pragma once
// Gear in a match: what the simulation needs to know of it, what a player brings along, and what bots get.

#include "framework/content/ConfigurationsModule.h"
#include "framework/content/tables/GearTables.h"
#include "game/gear/match/GearRecords.h"
#include "lockstep/numbers/RandomSession.h"
#include "simulation/combat/WeaponAttachments.h"

class GearInMatch {
 public:
  explicit GearInMatch(ConfigurationsModule& tables);

  std::unique_ptr<WeaponAttachments> CreateGameConfig() const;

  void FillAttachments(RuntimePlayer& player, const AttachmentsInventoryRaw& gear, const std::string& heroId) const;
  // Gives a bot gear about as strong as that of the match's players. The offsets (low, high) make a kind of bot
  // stronger or weaker.
  void FillBotAttachments(RuntimePlayer& bot, const AttachmentSlotsData& match, const std::vector<int32_t>& levelOffset,
                          const std::vector<int32_t>& qualityOffset, RandomSession& random) const;

 private:
  std::vector<int> botLevels(const AttachmentSlotsData& match, const std::vector<int32_t>& offset,
                             RandomSession& random) const;  // in ascending order
  std::vector<int> botQualities(const AttachmentSlotsData& match, const std::vector<int32_t>& offset,
                                RandomSession& random) const;

  const waBase& m_Base;
  const waDefinition& m_Definitions;
  const waSkills& m_Skills;
  std::vector<int32_t> m_LevelLimit;  // by hero level - 1
  int m_TopSlotLevel = 0;
};
