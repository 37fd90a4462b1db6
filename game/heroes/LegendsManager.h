#pragma once
// The player's heroes: what the tables say of them, and what the server knows of the player's own. Each download brings
// both anew.
//
//   for (PlayerLegend* hero : m_LegendsManager->availableLegends) ...
//   m_LegendsManager->Select(*hero);

#include "framework/tables/TablesModule.h"
#include "game/flow/player/PlayerManager.h"
#include "game/heroes/PlayerLegend.h"

class HeroConfigs;
class HeroRoster;
class WeaponCatalogue;
struct HeroesDataRaw;
enum class WeaponFigure : uint8_t;

namespace QV::Meta {

// A frenzy is a discount on the nodes of some heroes' upgrade paths, for a limited time.
struct IUpgradeFrenzies {
  struct Frenzy {
    std::string id;
    int discount;  // percent
  };
  virtual ~IUpgradeFrenzies() = default;
  virtual std::optional<Frenzy> GetBestUpgradeFrenzy(const PlayerLegend& hero) const = 0;
};

class MasteryManager;
class SeasonManager;
class WeaponAttachmentsManager;

class LegendsManager : public GameManager {
 public:
  LegendsManager();
  ~LegendsManager() override;
  struct LegendOrSkinChanged {  // the player has chosen another hero or skin
    std::string legendId;
    uint8_t skinId;
  };
  struct LookMissing {  // somebody wants to see a look that is newer than the program
    std::string mesh;
  };

  NEEDS(m_ServerModule, m_Tables, m_Localization, m_Season, m_Gear, m_Frenzies, m_Mastery)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;

  // When heroes came, went or changed their looks, LegendsManager itself is published as an event.
  std::vector<std::unique_ptr<PlayerLegend>> legends;  // by PlayerAbility
  std::vector<PlayerLegend*> availableLegends;         // heroes that the table Heroes marks as Used, in its order
  PlayerLegend* selected = nullptr;                    // the hero with whom the player goes into battle

  PlayerLegend* GetPlayerLegend(std::string_view heroId) const;
  PlayerLegend& GetPlayerLegend(PlayerAbility ability) const { return *legends.at(size_t(ability)); }
  LegendBase GetLegend(const LegendLink& link) const { return {*this, link.ability, link.skinVariant}; }
  // False: this device doesn't have the look yet, and shows another one until it does.
  bool hasLook(const std::string& mesh) const;
  std::vector<PlayerLegend*> sortedForGui() const;  // those that the player has, then those he may get next
  std::vector<PlayerLegend*> GetFirstChooseLegends() const;
  int ownedLegendsCount() const;
  bool havePickedStartHero() const;

  bool Select(PlayerLegend& hero);                       // false: the player doesn't have him
  bool SetSkinVariant(PlayerLegend& hero, int variant);  // false: the player lacks the hero or the skin
  // The player does this only once. `place`: the hero's position in the row of choices.
  engine::Task<bool> pickStartHero(PlayerLegend& hero, int place = 1);

  // ---- What needs the player's attention
  int HeroesWithRedBadgeToShow() const;
  bool ShowHeroesUpgradeArrows() const;
  PlayerLegend* canActivateAnyHero() const;

  // ---- For matches
  const HeroesDataRaw& record() const;
  const HeroRoster& roster() const;
  const WeaponCatalogue& weapons() const;
  const HeroConfigs& heroConfigs() const;
  ConfigurationsModule& tables() const;
  const LocalizationModule& localization() const { return *m_Localization; }
  int maxHealth() const;  // the most that any hero can have, with the best gear
  int maxFirePower() const;
  // The highest value that any hero's weapon can reach, with the best gear.
  float maxFromAllWeapons(WeaponFigure figure) const;

 private:
  friend class PlayerLegend;
  // The player's record and what the tables say. Its type is known in the .cpp file alone, as few of the many windows
  // that include this file need it.
  struct Kept;
  void build();
  void replaceUnavailable();
  void giveSkin(const RewardDataRaw& reward);
  void giveCards(const RewardDataRaw& reward);
  void giveWeapon(const RewardDataRaw& reward);
  const UnlockPlace& unlockPlaceOf(PlayerAbility hero) const;
  void findUnlockPlaces() const;
  const Kept& maxima() const;
  std::optional<IUpgradeFrenzies::Frenzy> GetBestUpgradeFrenzy(const PlayerLegend& hero) const {
    return m_Frenzies ? m_Frenzies->GetBestUpgradeFrenzy(hero) : std::nullopt;
  }

  std::unique_ptr<Kept> m_Kept;
  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<LocalizationModule> m_Localization;
  engine::OptionalRef<SeasonManager> m_Season;
  engine::OptionalRef<WeaponAttachmentsManager> m_Gear;
  engine::OptionalRef<MasteryManager> m_Mastery;
  engine::OptionalRef<IUpgradeFrenzies> m_Frenzies;

  mutable std::map<std::string, bool> m_HasLook;  // by mesh; the search for a missing one takes long
  mutable int m_ContentNumber = 0;                // Content::folderNumber() for which m_HasLook holds
};

}  // namespace QV::Meta
