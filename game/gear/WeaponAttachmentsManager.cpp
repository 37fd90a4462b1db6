#include "game/gear/WeaponAttachmentsManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/tables/TablesModule.h"

namespace QV::Meta {

COMPONENT(WeaponAttachmentsManager)

void WeaponAttachmentsManager::Construct(PlayerManager& playerManager, TablesModule& tables) {
  receive(playerManager, "playerData/attachments");
  m_Tables = tables;
  build();
}

void WeaponAttachmentsManager::build() {
  m_Gear.emplace(m_Tables->tables());
  m_Rules = m_Gear->CreateGameConfig();
}

StatBonuses WeaponAttachmentsManager::GetCurrentStats(PlayerAbility hero, const std::string& heroId,
                                                      int heroLevel) const {
  RuntimePlayer player;
  player.playerAbility = hero;
  player.heroLevel = heroLevel;
  m_Gear->FillAttachments(player, m_RawData, heroId);
  return m_Rules->GetBonuses(player);
}

StatBonuses WeaponAttachmentsManager::GetMaxStats(PlayerAbility hero) const {
  constexpr uint8_t TOP_LEVEL = 255;    // the tables limit it
  std::map<int32_t, StatBonuses> best;  // by slot
  const auto& pieces = m_Tables->tables().Need<waDefinition>("waDefinition").rows;
  for (size_t i = 0; i < pieces.size(); i++) {
    RuntimePlayer player;
    player.playerAbility = hero;
    player.heroLevel = TOP_LEVEL;
    player.attachments.attachments[0] = {TOP_LEVEL, uint16_t(i + 1), uint8_t(GEAR_QUALITIES - 1)};
    best[pieces[i].Slot].Upgrade(m_Rules->GetBonuses(player));
  }
  StatBonuses sum;
  for (const auto& [slot, bonuses] : best) sum.SumWith(bonuses);
  return sum;
}

AttachmentSlotsData WeaponAttachmentsManager::FillDiffForGame(AttachmentSlotsData slots, const std::string& heroId,
                                                              int heroLevel) const {
  slots.diff = m_Gear->LevelSpread(m_RawData, heroId, heroLevel);
  return slots;
}

}  // namespace QV::Meta
