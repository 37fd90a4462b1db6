#pragma once
// Boosters that the player's heroes take into a match. Each hero has five slots, which his path opens one by one.

#include "game/flow/events/Notifications.h"
#include "game/flow/player/PlayerPart.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/roster/BoosterCatalogue.h"

namespace QV::Meta {

// A booster that one of the heroes can have. It is valid until the deck changes.
struct BoosterInDeck {
  const BoosterBase* booster;
  PlayerLegend* forHero;
  int tier = 0;             // 0: the player doesn't have it
  int selectedInSlot = -1;  // -1: it isn't equipped
  bool isOwned() const { return tier > 0; }
  bool isMaxTier() const { return tier >= BoosterCatalogue::BOOSTER_TIER_MAX; }
  bool CanUseForSlotType(BoosterStyleType slot) const {
    return slot == BoosterStyleType::Any || slot == booster->styleType;
  }
};

struct BoosterSlot {
  BoosterStyleType style = BoosterStyleType::Any;
  std::optional<NodePlace> node;  // the node that opens this slot; none: the hero's path has fewer slots
  bool isUnlocked = false;
};

class BoostersManager : public GameManager,
                        public PlayerPart<BoostersManager, BoosterDeckDataRaw>,
                        public INotificationProvider {
 public:
  static constexpr int SLOTS = 5;
  NEEDS(m_ServerModule, m_Tables, m_LegendsManager, m_Season)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;
  std::vector<LocalNotificationDefinition> ScheduleNotifications(bool allowed) override;  // for the season's new tiers

  bool isBoostersUnlocked() const { return m_RawData.unlocked; }  // the player has opened a slot for at least one hero
  int maxTier() const;                                            // in this part of the season
  const BoosterDeckDataRaw& record() const { return m_RawData; }
  const BoosterCatalogue& catalogue() const { return *m_Catalogue; }

  std::vector<BoosterInDeck> GetBoostersForHero(PlayerLegend& hero) const;  // in the order of the table
  std::optional<BoosterInDeck> GetEquippedBooster(PlayerLegend& hero, int slot) const;
  std::vector<BoosterSlot> GetSlots(const PlayerLegend& hero) const;
  bool HasAnyFreeBoosterForSlot(PlayerLegend& hero, int slot) const;  // owned, fitting, and not equipped
  int GetConvertCost(const BoosterInDeck& booster) const;             // atoms
  bool nextTierAvailable(const BoosterInDeck& booster) const { return booster.tier < maxTier(); }

  void AddBooster(const std::string& boosterId, const PlayerLegend& hero);  // as a gift that the player is shown
  void EquipBooster(const BoosterInDeck& booster, int slot);                // in place of what was there
  bool ConvertBooster(const BoosterInDeck& booster);  // to the next tier; false: it can't be done now, or he can't pay

  void FillBoostersForPlayer(RuntimePlayer& player, const std::string& heroId) const {
    m_Catalogue->FillBoostersForPlayer(player, m_RawData, heroId);
  }

 protected:
  void OnLoaded() override;

 private:
  BoosterInDeck inDeck(const BoosterBase& booster, PlayerLegend& hero) const;
  void give(const RewardDataRaw& reward);

  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<LegendsManager> m_LegendsManager;
  engine::OptionalRef<SeasonManager> m_Season;
  std::optional<BoosterCatalogue> m_Catalogue;
};

}  // namespace QV::Meta

namespace QV::Events {
struct BoosterDeckChanged {
  bool fullReload;  // the whole deck was downloaded
};
struct BoosterEquipped {
  Meta::BoosterInDeck booster;
  int slotId;
};
struct BoosterConverted {
  Meta::BoosterInDeck booster;
  int atomsCost;
};
}  // namespace QV::Events
