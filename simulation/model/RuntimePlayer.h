#pragma once
// One player's entry into a match: his hero and what he brings along. Humans send theirs when the match has started;
// those of bots lie in the match's configuration. The simulation shares them between frames and never changes them.

#include <optional>
#include <string>
#include <vector>

#include "lockstep/state/Assets.h"
#include "lockstep/state/Record.h"
#include "simulation/enums/GadgetType.h"
#include "simulation/enums/HeroTypes.h"

struct PlayerBoosters {
  // A type of booster may have variants: the key is type * 16 + variant.
  struct Booster {
    uint16_t key = 0;
    uint8_t tier = 0;
    FIELDS(key, tier)
    BoosterType type() const { return BoosterType(key / 16); }
    uint8_t variant() const { return key % 16; }
  };
  std::vector<Booster> boosters;
  FIELDS(boosters)

  static uint16_t ConvertKey(BoosterType type, uint8_t data) { return uint16_t(int(type) * 16 + data); }
  uint8_t GetBoosterTier(BoosterType type, uint8_t data = 0) const;  // 1 to 5; 0: he hasn't got it
  void AddBooster(BoosterType type, uint8_t data, uint8_t tier);     // a booster that is there already keeps its tier
  void Serialize(FrameSerializer& s);
};

struct HeroPerks {
  struct HeroPerk {
    uint8_t perk = 0;
    uint8_t level = 0;
    FIELDS(perk, level)
  };
  std::vector<HeroPerk> activePerks;
  FIELDS(activePerks)

  int HavePerk(uint8_t perk) const;  // its level; 0: not taken
  template <class Perk>
  requires std::is_enum_v<Perk>
  int HavePerk(Perk perk) const { return HavePerk(uint8_t(perk)); }
  void AddPerk(uint8_t perk);  // one more level
  void Serialize(FrameSerializer& s);
};

struct Attachment {
  uint8_t slotLevel = 0;
  uint16_t id = 0;  // 0: an empty slot
  uint8_t quality = 0;
  FIELDS(slotLevel, id, quality)
};

struct Attachments {
  std::array<Attachment, 6> attachments{};
  FIELDS(attachments)
};

struct RuntimePlayer {
  static constexpr int GADGET_BOOST_COUNT = 12;
  static constexpr size_t MAX_BYTES = 8192;

  std::optional<std::string> playerId;
  std::optional<std::string> playerName;
  uint8_t teamId = 0;  // 255: none
  uint8_t inteamIndex = 0;
  int32_t dropPad = 0;
  int32_t trail = 0;
  int32_t ico = 0;
  int32_t title = 0;
  int32_t flag = 0;
  int32_t winstreak = 0;
  int32_t heroLevel = 0;
  bool buttonDash = false;
  bool isHeroBoss = false;
  PlayerAbility playerAbility{};
  ShootingVariant shootingType{};
  uint8_t skinVariant = 0;
  uint16_t weaponIndex = 0;
  Fixed passiveAbilityBoost;  // strength of the hero's passive ability
  std::vector<uint16_t> gadgetboosts = std::vector<uint16_t>(GADGET_BOOST_COUNT);  // see boostToGadget
  PlayerBoosters boosters;
  HeroPerks perks;
  Attachments attachments;
  FIELDS(playerId, playerName, teamId, inteamIndex, dropPad, trail, ico, title, flag, winstreak, heroLevel, buttonDash,
         isHeroBoss, playerAbility, shootingType, skinVariant, weaponIndex, passiveAbilityBoost, gadgetboosts, boosters,
         perks, attachments)

  // What the attachments add. Never sent: each device computes these values by completePlayer().
  std::array<uint8_t, 6> gadgetAttachmentBonuses{};       // by group: grenades, spiderlings, turrets, traps and mines,
                                                          // stations, medkits and kevlar
  std::array<uint8_t, GADGET_TYPES> gadgetDropChances{};  // percent by GadgetType
  uint8_t gadgetDropSum = 0;
  std::array<uint8_t, GADGET_TYPES> betterGadgetChances{};  // percent by GadgetType

  PassiveAbility passiveAbility() const { return PassiveAbility(playerAbility); }

  // Which gadget each entry of `gadgetboosts` strengthens. The last entry is for the hero's gun instead.
  static constexpr std::array<GadgetType, GADGET_BOOST_COUNT> boostToGadget{
      GadgetType::Medkit,       GadgetType::Kevlar,      GadgetType::Turret,      GadgetType::Turret,
      GadgetType::ElectricTrap, GadgetType::Mine,        GadgetType::Grenade,     GadgetType::Spiderling,
      GadgetType::Spiderling,   GadgetType::HealingPole, GadgetType::HealingPole, GadgetType::NOABILITY};

  // Percent added to a gadget, by upgrades on the hero's path (`gadgetboosts`) and by attachments of his weapon.
  uint16_t medkitBoost() const { return gadgetBoost(0, 5); }
  uint16_t kevlarBoost() const { return gadgetBoost(1, 5); }
  uint16_t turretHpBoost() const { return gadgetBoost(2, 2); }
  uint16_t turretDamageBoost() const { return gadgetBoost(3, 2); }
  uint16_t trapsDamageBoost() const { return gadgetBoost(4, 3); }
  uint16_t mineDamageBoost() const { return gadgetBoost(5, 3); }
  uint16_t grenadeDamageBoost() const { return gadgetBoost(6, 0); }
  uint16_t spiderlingHpBoost() const { return gadgetBoost(7, 1); }
  uint16_t spiderlingDamageBoost() const { return gadgetBoost(8, 1); }
  uint16_t stationsHpBoost() const { return gadgetBoost(9, 4); }
  uint16_t healingStationHealBoost() const { return gadgetBoost(10, 4); }
  uint16_t weapon2Upgrade() const { return pathBoost(11); }

  Fixed ApplyGrenadeAreaBoost(Fixed area) const {
    return playerAbility == PlayerAbility::Drone ? area * passiveAbilityBoost : area;
  }

  std::string PrintData(PlayerRef player) const;  // for the log

  static std::vector<uint8_t> ToByteArray(const RuntimePlayer& player);  // empty when it needs more than MAX_BYTES
  static std::optional<RuntimePlayer> FromByteArray(std::span<const uint8_t> data);  // none when the data is malformed

 private:
  uint16_t pathBoost(size_t slot) const { return slot < gadgetboosts.size() ? gadgetboosts[slot] : 0; }
  uint16_t gadgetBoost(size_t slot, size_t group) const {
    return uint16_t(pathBoost(slot) + gadgetAttachmentBonuses[group]);
  }
};

// Knows what attachments are worth.
class AttachmentRules : public Asset {
 public:
  static constexpr AssetRef ID{108};
  virtual void Apply(RuntimePlayer& player) const = 0;  // fills the fields that hold what the attachments add
};

// Fills in what the attachments add. Every device must call this for each player and bot of a match, as these values
// are never sent.
void completePlayer(RuntimePlayer& player, const Assets& assets);

struct BotPreset {
  bool knowHotW = false;          // it picks up tokens of the hero of the week
  bool knowScavangeHunt = false;  // it picks up tokens of the scavenger hunt
  uint8_t botDifficulty = 0;
  RuntimePlayer playerData;
  FIELDS(knowHotW, knowScavangeHunt, botDifficulty, playerData)
};
