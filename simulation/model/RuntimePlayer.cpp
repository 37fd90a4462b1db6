/*
 * Looks up and collects a player's boosters and perks, and turns his entry into bytes, log text
 * and back into an object. Boosters and perks are short lists searched from the front, with one
 * entry per key when filled through the Add methods. An entry read from bytes lacks what its
 * attachments add until completePlayer() has run.
 */
#include "simulation/model/RuntimePlayer.h"

#include "lockstep/state/WireForms.h"
#include "simulation/model/Log.h"

// `data` must be below 16, or the key runs into the next type: type 2 with 16 gives 48, the same
// as type 3 with 0.
uint8_t PlayerBoosters::GetBoosterTier(BoosterType type, uint8_t data) const {
  for (const Booster& booster : boosters)
    if (booster.key == ConvertKey(type, data)) return booster.tier;
  return 0;
}

void PlayerBoosters::AddBooster(BoosterType type, uint8_t data, uint8_t tier) {
  uint16_t key = ConvertKey(type, data);
  for (const Booster& booster : boosters)
    if (booster.key == key) return;
  boosters.push_back({key, tier});
}

void PlayerBoosters::Serialize(FrameSerializer& s) {
  serializeCounted<uint8_t>(boosters, s);
  // Only received data needs this check, as AddBooster() lets no key in twice. A second entry
  // would never be found, since GetBoosterTier() stops at the first. The one-byte count keeps the
  // pairs to at most 255 * 254 / 2 = 32385.
  for (size_t i = 1; s.reading() && i < boosters.size(); i++)
    for (size_t j = 0; j < i; j++)
      if (boosters[i].key == boosters[j].key) return s.fail("a booster given twice");
}

int HeroPerks::HavePerk(uint8_t perk) const {
  for (const HeroPerk& active : activePerks)
    if (active.perk == perk) return active.level;
  return 0;
}

// Two calls with perk 4 leave a single entry {4, 2}.
void HeroPerks::AddPerk(uint8_t perk) {
  for (HeroPerk& active : activePerks)
    if (active.perk == perk) {
      active.level++;
      return;
    }
  activePerks.push_back({perk, 1});
}

void HeroPerks::Serialize(FrameSerializer& s) { serializeCounted<uint8_t>(activePerks, s); }

std::string RuntimePlayer::PrintData(PlayerRef player) const {
  std::string text = "#PLAYER_DATA# " + textOf(player) + ": ";
  text += std::string(nameOf(playerAbility)) + " hero level " + std::to_string(heroLevel) + "\n";
  text += "ico " + std::to_string(ico) + ", title " + std::to_string(title) + ", flag " + std::to_string(flag) + "\n";
  // These sums include the attachments' share only if completePlayer() ran before.
  text += "medkit add " + std::to_string(medkitBoost()) + ", turret damage add " + std::to_string(turretDamageBoost()) +
          "\n";
  text += "boosters:\n";
  for (const PlayerBoosters::Booster& booster : boosters.boosters)
    text += std::string(nameOf(booster.type())) + ": " + std::to_string(booster.variant()) + " => " +
            std::to_string(booster.tier) + "\n";
  text += "perks:\n";
  for (const HeroPerks::HeroPerk& perk : perks.activePerks)
    text += std::to_string(perk.perk) + " => " + std::to_string(perk.level) + "\n";
  text += "attachments:\n";
  for (const Attachment& attachment : attachments.attachments)
    text += " - id " + std::to_string(attachment.id) + ", qualitty " + std::to_string(attachment.quality) +
            ", slot level " + std::to_string(attachment.slotLevel) + "\n";
  return text;
}

std::vector<uint8_t> RuntimePlayer::ToByteArray(const RuntimePlayer& player) { return toBytes(player, MAX_BYTES); }

std::optional<RuntimePlayer> RuntimePlayer::FromByteArray(std::span<const uint8_t> data) {
  std::optional<RuntimePlayer> player(std::in_place);
  // readFrom() returns the error text, empty on success. On failure the half-filled player is
  // dropped.
  if (!readFrom(data, [&](FrameSerializer& s) { serialize(*player, s); }).empty()) player.reset();
  return player;
}

void completePlayer(RuntimePlayer& player, const Assets& assets) {
  // Without the rules asset the bonuses stay as they are, 0 in a new player.
  if (auto* rules = assets.find<AttachmentRules>(AttachmentRules::ID)) rules->Apply(player);
}
