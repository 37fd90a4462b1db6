/*
 * Reads the table of boosters into a catalogue and uses it to put boosters into a player's match
 * entry. Three fill functions do this from different sources: a player's own deck, a fixed list
 * for a boss, and random draws for a bot. The first two look ids up with find() and skip unknown
 * ones, while the draws choose from the catalogue by hero, style and rarity. The catalogue itself
 * is only read after its construction.
 */
#include "game/heroes/roster/BoosterCatalogue.h"

#include <numeric>

#include "framework/content/config/ContentLog.h"
#include "framework/content/config/JsonRecord.h"
#include "framework/content/tables/BotTables.h"
#include "framework/content/tables/ModeTables.h"

// The strings are the keys in the JSON text, so decks written with an old key lose that field if
// it is renamed.
template <class Each> void fields(BoosterDeckDataRaw& r, Each each) {
  each("own", r.owned);
  each("equip", r.equipped);
  each("unl", r.unlocked);
}
JSON_RECORD(BoosterDeckDataRaw)
BoosterDeckDataRaw BoosterDeckDataRaw::fromJson(std::string_view text) {
  return jsonfields::fromText<BoosterDeckDataRaw>(text);
}
std::string BoosterDeckDataRaw::ToJson() const { return jsonfields::toText(*this); }

int32_t BoosterDeckDataRaw::GetBoosterTier(const std::string& heroId, const std::string& fullId) const {
  auto hero = owned.find(heroId);
  if (hero == owned.end()) return 0;
  auto booster = hero->second.find(fullId);
  return booster == hero->second.end() ? 0 : booster->second;
}

uint8_t WeaponUpgradeFromString(std::string_view name) {
  auto found = std::find(std::begin(WEAPON_UPGRADE_SHORT_NAMES), std::end(WEAPON_UPGRADE_SHORT_NAMES), name);
  return found == std::end(WEAPON_UPGRADE_SHORT_NAMES) ? uint8_t(0)
                                                       : uint8_t(found - std::begin(WEAPON_UPGRADE_SHORT_NAMES));
}

std::string BoosterCatalogue::CreateBoosterFullId(BoosterType type, uint8_t variant) {
  std::string id(nameOf(type));
  // The mask keeps the index within the four names: variant 3 gives "damage", and 5 would wrap to
  // 1, "mag".
  return type == BoosterType::StartWithWeaponUpgrade ? id + "-" + std::string(WEAPON_UPGRADE_SHORT_NAMES[variant & 3])
                                                     : id;
}

BoosterCatalogue::BoosterCatalogue(ConfigurationsModule& tables) {
  for (const BoostersRow& row : tables.need<Boosters>().rows) {
    std::string_view id = row.BoosterId;
    // The search starts at the second character, so the type is never cut to nothing.
    // StartWithWeaponUpgrade-damage splits at the minus into the type and "damage", which becomes
    // variant 3. Without a minus, the whole id is the type.
    size_t minus = std::min(id.find('-', 1), id.size());
    auto type = named<BoosterType>(id.substr(0, minus));
    if (!type || type == BoosterType::None) {
      contentlog::error("Not implemented booster in config: " + row.BoosterId);
      continue;
    }
    uint8_t variant = type == BoosterType::StartWithWeaponUpgrade && minus < id.size()
                          ? WeaponUpgradeFromString(id.substr(minus + 1))
                          : uint8_t(0);
    // The rarity is clamped because GenerateRandomBoosters uses it as an index into four lists.
    allBoosters.push_back({row.BoosterId, *type, variant,
                           row.Type == 0 ? BoosterStyleType::Offensive : BoosterStyleType::Defensive,
                           std::clamp(row.Rarity, 0, 3), row.Heroes});
  }
}

// The pointer leads into allBoosters, so it is valid only as long as that vector doesn't change.
const BoosterBase* BoosterCatalogue::find(std::string_view fullId) const {
  for (const BoosterBase& booster : allBoosters)
    if (booster.fullId == fullId) return &booster;
  return nullptr;
}

