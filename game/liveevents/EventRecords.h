#pragma once
// Live events as the server sends them, and what it knows of the player in each.

#include <optional>
#include <set>

#include "framework/content/Cost.h"
#include "game/requests/Rewards.h"

namespace QV::Meta {

// ---- Points that lead up a ladder of tiers

struct TowRule {  // a way to earn points
  enum class TowRuleType : int32_t {
    Empty,
    KillWhat,
    KillZombieWith,
    KillMercenaryWith,
    KillPlayerWith,
    CollectWhat,
    CollectCoinWit,
    GainXp
  } ruleType = TowRuleType::Empty;
  std::string ruleData;    // "Player", an NPC such as "Zombie-Green", a hero such as "Zoe", or his skin: "Zoe.1"
  int32_t points = 0;      // earned each time that the player does what the rule asks for
  int32_t dataNumber = 0;  // GainXp: the amount of experience that earns the points once
};

struct TowTier {
  int32_t points = 0;  // needed to get from the previous tier to this one
  bool highlighted = false, passHighlighted = false;
  std::optional<Server::RewardDataRaw> reward, passReward;
};

struct TowDefinition {
  std::vector<TowRule> rules;
  std::vector<TowTier> tiers;
  std::string iap;        // the store's product for the event's pass; empty: the event has no pass
  int32_t passValue = 0;  // what the pass is worth, in percent of its price
  // Names or web addresses of pictures. Empty: the event has the usual picture.
  std::string background, image, previewIcon;
};

struct LadderPlayerData {
  std::string eventId;  // the event to which the other fields belong
  bool seen = false;
  int32_t points = 0;
  bool havePass = false;
  std::set<int32_t> claimedNodes, claimedPass;  // numbers of the tiers whose reward the player has taken, from 0
};
struct TowPlayerData : LadderPlayerData {};

// ---- Tokens that battles bring, and what they buy

struct EventShopLock {
  enum class LockType : int32_t { None, Hero } lockType = LockType::None;
  std::string lockParam;  // LockType::Hero: the hero's name
  bool negative = false;  // false: the item is locked for players who have the hero; true: for players who don't
};
struct ScavengerHuntShopSlot {
  Server::RewardDataRaw reward;
  Server::Cost cost;
  int32_t maxToPurchase = 1;  // how often a player can buy it during the event
  std::optional<EventShopLock> lockData;
};
struct ScavengerHuntShopGroup {
  std::string titleId;
  std::vector<ScavengerHuntShopSlot> slots;
};

struct TokenDefinition {
  std::vector<ScavengerHuntShopGroup> shop;
  int32_t dayLimit = 0;                             // the most tokens that count on one day
  int32_t boostedLimit = 0;                         // how many of a day's first tokens are worth more
  int32_t baseItemValue = 1, boostedItemValue = 1;  // the worth of a usual token, and of one of the day's first tokens
};

struct TokenPlayerData {
  int32_t gainedToday = 0;
  std::vector<std::vector<int32_t>> purchaseCount;  // by group and slot of the shop; no entry: never bought

  int32_t GetPurchased(int group, int slot) const;
  void SetPurchased(int group, int slot);  // counts one more purchase
};

struct ScavengeDefinition : TokenDefinition {
  std::string theme;  // what is hunted this time (ScavengeHuntTheme)
  std::string background, image, previewIcon;
};
struct ScavengeHuntPlayerData : TokenPlayerData {
  std::string sId;
  bool seen = false;
};
struct SeenData {        // kept on the device
  int64_t seenDate = 0;  // when the player last opened the hunt's window, by his own clock
  FIELDS(seenDate)
};

// ---- The hero of the week: points as well as tokens

struct HeroOfTheWeekDefinition : TowDefinition, TokenDefinition {
  std::string hero;
  float xpBonus = 1;      // factor for the experience that this hero earns
  bool heroBoss = false;  // this hero may also join battles as a boss
};
struct HeroOfTheWeekPlayerData : LadderPlayerData, TokenPlayerData {
  bool shopSeen = false;
};

// ---- When events run, in the server's seconds

template <class Definition> struct RunningEvent {
  int64_t startTime = 0, endTime = 0;
  Definition definition;
};
using RunningTow = RunningEvent<TowDefinition>;
using RunningHeroOfTheWeek = RunningEvent<HeroOfTheWeekDefinition>;
using RunningScavenge = RunningEvent<ScavengeDefinition>;

}  // namespace QV::Meta
