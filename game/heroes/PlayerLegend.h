#pragma once
// One of the player's heroes. The tables say what he is; a record that LegendsManager keeps says what the player has
// made of him. Each function that changes something changes that record, and tells the server and the windows.
//
// PlayerLegends live as long as the program: windows may hold and compare pointers to them. Pointers to nodes, rows and
// weapons are valid until the next download. To remember a node for longer, keep its NodePlace.

#include <algorithm>
#include <optional>

#include "engine/core/Task.h"
#include "framework/content/Cost.h"
#include "game/heroes/LegendBase.h"

class HeroPath;
struct HeroDataRaw;
struct RuntimePlayer;
struct StatBonuses;
struct WeaponConcreteTier;
enum class GadgetUpgrades : uint8_t;

namespace QV::Meta {

// Where a node of a path is. Levels count from 1, rows from 0; in a row, 0 is the main node, 1 left and 2 right of it.
struct NodePlace {
  int level = 1, row = 0, index = 0;
  bool operator==(const NodePlace&) const = default;
};

// A perk comes several times on a path, each time stronger.
struct PerkOfPath {
  std::string perk;  // empty: the passive ability
  std::vector<NodePlace> nodes;
};

// How a player can get a hero.
enum class UnlockVatiant { Default, Unlocked, PlayerLevel, TrophyRoad, LegendaryPass };
struct UnlockPlace {
  UnlockVatiant place = UnlockVatiant::Default;
  int level = -1;  // of the player, or a step of the trophy road
};

struct HeroSkin {
  uint8_t skinVariant = 0;
  // Bots draw a skin from one group, in which `chance` is the skin's weight.
  int32_t botGroup = 0, chance = 1;
};

struct NodePrice {
  Server::Cost cost, before;  // before: without the discount
  std::string frenzyId;       // whose discount it is; empty: none
};

struct WeaponForGui {
  const WeaponConcreteTier* weapon;
  std::optional<Server::Cost> directCost;  // none: the player has it, or it isn't sold for money of the game
  bool isOwned = false, isSelected = false;
};

class PlayerLegend : public LegendBase, public engine::Referable {
 public:
  PlayerLegend(LegendsManager& all, PlayerAbility ability) : LegendBase(all, ability), m_All(all) {}
  PlayerLegend(const PlayerLegend&) = delete;

  const HeroDataRaw& raw() const;
  bool isAvailable() const;
  bool isSelected() const;
  bool isFound() const;                         // the player may collect his cards, and activate him
  bool isOwned() const { return level() > 0; }  // activated: he can be played
  UnlockPlace unlockPlace() const;              // for a hero who isn't found

  // ---- Level and cards
  int level() const;
  int levelClampedGui() const { return std::max(level(), 1); }
  int levelForMatchmaking() const;  // a new level counts only after some battles
  int heroCards() const;
  int GetCardsToLevelUp() const { return GetCardsForLevel(level() + 1); }  // -1: there is no higher level
  int GetCardsForLevel(int wanted) const;
  int cardsToTheTop() const;  // how many more he can use, beside those he has
  bool isMaxHeroLevel() const { return GetCardsToLevelUp() < 0; }
  bool enoughCardsForLevelUp() const;
  float heroCardsProgress() const;
  std::string cardsProgressText(const std::string& between = "/") const;
  bool canBeActivated() const { return isFound() && !isOwned() && enoughCardsForLevelUp(); }
  bool canLevelUp() const;  // the hero has enough cards, and all main nodes up to his current level are unlocked
  bool IsActiveOrReadyToActivate() const { return isOwned() || canBeActivated(); }
  bool HaveHeroPathForLevelUp(int newLevel) const;
  bool shouldShowLevelUpArrows() const;
  bool CanShowBadge(bool stripSeen) const;
  int guiSortingNumber() const;  // heroes with higher numbers come first
  // Activates the hero or raises his level. Returns the experience that the player earns; none: it isn't possible, and
  // the log says why.
  std::optional<int> ClaimOrLevelUp();
  void SetLevelUpAsSeen();

  // ---- In battle. Current: with what he wears; max: with the best there is for him.
  Fixed passiveBoost() const override;
  int baseHealth() const;
  int baseArmorCap() const;
  int currentHealth() const;
  int maxHealth() const;
  int currentArmorCap() const;
  int maxArmorCap() const;
  int currentFirePower() const;
  int maxFirePower() const;
  StatBonuses currentStatBonuses() const;
  StatBonuses maxStatBonuses() const;
  // The player's entry in a match: the hero with his skin, weapon and upgrades. The caller must add boosters and gear,
  // and what else others see of the player: trail, drop pod, icon, title and flag.
  RuntimePlayer GetRuntimeData(std::string playerId, std::string playerName, uint8_t teamId, uint8_t inTeamIndex,
                               ShootingVariant shooting) const;

  // ---- Upgrade path
  const HeroPath& heroPathDefinition() const;
  bool IsHeroPathNodeUnlocked(NodePlace node) const;
  bool CanUnlockHeroPathNode(NodePlace node) const;
  std::optional<NodePlace> nextHeroPathNode() const;  // none: the next step is a new level
  bool canTakeNextStep() const;  // the player can pay for that node, or has the cards for that level
  int UnlockedHeroPathNodes() const;
  int unlockedPassives() const;
  NodePrice priceOf(NodePlace node) const;
  bool UnlockHeroPathNode(NodePlace node);  // false: it isn't possible, or the player can't pay
  std::vector<PerkOfPath> perks() const;
  int GetPerkLevel(std::string_view perk) const;
  int GetOwnedGadgetUpgradeValue(GadgetUpgrades upgrade) const;  // percent

  // ---- Weapons
  const std::string& selectedWeapon() const;
  const WeaponConcreteTier& usedWeapon() const;
  const WeaponConcreteTier& startWeapon() const;
  bool IsWeaopnOwned(const std::string& weaponId) const;
  bool SelectWeapon(const std::string& weaponId);                     // false: the player doesn't have it
  void SetWeaponPurchased(const std::string& weaponId, bool select);  // called when the server has granted it
  std::optional<Server::Cost> GetPremiumWeaponCost(const std::string& weaponId) const;
  std::vector<std::string> GetAllPoosibleWeaponIds() const;
  std::vector<WeaponForGui> GetPossibleWeapons() const;  // first those that the player owns

  // ---- Skins
  uint8_t selectedVariantIndex() const override;
  std::vector<HeroSkin> allSkins() const;  // the main one first
  bool IsSkinOwned(int variant) const;
  engine::Task<bool> PurchaseSkinAsync(int variant);  // false: he has it, he can't pay, or the server refused

  const std::string& trailId() const;  // empty: the default one
  const std::string& dropPadId() const;
  void SetTrail(const std::string& id);  // doesn't check whether the player has it: CustomizationsManager does
  void SetDropPad(const std::string& id);

 private:
  friend class LegendsManager;
  HeroDataRaw& mutableRaw();
  bool canPayFor(NodePlace node) const;
  LegendsManager& m_All;
};

}  // namespace QV::Meta