void BoosterCatalogue::FillBoostersForPlayer(RuntimePlayer& player, const BoosterDeckDataRaw& deck,
                                             const std::string& heroId) const {
  auto equipped = deck.equipped.find(heroId);
  if (equipped == deck.equipped.end()) return;
  // An empty slot, an unknown id and a booster that the player doesn't own (tier 0) bring nothing.
  // A tier above the maximum is lowered to it: 7 becomes 5.
  for (const std::string& id : equipped->second) {
    const BoosterBase* booster = find(id);
    int tier = deck.GetBoosterTier(heroId, id);
    if (booster && tier > 0)
      player.boosters.AddBooster(booster->boosterType, booster->variant, uint8_t(std::min(tier, BOOSTER_TIER_MAX)));
  }
}

// The limit counts entries of the list, not boosters added, so an unknown id uses up a place. A
// boss needs no deck and gets the highest tier of the season part.
void BoosterCatalogue::FillBoostersForHeroBoss(RuntimePlayer& boss, const std::vector<std::string>& boosters,
                                               int limit) const {
  for (size_t i = 0; i < boosters.size() && int(i) < limit; i++)
    if (const BoosterBase* booster = find(boosters[i]))
      boss.boosters.AddBooster(booster->boosterType, booster->variant, uint8_t(maxBoosterTierInSeasonPart));
}

void BoosterCatalogue::GenerateRandomBoosters(const BotDifficultyEngine& bot, RuntimePlayer& player,
                                              const std::string& heroId, const std::array<int, 3>& maxTypeCounts,
                                              RandomSession& random) const {
  std::array<std::array<std::vector<const BoosterBase*>, 4>, 2> free;  // by style and rarity
  for (const BoosterBase& booster : allBoosters)
    if (std::find(booster.heroes.begin(), booster.heroes.end(), heroId) != booster.heroes.end())
      free[size_t(booster.styleType)][size_t(booster.rarity)].push_back(&booster);

  // Copies, because drawing uses them up while the bot's definition serves for other bots too.
  std::vector<int32_t> left = bot.boosterCount, chances = bot.boosterChance;
  for (size_t slot = 0; slot < maxTypeCounts.size(); slot++) {
    for (int i = 0; i < maxTypeCounts[slot]; i++) {
      // A rarity whose count is used up, or which has no count at all, can't be drawn any more.
      // With counts {2, 1} and chances {50, 30, 20}, the third rarity is out from the start.
      for (size_t r = 0; r < chances.size(); r++)
        if (r >= left.size() || left[r] < 1) chances[r] = 0;
      if (std::accumulate(chances.begin(), chances.end(), 0) <= 0) break;
      size_t rarity = drawWeighted(chances, random);

      bool any = BoosterStyleType(slot) == BoosterStyleType::Any;
      // With weights {3, 10}, the draws 0 to 2 of 0 to 9 choose the defensive style. Slots of a
      // fixed style draw no random number here.
      size_t style = any ? size_t(random.nextInt(0, bot.boosterType[1]) < bot.boosterType[0]) : slot;
      // If no booster of this rarity is left, the next lower one is tried; a slot for any style also tries the other
      // style.
      size_t q = std::min(rarity, size_t(3)) + 1;
      while (q > 0 && free[style][q - 1].empty()) {
        if (any && !free[1 - style][q - 1].empty()) style = 1 - style;
        else {
          if (any) style = size_t(BoosterStyleType::Offensive);
          q--;
        }
      }
      if (q == 0) continue;
      auto& bucket = free[style][q - 1];
      size_t picked = size_t(random.nextInt(0, int(bucket.size())));
      player.boosters.AddBooster(bucket[picked]->boosterType, bucket[picked]->variant,
                                 uint8_t(random.nextInt(1, maxBoosterTierInSeasonPart + 1)));
      // The last booster takes the place of the picked one, since the order in a list doesn't
      // matter. Removing it keeps the bot from getting the same booster twice, in later slots as
      // well.
      bucket[picked] = bucket.back();
      bucket.pop_back();
      // The count of the rarity that was drawn goes down, even if the booster came from a lower
      // one.
      left[rarity]--;
    }
  }
}
