#pragma once
// The player's heroes. From each download they are built anew: what the tables say, and what the server knows of him.
//
//   for (PlayerLegend* hero : m_LegendsManager->availableLegends) ...
//   m_LegendsManager->Select(*hero);

#include "framework/tables/TablesModule.h"
#include "game/flow/player/PlayerPart.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/heroes/PlayerLegend.h"
#include "game/progression/SeasonManager.h"

class HeroConfigs;

namespace QV::Meta {

// A discount on nodes of paths, for some heroes and for some time.
struct IUpgradeFrenzies {
  struct Frenzy {
    std::string id;
    int discount;  // percent
  };
  virtual ~IUpgradeFrenzies() = default;
  virtual std::optional<Frenzy> GetBestUpgradeFrenzy(const PlayerLegend& hero) const = 0;
};

class MasteryManager;

class LegendsManager : public GameManager, public PlayerPart<LegendsManager, HeroesDataRaw> {
 public:
  struct LegendOrSkinChanged {  // the player's choice
    std::string legendId;
    uint8_t skinId;
  };
  struct LookMissing {  // somebody wants to see a look that is newer than the program
    std::string mesh;
  };

  NEEDS(m_ServerModule, m_Tables, m_Localization, m_Season, m_Gear, m_Frenzies, m_Mastery)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;

  // When heroes came, went or changed their looks, LegendsManager itself is published.
  std::vector<std::unique_ptr<PlayerLegend>> legends;  // by PlayerAbility
  std::vector<PlayerLegend*> availableLegends;         // those in the game, in the order of the table
  PlayerLegend* selected = nullptr;                    // for battle

  PlayerLegend* GetPlayerLegend(std::string_view heroId) const;
  PlayerLegend& GetPlayerLegend(PlayerAbility ability) const { return *legends.at(size_t(ability)); }
  LegendBase GetLegend(const LegendLink& link) const { return {*this, link.ability, link.skinVariant}; }
  // False: it is yet to come, and another one is seen meanwhile.
  bool hasLook(const std::string& mesh) const;
  std::vector<PlayerLegend*> sortedForGui() const;  // own ones, then who comes next
  std::vector<PlayerLegend*> GetFirstChooseLegends() const;
  int ownedLegendsCount() const;
  bool havePickedStartHero() const { return !m_RawData.startHero.empty(); }

  bool Select(PlayerLegend& hero);                                      // false: the player doesn't have him
  bool SetSkinVariant(PlayerLegend& hero, int variant);                 // the same
  engine::Task<bool> pickStartHero(PlayerLegend& hero, int place = 1);  // once; place: where he stood, from the left

  // ---- What wants attention
  int HeroesWithRedBadgeToShow() const;
  bool ShowHeroesUpgradeArrows() const;
  PlayerLegend* canActivateAnyHero() const;

  // ---- For matches
  const HeroesDataRaw& record() const { return m_RawData; }
  const HeroRoster& roster() const { return *m_Roster; }
  const WeaponCatalogue& weapons() const { return *m_Weapons; }
  const HeroConfigs& heroConfigs() const { return *m_Configs; }
  ConfigurationsModule& tables() const { return m_Tables->tables(); }
  const LocalizationModule& localization() const { return *m_Localization; }
  int maxHealth() const;  // of all heroes with the best gear
  int maxFirePower() const { return int(maxFromAllWeapons(WeaponFigure::FirePower)); }
  float maxFromAllWeapons(WeaponFigure figure) const;  // of those that heroes can have, with the best gear

 protected:
  void OnLoaded() override;

 private:
  friend class PlayerLegend;
  void build();
  void giveSkin(const RewardDataRaw& reward);
  void giveCards(const RewardDataRaw& reward);
  void giveWeapon(const RewardDataRaw& reward);
  const UnlockPlace& unlockPlaceOf(PlayerAbility hero) const;
  void findUnlockPlaces() const;
  void findMaxima() const;
  std::optional<IUpgradeFrenzies::Frenzy> GetBestUpgradeFrenzy(const PlayerLegend& hero) const {
    return m_Frenzies ? m_Frenzies->GetBestUpgradeFrenzy(hero) : std::nullopt;
  }

  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<LocalizationModule> m_Localization;
  engine::OptionalRef<SeasonManager> m_Season;
  engine::OptionalRef<WeaponAttachmentsManager> m_Gear;
  engine::OptionalRef<MasteryManager> m_Mastery;
  engine::OptionalRef<IUpgradeFrenzies> m_Frenzies;

  std::optional<WeaponCatalogue> m_Weapons;
  std::optional<HeroRoster> m_Roster;
  std::unique_ptr<HeroConfigs> m_Configs;
  // Found out when they are first asked for after a download.
  mutable std::vector<UnlockPlace> m_UnlockPlaces;
  mutable int m_MaxHealth = 0;
  mutable std::map<std::string, bool> m_HasLook;  // to search for a missing one takes long
  mutable int m_ContentNumber = 0;                // in which was searched
  mutable std::array<float, size_t(memberCount<WeaponFigure>())> m_WeaponMaxima{};
};

}  // namespace QV::Meta
