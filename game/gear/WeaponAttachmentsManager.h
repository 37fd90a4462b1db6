#pragma once
// The player's gear: what his heroes wear makes them stronger.

#include "game/flow/player/PlayerPart.h"
#include "game/gear/match/GearInMatch.h"

namespace QV::Meta {

class WeaponAttachmentsManager : public GameManager,
                                 public PlayerPart<WeaponAttachmentsManager, AttachmentsInventoryRaw> {
 public:
  using GameManager::disposables;
  void Construct(PlayerManager& playerManager, TablesModule& tables);

  const AttachmentsInventoryRaw& record() const { return m_RawData; }
  StatBonuses GetCurrentStats(PlayerAbility hero, const std::string& heroId, int heroLevel) const;
  StatBonuses GetMaxStats(PlayerAbility hero) const;  // with the best piece in each slot
  // What the server says of the gear before a battle, and how its pieces differ.
  AttachmentSlotsData FillDiffForGame(AttachmentSlotsData slots, const std::string& heroId, int heroLevel) const;

 protected:
  void OnLoaded() override { build(); }

 private:
  void build();
  engine::Ref<TablesModule> m_Tables;
  std::optional<GearInMatch> m_Gear;
  std::unique_ptr<WeaponAttachments> m_Rules;
};

}  // namespace QV::Meta
